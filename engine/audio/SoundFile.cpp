#include "SoundFile.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include <future>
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

// The margin at both ends; 0 unless the file holds a loop.
int64_t MarginOf(SNDFILE* file, const SF_INFO& info)
{
    const char* comment = sf_get_string(file, SF_STR_COMMENT);
    return comment && std::string_view(comment) == LoopComment && info.frames > 3 * LoopMargin ? LoopMargin : 0;
}
}

std::optional<SoundFacts> ReadSoundFacts(const std::string& path)
{
    SF_INFO info;
    const OpenFile file = OpenToRead(path, info);
    if (!file)
        return {};
    return SoundFacts{info.samplerate, info.channels, info.frames - 2 * MarginOf(file.get(), info)};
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
    samples->values.reserve(info.frames * info.channels);
    std::vector<float> part(size_t(8192) * info.channels);
    int64_t read = 0;
    for (int64_t frames; (frames = sf_readf_float(file.get(), part.data(), 8192)) > 0; read += frames)
        for (int64_t i = 0; i < frames * info.channels; ++i)
            samples->Add(part[i]);
    if (const int64_t margin = MarginOf(file.get(), info); margin && read == info.frames)
        CloseLoop(*samples);
    return samples;
}

static std::vector<std::future<void>>& Decoding()
{
    static auto* decoding = new std::vector<std::future<void>>; // at the program's end nothing may wait for it
    return *decoding;
}

void DecodeAside(const std::string& path, std::function<void(std::shared_ptr<const Samples>)> done)
{
    std::erase_if(Decoding(), [](auto& task) { return task.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    Decoding().push_back(std::async(std::launch::async, [path, done = std::move(done)] {
        auto samples = DecodeSound(path);
        Frame::Post([samples, done] { done(samples); });
    }));
}

void FinishDecoding() { Decoding().clear(); }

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
