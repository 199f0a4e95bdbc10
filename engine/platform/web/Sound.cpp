// Reads sound files without libsndfile, and plays sound through the browser.
#include "engine/audio/SoundDevice.h"
#include "engine/audio/SoundReader.h"
#include "engine/core/Core.h"
#include "PackedFiles.h"
#include "Page.h"
#define STB_VORBIS_NO_STDIO
#define STB_VORBIS_NO_PUSHDATA_API
#define STB_VORBIS_NO_INTEGER_CONVERSION
#define STB_VORBIS_MAX_CHANNELS 2
#include <stb/stb_vorbis.h>

namespace engine {
namespace {
using OpenFile = std::unique_ptr<stb_vorbis, decltype(&stb_vorbis_close)>;

bool IsLoop(stb_vorbis* file)
{
    const stb_vorbis_comment comments = stb_vorbis_get_comment(file);
    for (int i = 0; i < comments.comment_list_length; ++i)
        if (std::string_view(comments.comment_list[i]).ends_with(std::string("=") + LoopComment))
            return true;
    return false;
}
}

struct SoundFile::Library {
    OpenFile file;
};

SoundFile::SoundFile(std::unique_ptr<Library> library) : m_Library(std::move(library)) {}
SoundFile::~SoundFile() = default;

std::unique_ptr<SoundFile> SoundFile::Open(const std::string& path)
{
    const std::string_view bytes = PackedFiles::Find(path).value_or("");
    OpenFile opened(stb_vorbis_open_memory(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), nullptr, nullptr),
                    stb_vorbis_close);
    if (!opened)
        return nullptr;
    const stb_vorbis_info info = stb_vorbis_get_info(opened.get());
    std::unique_ptr<SoundFile> file(new SoundFile(std::make_unique<Library>(std::move(opened))));
    stb_vorbis* const packed = file->m_Library->file.get();
    file->rate = info.sample_rate;
    file->channels = info.channels;
    file->frames = stb_vorbis_stream_length_in_samples(packed);
    file->isLoop = IsLoop(packed);
    return file;
}

void SoundFile::Seek(int64_t frame) { stb_vorbis_seek(m_Library->file.get(), frame); }

int64_t SoundFile::Read(std::span<float> to)
{
    return stb_vorbis_get_samples_float_interleaved(m_Library->file.get(), channels, to.data(), to.size());
}

void DecodeAsync(const std::string& path, std::function<void(std::shared_ptr<const Samples>)> done)
{
    Frame::Post([path, done = std::move(done)] { done(DecodeBeginning(path)); });
}
void FinishDecoding() {}

// In the browser, the mixer has no thread of its own. Each frame mixes the sound that is due, and the page plays these pieces in sequence.
bool SoundDevice::Open(Mixer&) { return false; }
void SoundDevice::Close() {}
void SoundDevice::Play(std::span<const float> stereo) { Page_sound(stereo.data(), stereo.size() / 2); }

// Browsers write no files.
struct SoundWriter::File {};
SoundWriter::SoundWriter(const std::string&) {}
SoundWriter::~SoundWriter() = default;
void SoundWriter::Write(std::span<const float>) {}
}
