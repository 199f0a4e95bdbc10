#pragma once
#include "SoundFile.h"

namespace engine {
// Decodes any part of a sound file. Loops repeat without an audible seam.
class SoundReader {
public:
    explicit SoundReader(const std::string& path);

    bool IsSound() const { return m_File != nullptr; }
    int Rate() const { return m_File->rate; }
    int Channels() const { return m_File->channels; }
    int64_t Frames() const { return m_File->frames - 2 * m_Margin; }
    void Read(int64_t from, std::span<int16_t> to); // channels interleaved; silence where the file has no data

private:
    void ReadFile(int64_t from, std::span<int16_t> to);

    std::unique_ptr<SoundFile> m_File;
    // In frames of the file: what to skip at both ends of a loop, and the position of the next read.
    int64_t m_Margin = 0, m_Next = 0;
    std::vector<int16_t> m_BeforeStart; // what precedes a loop's start, to blend into its end
};

std::shared_ptr<const Samples> DecodeSound(const std::string& path);     // the whole sound; null if it is not a sound file
std::shared_ptr<const Samples> DecodeBeginning(const std::string& path); // like DecodeSound, but only the beginning of a long sound
}
