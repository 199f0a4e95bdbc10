#include "SoundFile.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "SoundReader.h"
#include <future>
#include <sndfile.h>

namespace engine {
namespace {
struct Closing {
    void operator()(SNDFILE* file) const { sf_close(file); }
};
using OpenFile = std::unique_ptr<SNDFILE, Closing>;
}

struct SoundFile::Library {
    OpenFile file;
};

SoundFile::SoundFile(std::unique_ptr<Library> library) : m_Library(std::move(library)) {}
SoundFile::~SoundFile() = default;

std::unique_ptr<SoundFile> SoundFile::Open(const std::string& path)
{
    SF_INFO info{};
    OpenFile opened(sf_open(path.c_str(), SFM_READ, &info));
    if (!opened || info.channels < 1 || info.channels > 2 || info.samplerate <= 0 || info.frames < 0)
        return nullptr;
    const char* comment = sf_get_string(opened.get(), SF_STR_COMMENT);
    std::unique_ptr<SoundFile> file(new SoundFile(std::make_unique<Library>(std::move(opened))));
    file->rate = info.samplerate;
    file->channels = info.channels;
    file->frames = info.frames;
    file->isLoop = comment && std::string_view(comment) == LoopComment;
    return file;
}

void SoundFile::Seek(int64_t frame) { sf_seek(m_Library->file.get(), frame, SEEK_SET); }

int64_t SoundFile::Read(std::span<float> to) { return sf_readf_float(m_Library->file.get(), to.data(), to.size() / channels); }

static std::vector<std::future<void>>& Decoding()
{
    static auto* decoding = new std::vector<std::future<void>>; // never destroyed, so that the program's exit doesn't wait for it
    return *decoding;
}

void DecodeAsync(const std::string& path, std::function<void(std::shared_ptr<const Samples>)> done)
{
    std::erase_if(Decoding(), [](auto& task) { return task.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    Decoding().push_back(std::async(std::launch::async, [path, done = std::move(done)] {
        auto samples = DecodeBeginning(path);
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
