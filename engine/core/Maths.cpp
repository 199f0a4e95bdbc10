#include "Maths.h"

namespace engine {
std::optional<Color> Color::Parse(std::string_view hex)
{
    if (hex.starts_with('#'))
        hex.remove_prefix(1);
    if (hex.size() != 6 && hex.size() != 8)
        return {};
    uint32_t value = 0;
    for (char c : hex) {
        const int digit = c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
        if (digit < 0)
            return {};
        value = value << 4 | digit;
    }
    return hex.size() == 6 ? FromHex(value) : FromHex(value >> 8).WithAlpha((value & 255) / 255.f);
}

std::string Color::ToHex(bool withAlpha) const
{
    static const char digits[] = "0123456789ABCDEF";
    std::string text;
    for (float channel : {r, g, b, a}) {
        const int value = std::lround(Clamp01(channel) * 255);
        text += digits[value >> 4];
        text += digits[value & 15];
    }
    return withAlpha ? text : text.substr(0, 6);
}

Color operator*(Color color, float factor) { return {color.r * factor, color.g * factor, color.b * factor, color.a * factor}; }
Color operator*(Color one, Color other) { return {one.r * other.r, one.g * other.g, one.b * other.b, one.a * other.a}; }
Color Lerp(Color from, Color to, float t)
{
    return {Lerp(from.r, to.r, t), Lerp(from.g, to.g, t), Lerp(from.b, to.b, t), Lerp(from.a, to.a, t)};
}

bool Bounds::Contains(Vector3 p) const
{
    const Vector3 d = glm::abs(p - center);
    return d.x <= extents.x && d.y <= extents.y && d.z <= extents.z;
}
bool Bounds::Intersects(const Bounds& other) const
{
    const Vector3 d = glm::abs(other.center - center), reach = extents + other.extents;
    return d.x <= reach.x && d.y <= reach.y && d.z <= reach.z;
}
void Bounds::Include(const Bounds& other) { *this = FromTo(glm::min(Min(), other.Min()), glm::max(Max(), other.Max())); }

template<class V>
static V Normalized(V v)
{
    const float length = glm::length(v);
    return length > 1e-12f && std::isfinite(length) ? v / length : V(0);
}
Vector3 Normalize(Vector3 v) { return Normalized(v); }
Vector2 Normalize(Vector2 v) { return Normalized(v); }

float InverseLerp(float from, float to, float value) { return from == to ? 0 : Clamp01((value - from) / (to - from)); }

Quaternion Slerp(Quaternion from, Quaternion to, float t) { return glm::normalize(glm::slerp(from, to, Clamp01(t))); }

float MoveTowards(float current, float target, float most)
{
    return std::abs(target - current) <= most ? target : current + std::copysign(most, target - current);
}
Vector3 MoveTowards(Vector3 current, Vector3 target, float most)
{
    const float distance = glm::length(target - current);
    return distance <= most || distance == 0 ? target : current + (target - current) * (most / distance);
}
Quaternion RotateTowards(Quaternion current, Quaternion target, float mostDegrees)
{
    const float angle = Angle(current, target);
    return angle <= mostDegrees ? target : Slerp(current, target, mostDegrees / angle);
}

Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float maxSpeed, float deltaTime)
{
    if (deltaTime <= 0)
        return current;
    smoothTime = std::max(.0001f, smoothTime);
    const float omega = 2 / smoothTime, x = omega * deltaTime;
    const float decay = 1 / (1 + x + .48f * x * x + .235f * x * x * x); // approximately e^−x
    Vector3 change = current - target;
    if (const float most = maxSpeed * smoothTime, length = glm::length(change); length > most)
        change *= most / length;
    const Vector3 aim = current - change, pull = (velocity + change * omega) * deltaTime;
    velocity = (velocity - pull * omega) * decay;
    Vector3 next = aim + (change + pull) * decay;
    if (glm::dot(target - current, next - target) > 0) { // it would overshoot
        next = target;
        velocity = Vector3(0);
    }
    return next;
}

Quaternion AngleAxis(float degrees, Vector3 axis) { return glm::angleAxis(glm::radians(degrees), Normalize(axis)); }

Quaternion Euler(Vector3 degrees) { return AngleAxis(degrees.y, Up) * AngleAxis(degrees.x, Right) * AngleAxis(degrees.z, Forward); }

Vector3 EulerAngles(Quaternion q)
{
    const glm::mat3 m = glm::mat3_cast(q); // m[column][row]
    const float sine = std::clamp(-m[2][1], -1.f, 1.f);
    Vector3 angles(std::asin(sine), 0, 0);
    if (std::abs(sine) < .99999f) {
        angles.y = std::atan2(m[2][0], m[2][2]);
        angles.z = std::atan2(m[0][1], m[1][1]);
    } else // looking straight up or down: y and z turn about the same axis
        angles.y = std::atan2(-m[0][2], m[0][0]);
    angles = glm::degrees(angles);
    for (int i = 0; i < 3; ++i) {
        if (angles[i] < 0)
            angles[i] += 360;
        if (angles[i] >= 359.9999f)
            angles[i] = 0;
    }
    return angles;
}

Quaternion FromToRotation(Vector3 from, Vector3 to)
{
    from = Normalize(from);
    to = Normalize(to);
    if (from == Vector3(0) || to == Vector3(0))
        return Quaternion(1, 0, 0, 0);
    const float cosine = glm::dot(from, to);
    if (cosine < -.99999f) { // opposite directions: any perpendicular axis will do
        Vector3 axis = glm::cross(Right, from);
        if (glm::length(axis) < .01f)
            axis = glm::cross(Up, from);
        return glm::angleAxis(Pi, Normalize(axis));
    }
    const Vector3 axis = glm::cross(from, to);
    return glm::normalize(Quaternion(1 + cosine, axis.x, axis.y, axis.z));
}

Quaternion LookRotation(Vector3 forward, Vector3 up, Quaternion unchanged)
{
    const Vector3 z = Normalize(forward);
    if (z == Vector3(0))
        return unchanged;
    Vector3 x = Normalize(glm::cross(up, z));
    if (x == Vector3(0))
        return FromToRotation(Forward, z);
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

float Angle(Vector3 from, Vector3 to) { return glm::degrees(std::acos(std::clamp(glm::dot(Normalize(from), Normalize(to)), -1.f, 1.f))); }
float Angle(Quaternion from, Quaternion to)
{
    const Quaternion between = glm::conjugate(from) * to;
    return glm::degrees(2 * std::atan2(glm::length(Vector3(between.x, between.y, between.z)), std::abs(between.w)));
}
float SignedAngle(Vector3 from, Vector3 to, Vector3 axis) { return std::copysign(Angle(from, to), glm::dot(axis, glm::cross(from, to))); }
float DeltaAngle(float from, float to)
{
    const float delta = std::fmod(to - from, 360.f);
    return delta > 180 ? delta - 360 : delta <= -180 ? delta + 360 : delta;
}
}
