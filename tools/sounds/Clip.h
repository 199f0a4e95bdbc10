#pragma once
#include "Loudness.h"
#include "Sampler.h"
#include "Speech.h"

// A finished sound: mono when `right` is empty.
struct Clip {
    Track left, right;
    bool loops = false;
    std::vector<Sentence> sentences;
};

Clip MakeClip(const Sound& sound, int variant, Sampler& sampler);
std::vector<Clip> MakeSong(const Song& song, Sampler& sampler); // a clip for each part

void RemoveRumble(Track& track, bool loops); // inaudible low frequencies that strain loudspeakers

// Measures a clip. All clips are first brought to CommonLoudness. Then the sound's own `level` is added.
Loudness Listen(const Clip& clip);
inline float LoudnessOf(const Clip& clip) { return Listen(clip).Decibels(); }
void SetLoudness(Clip& clip, float decibels);
constexpr float CommonLoudness = -17, HighestPeak = -1.5f; // dB

void WriteClip(const Clip& clip, const std::string& path);
std::string Subtitles(const Clip& clip);
