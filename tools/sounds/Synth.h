#pragma once
#include "Recipe.h"
#include <cstdint>
#include <functional>

constexpr int Rate = 48000;

using Track = std::vector<float>; // one channel

// Random numbers that are the same on every machine and in every order of work.
class Chance {
public:
    explicit Chance(std::string_view name);
    float Value(); // 0 … 1
    float Range(float from, float to) { return from + (to - from) * Value(); }

private:
    uint64_t m_State;
};

float FromDecibels(float decibels);

// `shift` is in semitones, `stretch` multiplies all times. For a loop that a layer fills from end to end, `loopFrames` is the length in
// frames, so that the loop repeats without a seam.
Track MakeTone(const Layer& layer, float shift, float stretch, size_t loopFrames, Chance& chance);
Track MakeNoise(const Layer& layer, float shift, float stretch, size_t loopFrames, Chance& chance);

// Plays a track faster or slower. The speed may vary: `speed` receives the share that has passed.
Track Resample(const Track& track, const std::function<double(double part)>& speed);
Track Resample(const Track& track, double speed);

// 12 dB per octave.
struct LowPass {
    explicit LowPass(float frequency);
    float operator()(float in);
    float low = 0, band = 0;

private:
    float m_G, m_A;
};
