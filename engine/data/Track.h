#pragma once
#include "engine/core/Core.h"

namespace engine {
// One keyframe of a track. Files write a track as `0, 1 in .5 spring, hold .2`.
struct TrackKey {
    std::vector<std::string_view> value; // its words; empty: hold the previous value
    float seconds = 0;                   // since the previous key
    Ease ease = Ease::Smooth;
};

// Throws an Error that says what is wrong. The words are views into `text`.
std::vector<TrackKey> ReadTrack(std::string_view text);

// Reads a curve of one number. Without an ease, it runs smoothly through its keys and is level at its turning points.
ValueCurve ReadCurve(std::string_view text);

std::vector<std::string_view> SplitWords(std::string_view text); // at white space; "quoted words" are one word, without the quotes
std::optional<float> ParseNumber(std::string_view word);
std::optional<Ease> ParseEase(std::string_view word); // "inOut"
}
