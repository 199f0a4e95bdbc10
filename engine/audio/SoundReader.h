#pragma once
#include "SoundFile.h"

namespace engine {
// Unpacks any part of a sound file. Loops close without a seam.
class SoundReader {
public:
    explicit SoundReader(const std::string& path);

    bool IsSound() const { return m_File != nullptr; }
    int Rate() const { return m_File->rate; }
    int Channels() const { return m_File->channels; }
    int64_t Frames() const { return m_File->frames - 2 * m_Margin; }
    void Read(int64_t from, std::span<int16_t> to); // channels by turns; silence where the file holds nothing

private:
    void ReadFile(int64_t from, std::span<int16_t> to);

    std::unique_ptr<SoundFile> m_File;
    int64_t m_Margin = 0, m_Next = 0;   // frames of the file
    std::vector<int16_t> m_BeforeStart; // of a loop
};

std::shared_ptr<const Samples> DecodeSound(const std::string& path);     // all of it; none when it is no sound
std::shared_ptr<const Samples> DecodeBeginning(const std::string& path); // all of it too, unless it is long
}
