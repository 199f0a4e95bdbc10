#include "Curves.h"

namespace engine {
static float BounceOut(float t)
{
    // Four parabolas, each lower and shorter than the one before.
    const float n = 7.5625f, d = 2.75f;
    if (t < 1 / d)
        return n * t * t;
    for (auto [shift, height] : {std::pair{1.5f, .75f}, {2.25f, .9375f}, {2.625f, .984375f}})
        if (t < (shift + (shift < 2 ? .5f : shift < 2.5f ? .25f : .125f)) / d)
            return n * (t - shift / d) * (t - shift / d) + height;
    return 1;
}

float Apply(Ease ease, float t)
{
    t = Clamp01(t);
    switch (ease) {
    case Ease::Smooth:
        return t * t * (3 - 2 * t);
    case Ease::Linear:
        return t;
    case Ease::In:
        return t * t;
    case Ease::Out:
        return t * (2 - t);
    case Ease::InOut:
        return t < .5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
    case Ease::InOutQuint:
        return t < .5f ? 16 * std::pow(t, 5.f) : 1 - 16 * std::pow(1 - t, 5.f);
    case Ease::Back: {
        const float u = t - 1, overshoot = 1.70158f;
        return u * u * ((overshoot + 1) * u + overshoot) + 1;
    }
    case Ease::Spring:
        return t >= 1 ? 1 : 1 - std::exp(-5 * t) * std::cos(2.5f * Pi * t); // first reaches 1 at t = .2, and ends exactly at 1
    case Ease::Bounce:
        return BounceOut(t);
    case Ease::Step:
        return t < 1 ? 0 : 1;
    }
    return t;
}

float ValueCurve::Evaluate(float time) const
{
    if (keys.empty())
        return 0;
    if (!(time > keys.front().time))
        return keys.front().value;
    if (time >= keys.back().time)
        return keys.back().value;
    const auto to = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
    const Key &a = to[-1], &b = *to;
    const float length = b.time - a.time, t = (time - a.time) / length;
    if (b.ease != Ease::Smooth)
        return a.value + (b.value - a.value) * Apply(b.ease, t);
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.slopeOut + (3 * t2 - 2 * t3) * b.value +
           (t3 - t2) * length * b.slopeIn;
}

void ValueCurve::SmoothSlopes()
{
    for (size_t i = 0; i < keys.size(); ++i) {
        keys[i].slopeIn = keys[i].slopeOut = 0;
        if (i == 0 || i + 1 == keys.size())
            continue;
        const Key &a = keys[i - 1], &b = keys[i], &c = keys[i + 1];
        const float before = (b.value - a.value) / std::max(1e-6f, b.time - a.time),
                    after = (c.value - b.value) / std::max(1e-6f, c.time - b.time);
        if (before * after > 0) // the harmonic mean never overshoots
            keys[i].slopeIn = keys[i].slopeOut = 2 * before * after / (before + after);
    }
}

ValueCurve ValueCurve::Linear(float t0, float v0, float t1, float v1)
{
    ValueCurve curve;
    curve.keys = {{t0, v0}, {t1, v1, 0, 0, Ease::Linear}};
    return curve;
}
ValueCurve ValueCurve::EaseInOut(float t0, float v0, float t1, float v1)
{
    ValueCurve curve;
    curve.keys = {{t0, v0}, {t1, v1}};
    return curve;
}

Color Gradient::Evaluate(float t) const
{
    if (keys.empty())
        return {};
    if (!(t > keys.front().time))
        return keys.front().color;
    for (size_t i = 1; i < keys.size(); ++i)
        if (t < keys[i].time)
            return Lerp(keys[i - 1].color, keys[i].color, (t - keys[i - 1].time) / (keys[i].time - keys[i - 1].time));
    return keys.back().color;
}
}
