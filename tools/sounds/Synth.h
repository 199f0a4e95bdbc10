#pragma once
#include "Recipe.h"
#include <cstdint>
#include <functional>

constexpr int Rate = 48000;

using Track = std::vector<float>; // one channel

// The same numbers on every machine and in every order of work.
class Chance {
public:
    explicit Chance(std::string_view name);
    float Value(); // 0 … 1
    float Range(float from, float to) { return from + (to - from) * Value(); }

private:
    uint64_t m_State;
};

float FromDecibels(float decibels);

// `shift` in semitones, `stretch` of the time. Of a loop that a layer fills from end to end, `round` is the length in frames: it then goes
// round without a seam.
Track MakeTone(const Layer& layer, float shift, float stretch, size_t round, Chance& chance);
Track MakeNoise(const Layer& layer, float shift, float stretch, size_t round, Chance& chance);

// Played faster or slower, also by turns: `speed` gets the part that has passed.
Track Resample(const Track& track, const std::function<double(double part)>& speed);
Track Resample(const Track& track, double speed);

// Twelve decibels an octave.
struct LowPass {
    explicit LowPass(float frequency);
    float operator()(float in);
    float low = 0, band = 0;

private:
    float m_G, m_A;
};
