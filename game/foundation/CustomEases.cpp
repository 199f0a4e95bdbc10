#include "CustomEases.h"

REGISTER(ReactiveScriptableObject)

// Rises linearly until `riseEnd`, then oscillates around 1 with decreasing amplitude.
static float Bouncy(float p, float riseEnd, float shift, float frequency)
{
    const float rise = Clamp01(p / riseEnd), s = Clamp01((p - riseEnd + shift) / (1 - riseEnd));
    const float calm = s + .1f * (s * s * s - s);
    return rise + std::sin(frequency * s) * .025f * Clamp01(1 - calm);
}

float OutBouncy025(float elapsed, float duration, float, float)
{
    return duration > 0 ? Bouncy(elapsed / duration, .125f, .05236f, 30) : 1;
}
float OutBouncySmall025(float elapsed, float duration, float, float)
{
    return duration > 0 ? Bouncy(elapsed / duration, .3f, .1309f, 12) : 1;
}

bool ContainsParam(const Animator& animator, std::string_view name)
{
    const auto parameters = animator.Parameters();
    return std::any_of(parameters.begin(), parameters.end(), [&](const Parameter& parameter) { return parameter.name == name; });
}
