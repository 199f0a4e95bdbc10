#pragma once
#include "Standard.h"
#include <glm/glm.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>

namespace glm {
// GLM multiplies vectors only by their own number type: these make `v * 2` and `2.0 * v` compile.
template<class N>
concept OtherNumber = std::is_arithmetic_v<N> && !std::is_same_v<N, float>;
template<length_t L, OtherNumber N>
vec<L, float> operator*(const vec<L, float>& v, N n)
{
    return v * static_cast<float>(n);
}
template<length_t L, OtherNumber N>
vec<L, float> operator*(N n, const vec<L, float>& v)
{
    return v * static_cast<float>(n);
}
template<length_t L, OtherNumber N>
vec<L, float> operator/(const vec<L, float>& v, N n)
{
    return v / static_cast<float>(n);
}
}

namespace engine {
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat; // constructor order: w, x, y, z
using Matrix4 = glm::mat4;

constexpr float Infinity = std::numeric_limits<float>::infinity();
constexpr float Pi = 3.14159265358979f;
inline const Vector3 Right{1, 0, 0}, Up{0, 1, 0}, Forward{0, 0, 1};

// A screen colour, each channel 0 … 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static Color FromHex(uint32_t rgb) { return {(rgb >> 16 & 255) / 255.f, (rgb >> 8 & 255) / 255.f, (rgb & 255) / 255.f, 1}; }
    static std::optional<Color> Parse(std::string_view hex); // "ff8800", "ff8800cc", with or without "#"
    std::string ToHex(bool withAlpha = false) const;         // "FF8800"
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    bool operator==(const Color&) const = default;
};
Color operator*(Color color, float factor);
Color operator*(Color one, Color other);
Color Lerp(Color from, Color to, float t);

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    Vector2 Size() const { return {width, height}; }
    bool Contains(Vector2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    bool operator==(const Rect&) const = default;
};

// An axis-aligned box in the world.
struct Bounds {
    Vector3 center, extents; // extents: half the size

    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2.f; }
    bool Contains(Vector3 p) const;
    bool Intersects(const Bounds& other) const;
    void Include(const Bounds& other);
    static Bounds FromTo(Vector3 min, Vector3 max) { return {(min + max) * .5f, (max - min) * .5f}; }
};

inline bool IsFinite(float v) { return std::isfinite(v); }
inline bool IsFinite(Vector3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }
inline bool IsFinite(Quaternion q) { return std::isfinite(q.x) && std::isfinite(q.y) && std::isfinite(q.z) && std::isfinite(q.w); }

inline float Clamp01(float t) { return t > 0 ? t < 1 ? t : 1.f : 0.f; } // NaN becomes 0
Vector3 Normalize(Vector3 v);                                           // a zero vector stays zero
Vector2 Normalize(Vector2 v);
inline float Lerp(float from, float to, float t) { return from + (to - from) * Clamp01(t); }
inline Vector2 Lerp(Vector2 from, Vector2 to, float t) { return from + (to - from) * Clamp01(t); }
inline Vector3 Lerp(Vector3 from, Vector3 to, float t) { return from + (to - from) * Clamp01(t); }
float InverseLerp(float from, float to, float value); // position of `value` between the two, clamped to 0 … 1
Quaternion Slerp(Quaternion from, Quaternion to, float t);

float MoveTowards(float current, float target, float most);
Vector3 MoveTowards(Vector3 current, Vector3 target, float most);
Quaternion RotateTowards(Quaternion current, Quaternion target, float mostDegrees);
// Follows a target like a damped spring that never overshoots.
Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float maxSpeed, float deltaTime);

// Angles are in degrees. Euler angles rotate about z, then x, then y.
Quaternion Euler(Vector3 degrees);
inline Quaternion Euler(float x, float y, float z) { return Euler(Vector3(x, y, z)); }
Vector3 EulerAngles(Quaternion rotation); // degrees, each 0 … 360
Quaternion AngleAxis(float degrees, Vector3 axis);
Quaternion FromToRotation(Vector3 from, Vector3 to);
// Returns `unchanged` when `forward` is zero.
Quaternion LookRotation(Vector3 forward, Vector3 up = Up, Quaternion unchanged = Quaternion(1, 0, 0, 0));
float Angle(Vector3 from, Vector3 to);
float Angle(Quaternion from, Quaternion to);
float SignedAngle(Vector3 from, Vector3 to, Vector3 axis);
float DeltaAngle(float from, float to); // the shorter way round, −180 … 180
}
