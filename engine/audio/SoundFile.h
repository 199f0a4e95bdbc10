#pragma once
#include "Samples.h"

namespace engine {
// A compressed sound file as the platform's library reads it: including the margins of loops (see LoopMargin).
class SoundFile {
public:
    static std::unique_ptr<SoundFile> Open(const std::string& path); // null if it is not a sound file with one or two channels
    ~SoundFile();

    int rate = 0, channels = 0;
    int64_t frames = 0;
    bool isLoop = false;

    void Seek(int64_t frame);
    int64_t Read(std::span<float> to); // reads the next frames, channels interleaved; returns their number

private:
    struct Library;
    explicit SoundFile(std::unique_ptr<Library> library);
    const std::unique_ptr<Library> m_Library;
};

// Decodes, on another thread, the part of a file that a clip keeps in memory. `done` runs on the main thread, at the start of a frame.
void DecodeAsync(const std::string& path, std::function<void(std::shared_ptr<const Samples>)> done);
void FinishDecoding(); // waits until all decoding that has started is finished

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
