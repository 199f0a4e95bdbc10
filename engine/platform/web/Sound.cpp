// Sound files without libsndfile, and the browser's output.
#include "engine/audio/SoundDevice.h"
#include "engine/audio/SoundFile.h"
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

OpenFile OpenSound(const std::string& path)
{
    const std::string_view bytes = PackedFiles::Find(path).value_or("");
    return {stb_vorbis_open_memory(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), nullptr, nullptr), stb_vorbis_close};
}

SoundFacts FactsOf(stb_vorbis* file)
{
    const stb_vorbis_info info = stb_vorbis_get_info(file);
    return {static_cast<int>(info.sample_rate), info.channels, static_cast<int64_t>(stb_vorbis_stream_length_in_samples(file))};
}

bool IsLoop(stb_vorbis* file)
{
    const stb_vorbis_comment comments = stb_vorbis_get_comment(file);
    for (int i = 0; i < comments.comment_list_length; ++i)
        if (std::string_view(comments.comment_list[i]).ends_with(std::string("=") + LoopComment))
            return true;
    return false;
}
}

std::optional<SoundFacts> ReadSoundFacts(const std::string& path)
{
    const OpenFile file = OpenSound(path);
    if (!file)
        return {};
    SoundFacts facts = FactsOf(file.get());
    if (IsLoop(file.get()))
        facts.frames -= 2 * LoopMargin;
    return facts;
}

std::shared_ptr<const Samples> DecodeSound(const std::string& path)
{
    const OpenFile file = OpenSound(path);
    if (!file)
        return nullptr;
    const SoundFacts facts = FactsOf(file.get());
    auto samples = std::make_shared<Samples>();
    samples->rate = facts.rate;
    samples->channels = facts.channels;
    samples->values.reserve(facts.frames * facts.channels);
    std::vector<float> part(size_t(4096) * facts.channels);
    while (const int frames = stb_vorbis_get_samples_float_interleaved(file.get(), facts.channels, part.data(), part.size()))
        for (int i = 0; i < frames * facts.channels; ++i)
            samples->Add(part[i]);
    if (IsLoop(file.get()))
        CloseLoop(*samples);
    return samples;
}

void DecodeAside(const std::string& path, std::function<void(std::shared_ptr<const Samples>)> done)
{
    Frame::Post([path, done = std::move(done)] { done(DecodeSound(path)); });
}
void FinishDecoding() {}

// Browsers have no thread for it: the frame mixes what is due, and the page puts piece after piece.
bool SoundDevice::Open(Mixer&) { return false; }
void SoundDevice::Close() {}
void SoundDevice::Play(std::span<const float> stereo) { Page_sound(stereo.data(), stereo.size() / 2); }

// Browsers write no files.
struct SoundWriter::File {};
SoundWriter::SoundWriter(const std::string&) {}
SoundWriter::~SoundWriter() = default;
void SoundWriter::Write(std::span<const float>) {}
}
