#include "SoundFile.h"
#include "engine/core/Log.h"
#include <sndfile.h>

namespace engine {
namespace {
struct Closing {
    void operator()(SNDFILE* file) const { sf_close(file); }
};
using OpenFile = std::unique_ptr<SNDFILE, Closing>;

OpenFile OpenToRead(const std::string& path, SF_INFO& info)
{
    info = {};
    OpenFile file(sf_open(path.c_str(), SFM_READ, &info));
    return file && (info.channels == 1 || info.channels == 2) && info.samplerate > 0 && info.frames >= 0 ? std::move(file) : nullptr;
}
}

std::optional<SoundFacts> ReadSoundFacts(const std::string& path)
{
    SF_INFO info;
    if (!OpenToRead(path, info))
        return {};
    return SoundFacts{info.samplerate, info.channels, info.frames};
}

std::shared_ptr<const Samples> DecodeSound(const std::string& path)
{
    SF_INFO info;
    const OpenFile file = OpenToRead(path, info);
    if (!file)
        return nullptr;
    auto samples = std::make_shared<Samples>();
    samples->rate = info.samplerate;
    samples->channels = info.channels;
    samples->values.resize(info.frames * info.channels);
    const int64_t read = sf_readf_float(file.get(), samples->values.data(), info.frames);
    samples->values.resize(std::max<int64_t>(0, read) * info.channels);
    return samples;
}

struct SoundWriter::File {
    OpenFile file;
};

SoundWriter::SoundWriter(const std::string& path) : m_File(std::make_unique<File>())
{
    SF_INFO info{.samplerate = MixRate, .channels = 2, .format = SF_FORMAT_WAV | SF_FORMAT_FLOAT};
    m_File->file.reset(sf_open(path.c_str(), SFM_WRITE, &info));
    if (!m_File->file)
        Log::Write(LogKind::Error, "cannot write the sound file " + path);
}

SoundWriter::~SoundWriter() = default;

void SoundWriter::Write(std::span<const float> stereo)
{
    if (m_File->file)
        sf_writef_float(m_File->file.get(), stereo.data(), stereo.size() / 2);
}
}
