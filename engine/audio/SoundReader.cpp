#include "SoundReader.h"

namespace engine {
namespace {
constexpr int64_t Blend = 512;         // frames over which a loop's end crossfades into the sound before its start
constexpr int64_t PartFrames = 4096;   // frames decoded in one step
constexpr int64_t LongSound = MixRate; // frames; longer sounds are streamed
constexpr int64_t Beginning = 16384;   // frames of a long sound that stay in memory, so that it can start immediately

std::shared_ptr<const Samples> Decode(SoundReader reader, const std::string& path, bool isWhole)
{
    if (!reader.IsSound())
        return nullptr;
    auto samples = std::make_shared<Samples>();
    samples->rate = reader.Rate();
    samples->channels = reader.Channels();
    if (!isWhole) {
        samples->file = path;
        samples->framesInFile = reader.Frames();
    }
    samples->values.resize((isWhole ? reader.Frames() : Beginning) * reader.Channels());
    reader.Read(0, samples->values);
    return samples;
}
}

SoundReader::SoundReader(const std::string& path) : m_File(SoundFile::Open(path))
{
    if (m_File && m_File->isLoop && m_File->frames > 3 * LoopMargin)
        m_Margin = LoopMargin;
}

void SoundReader::Read(int64_t from, std::span<int16_t> to)
{
    if (m_Margin && m_BeforeStart.empty()) {
        m_BeforeStart.resize(Blend * Channels());
        ReadFile(m_Margin - Blend, m_BeforeStart);
    }
    ReadFile(m_Margin + from, to);
    const int64_t blend = (Frames() - Blend - from) * Channels(), end = std::min<int64_t>(to.size(), blend + m_BeforeStart.size());
    for (int64_t i = std::max<int64_t>(0, blend); i < end; ++i)
        to[i] += (m_BeforeStart[i - blend] - to[i]) * ((i - blend) / Channels() + 1) / Blend;
}

void SoundReader::ReadFile(int64_t from, std::span<int16_t> to)
{
    if (from != m_Next)
        m_File->Seek(from);
    std::array<float, 2 * PartFrames> part;
    size_t done = 0;
    while (done < to.size()) {
        const size_t count = m_File->Read(std::span(part).first(std::min<size_t>(PartFrames * Channels(), to.size() - done))) * Channels();
        if (count == 0)
            break;
        std::transform(part.begin(), part.begin() + count, to.begin() + done, Samples::Quantize);
        done += count;
    }
    m_Next = from + done / Channels();
    std::fill(to.begin() + done, to.end(), 0);
}

std::shared_ptr<const Samples> DecodeSound(const std::string& path) { return Decode(SoundReader(path), path, true); }

std::shared_ptr<const Samples> DecodeBeginning(const std::string& path)
{
    SoundReader reader(path);
    const bool isLong = reader.IsSound() && reader.Frames() > LongSound;
    return Decode(std::move(reader), path, !isLong);
}
}
