#pragma once
#include "engine/core/Standard.h"

namespace engine {
constexpr int MixRate = 48000;   // frames a second; a frame is one value for each channel
constexpr int BlockFrames = 256; // the mixer works in blocks that begin at multiples of this

// Decoded sound in memory, with interleaved channels.
struct Samples {
    static constexpr float FullScale = 32767; // the integer that represents 1.0
    static int16_t Quantize(float value) { return static_cast<int16_t>(std::lrint(std::clamp(value, -1.f, 1.f) * FullScale)); }

    int rate = MixRate, channels = 1;
    std::vector<int16_t> values;

    // Only for a long sound: `values` holds just its beginning, the rest is decoded from `file` during playback.
    std::string file;
    int64_t framesInFile = 0;

    bool IsWhole() const { return file.empty(); }
    int64_t Frames() const { return values.size() / channels; } // in memory
    float operator[](size_t index) const { return values[index] / FullScale; }
    void Add(float value) { values.push_back(Quantize(value)); }
};

// Compression distorts the start and the end of a sound. So a sound file with LoopComment as its comment holds a loop that continues for
// LoopMargin extra frames at both ends. They are skipped when the file is read.
constexpr const char* LoopComment = "loop with margins";
constexpr int LoopMargin = 4096;

// A piece of sound that is being mixed. Mono sounds use only `left` until they are distributed to both sides.
struct Block {
    float left[BlockFrames] = {}, right[BlockFrames] = {};
};
}
