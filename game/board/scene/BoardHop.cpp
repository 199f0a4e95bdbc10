#include "BoardHop.h"

Tween HopTo(Transform& who, Vector3 place, float height, float seconds)
{
    const Ref<Transform> transform = who;
    const Vector3 from = who.Position(), way = place - from;
    const float up = 4 * height - way.y, down = 2 * way.y - 4 * height; // y = up t + down t²
    return TweenValue<float>(
               who, [] { return 0; }, [=](float t) { transform->SetPosition(from + Vector3(way.x * t, (up + down * t) * t, way.z * t)); },
               1, seconds)
        .SetEase(Ease::Linear)
        .SetClock(Clock::Game);
}
