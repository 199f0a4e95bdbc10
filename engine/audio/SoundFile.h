#pragma once
#include "Samples.h"

namespace engine {
struct SoundFacts {
    int rate = 0, channels = 0;
    int64_t frames = 0;
};
// None when it is no sound file with one or two channels.
std::optional<SoundFacts> ReadSoundFacts(const std::string& path);
std::shared_ptr<const Samples> DecodeSound(const std::string& path); // none too

// On another thread; `done` runs on the main one, at the start of a frame.
void DecodeAside(const std::string& path, std::function<void(std::shared_ptr<const Samples>)> done);
void FinishDecoding(); // waits for all that has begun

// Writes a stereo WAV file piece by piece.
class SoundWriter {
public:
    explicit SoundWriter(const std::string& path);
    ~SoundWriter();
    void Write(std::span<const float> stereo);

private:
    struct File;
    std::unique_ptr<File> m_File;
};
}
