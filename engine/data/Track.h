#pragma once
#include "engine/core/Core.h"

namespace engine {
// One key of a value over time, as files write it: `0, 1 in .5 spring, hold .2`.
struct TrackKey {
    std::vector<std::string_view> value; // its words; none: the value before is held
    float seconds = 0;                   // since the key before
    Ease ease = Ease::Smooth;
};

// Throws an Error that says what is wrong. The words point into the text.
std::vector<TrackKey> ReadTrack(std::string_view text);

// A curve of one number. Without an ease it runs smoothly through its keys and rests at turning points.
ValueCurve ReadCurve(std::string_view text);

std::vector<std::string_view> SplitWords(std::string_view text); // at spaces; "quoted words" are one, without the quotes
std::optional<float> ParseNumber(std::string_view word);
std::optional<Ease> ParseEase(std::string_view word); // "inOut"
}
