#pragma once
#include "Maths.h"

namespace engine {
enum class Ease { Smooth, Linear, In, Out, InOut, InOutQuint, Back, Spring, Bounce, Step };
float Apply(Ease ease, float t); // 0 … 1 to 0 … 1; Back and Spring go beyond on the way

// A value over time. In files it is written like a clip's track: `0, 1 in .5, 0 in .5`.
class ValueCurve {
public:
    struct Key {
        float time = 0, value = 0;
        float slopeIn = 0, slopeOut = 0; // used where the ease of the stretch is Smooth
        Ease ease = Ease::Smooth;        // of the stretch that ends here
        bool operator==(const Key&) const = default;
    };
    std::vector<Key> keys;

    float Evaluate(float time) const; // outside its keys the first or last value; 0 without any
    float EndTime() const { return keys.empty() ? 0 : keys.back().time; }
    void SmoothSlopes(); // runs through its keys without corners and rests at turning points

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
