#pragma once
#include "Maths.h"

namespace engine {
enum class Ease { Smooth, Linear, In, Out, InOut, InOutQuint, Back, Spring, Bounce, Step };
float Apply(Ease ease, float t); // maps 0 … 1 to 0 … 1; Back and Spring overshoot 1 on the way

// A value over time. In files it is written like a clip's track: `0, 1 in .5, 0 in .5`.
class ValueCurve {
public:
    struct Key {
        float time = 0, value = 0;
        float slopeIn = 0, slopeOut = 0; // used where the ease of the segment is Smooth
        Ease ease = Ease::Smooth;        // of the segment that ends at this key
        bool operator==(const Key&) const = default;
    };
    std::vector<Key> keys;

    float Evaluate(float time) const; // before the first and after the last key: the value of that key; 0 without keys
    float EndTime() const { return keys.empty() ? 0 : keys.back().time; }
    void SmoothSlopes(); // sets all slopes: no corners at keys, and flat at the ends, minima and maxima

    static ValueCurve Linear(float t0, float v0, float t1, float v1);
    static ValueCurve EaseInOut(float t0, float v0, float t1, float v1); // 3t² − 2t³
    bool operator==(const ValueCurve&) const = default;
};

// A colour over time, 0 … 1.
struct Gradient {
    struct Key {
        float time = 0;
        Color color;
        bool operator==(const Key&) const = default;
    };
    std::vector<Key> keys;

    Color Evaluate(float t) const; // white without any keys
    bool operator==(const Gradient&) const = default;
};
}
