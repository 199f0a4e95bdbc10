#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// A range for random values, set by designers.
struct RandomSpan {
    float Min = 0, Max = 0;

    RandomSpan() = default;
    RandomSpan(float min, float max) : Min(min), Max(max) {}

    // Changes the span itself. In a shared settings asset, this affects all later readers.
    RandomSpan& operator*=(float multiplier)
    {
        Min *= multiplier;
        Max *= multiplier;
        return *this;
    }
    float RandomValue() const { return Random::game.Range(Min, Max); }
    float Lerp(float value) const { return engine::Lerp(Min, Max, value); }
    operator Vector2() const { return {Min, Max}; }

    RECORD(Min, Max)
};

// Vectors that several settings can share (`Shared<Vector2Class>`): if one changes the vector, all read the new value.
struct Vector2Class {
    float x = 0, y = 0;

    Vector2Class() = default;
    Vector2Class(float x, float y) : x(x), y(y) {}
    Vector2Class(Vector2 from) : x(from.x), y(from.y) {}
    operator Vector2() const { return {x, y}; }

    RECORD(x, y)
};
struct Vector3Class {
    float x = 0, y = 0, z = 0;

    Vector3Class() = default;
    Vector3Class(float x, float y, float z) : x(x), y(y), z(z) {}
    Vector3Class(Vector3 from) : x(from.x), y(from.y), z(from.z) {}
    operator Vector3() const { return {x, y, z}; }

    RECORD(x, y, z)
};

// For ranges that are stored as vectors: x is the minimum, y the maximum.
inline float RandomValue(Vector2 bounds) { return Random::game.Range(bounds.x, bounds.y); }
inline float LerpValue(Vector2 bounds, float value) { return Lerp(bounds.x, bounds.y, value); }
inline float Clamp(Vector2 bounds, float value) { return value < bounds.x ? bounds.x : value > bounds.y ? bounds.y : value; }

inline Vector3 InsideUnitSphere(Vector3 bounds) { return Random::game.InSphere() * bounds; }
