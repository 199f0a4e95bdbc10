#include "Random.h"
#include <random>

namespace engine {
static std::optional<Random> seeded; // source of seeds and unique names in a repeatable run

Random Random::game{1};
Random Random::cosmetic{2};

Random::Random(uint64_t seed) : m_State(seed) {}

// splitmix64: gives good random numbers from the first one on, whatever the seed.
uint64_t Random::Next()
{
    uint64_t z = m_State += 0x9e3779b97f4a7c15;
    z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9;
    z = (z ^ z >> 27) * 0x94d049bb133111eb;
    return z ^ z >> 31;
}

int Random::Range(int from, int below)
{
    if (below <= from)
        return from;
    return static_cast<int>(from + static_cast<int64_t>((Next() >> 32) * (static_cast<int64_t>(below) - from) >> 32));
}
float Random::Range(float from, float to) { return from + (to - from) * static_cast<float>((Next() >> 40) / double((1 << 24) - 1)); }

Vector3 Random::OnSphere()
{
    const float height = Range(-1.f, 1.f), angle = Range(0.f, 2 * Pi), radius = std::sqrt(std::max(0.f, 1 - height * height));
    return {radius * std::cos(angle), height, radius * std::sin(angle)};
}
Vector3 Random::InSphere()
{
    const float radius = std::cbrt(Value());
    return OnSphere() * radius;
}
Quaternion Random::Rotation()
{
    const float a = Value(), b = Range(0.f, 2 * Pi), c = Range(0.f, 2 * Pi), s = std::sqrt(1 - a), t = std::sqrt(a);
    return Quaternion(t * std::cos(c), s * std::sin(b), s * std::cos(b), t * std::sin(c));
}

void Random::Seed(uint64_t seed)
{
    game = Random(seed);
    cosmetic = Random(Random(seed).Next());
    seeded = Random(~seed);
}

uint64_t Random::NewSeed()
{
    if (seeded)
        return seeded->Next();
    std::random_device system;
    return static_cast<uint64_t>(system()) << 32 | system();
}

std::string Random::NewGuid()
{
    uint64_t parts[2] = {NewSeed(), NewSeed()};
    parts[0] = (parts[0] & ~0xf000ull) | 0x4000; // version 4: random
    parts[1] = (parts[1] & ~(3ull << 62)) | 2ull << 62;
    std::string text;
    for (int i = 0; i < 32; ++i) {
        if (i == 8 || i == 12 || i == 16 || i == 20)
            text += '-';
        text += "0123456789abcdef"[parts[i / 16] >> (60 - i % 16 * 4) & 15];
    }
    return text;
}
}
