#pragma once
#include "engine/core/Core.h"

namespace engine {
// One keyframe of a track. Files write a track as `0, 1 in .5 spring, hold .2`.
struct TrackKey {
    std::vector<std::string_view> value; // its words; empty: hold the previous value
    float seconds = 0;                   // since the previous key
    Ease ease = Ease::Smooth;
};

// Throws an Error that says what is wrong. The first key always has a value. The words are views into `text`.
std::vector<TrackKey> ReadTrack(std::string_view text);

// Parses the value of a key that must be a single word. `kind` names it in errors, such as "number".
template<class T>
T ParseSingleValue(const TrackKey& key, std::optional<T> (*parse)(std::string_view), const std::string& kind)
{
    for (std::string_view word : key.value)
        if (!parse(word))
            throw Error("'" + std::string(word) + "' is not a " + kind);
    if (key.value.size() > 1)
        throw Error("a key has only one " + kind + ": write a comma before '" + std::string(key.value[1]) + "'");
    return *parse(key.value[0]);
}

// Reads a curve of one number. Without an ease, it runs smoothly through its keys and is level at its turning points.
ValueCurve ReadCurve(std::string_view text);

std::vector<std::string_view> SplitWords(std::string_view text); // at white space; "quoted words" are one word, without the quotes
std::optional<float> ParseNumber(std::string_view word);
std::optional<Ease> ParseEase(std::string_view word); // "inOut"
}
