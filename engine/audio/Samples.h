#pragma once
#include "engine/core/Standard.h"

namespace engine {
constexpr int MixRate = 48000;   // frames a second; a frame is one value for each channel
constexpr int BlockFrames = 256; // the mixer works in blocks that begin at multiples of this

// Sound as it lies in memory, channels by turns.
struct Samples {
    static constexpr float One = 32767; // the number that stands for 1
    static int16_t Number(float value) { return static_cast<int16_t>(std::lrint(std::clamp(value, -1.f, 1.f) * One)); }

    int rate = MixRate, channels = 1;
    std::vector<int16_t> values;

    // Of a long sound they are the beginning: what follows is unpacked while it plays.
    std::string file;
    int64_t framesInFile = 0;

    bool IsWhole() const { return file.empty(); }
    int64_t Frames() const { return values.size() / channels; } // in memory
    float operator[](size_t index) const { return values[index] / One; }
    void Add(float value) { values.push_back(Number(value)); }
};

// Packing spoils a sound's first and last moments. So a file with this comment holds a loop that goes on for so many frames at both ends,
// and they are left out when it is read.
constexpr const char* LoopComment = "loop with margins";
constexpr int LoopMargin = 4096;

// A piece of sound on its way to the ear. Mono sounds use `left` alone until they are placed.
struct Block {
    float left[BlockFrames] = {}, right[BlockFrames] = {};
};
}
