#pragma once
#include "Samples.h"

namespace engine {
// A packed sound as the platform's library reads it: with the margins of loops.
class SoundFile {
public:
    static std::unique_ptr<SoundFile> Open(const std::string& path); // none when it is no sound file with one or two channels
    ~SoundFile();

    int rate = 0, channels = 0;
    int64_t frames = 0;
    bool isLoop = false;

    void GoTo(int64_t frame);
    int64_t Read(std::span<float> to); // the next frames, channels by turns. Gives how many there were

private:
    struct Library;
    explicit SoundFile(std::unique_ptr<Library> library);
    const std::unique_ptr<Library> m_Library;
};

// Loads what a clip keeps of a file on another thread; `done` runs on the main one, at the start of a frame.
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
