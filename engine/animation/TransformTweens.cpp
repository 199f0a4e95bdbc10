// The most common tweens: position, rotation and scale.
#include "Tween.h"

namespace engine {
namespace {
template<class T>
Tween TweenTransform(Transform& target, T (Transform::*get)() const, void (Transform::*set)(T), T end, float seconds)
{
    const Ref<Transform> what = target;
    return TweenValue<T>(what, [=] { return ((*what).*get)(); }, [=](T value) { ((*what).*set)(value); }, end, seconds);
}

// Rotates from the object's rotation at the start. Uses three angles, so that the object can rotate by more than a full turn.
struct TurnBy : TweenStep {
    Ref<Transform> target;
    Vector3 degrees;
    Quaternion from;
    void Begin() override { from = target->LocalRotation(); }
    void Apply(float progress) override { target->SetLocalRotation(from * Euler(degrees * progress)); }
};

// A punch only adds an offset to the current value, so overlapping punches don't leave an offset behind.
struct Punch : TweenStep {
    Ref<Transform> target;
    Vector3 amount;
    float seconds, vibrato, elasticity;
    bool turns;
    Vector3 shown{0};

    void Begin() override {}
    void Apply(float u) override
    {
        float swing = u >= 1 ? 0 : (1 - u) * std::sin(Pi * vibrato * seconds * u);
        if (swing < 0)
            swing *= elasticity;
        const Vector3 wanted = amount * swing;
        if (turns)
            target->SetLocalRotation(glm::normalize(target->LocalRotation() * glm::conjugate(Euler(shown)) * Euler(wanted)));
        else
            target->SetLocalScale(target->LocalScale() + wanted - shown);
        shown = wanted;
    }
};
Tween StartPunch(Transform& target, Vector3 amount, float seconds, float vibrato, float elasticity, bool turns)
{
    auto punch = std::make_unique<Punch>();
    punch->target = target;
    punch->amount = amount;
    punch->seconds = seconds;
    punch->vibrato = vibrato;
    punch->elasticity = elasticity;
    punch->turns = turns;
    return Tween(Ref<Transform>(target), seconds, std::move(punch)).SetEase(Ease::Linear);
}
}

Tween MoveTo(Transform& target, Vector3 position, float seconds)
{
    return TweenTransform(target, &Transform::Position, &Transform::SetPosition, position, seconds);
}
Tween LocalMoveTo(Transform& target, Vector3 position, float seconds)
{
    return TweenTransform(target, &Transform::LocalPosition, &Transform::SetLocalPosition, position, seconds);
}
Tween ScaleTo(Transform& target, Vector3 scale, float seconds)
{
    return TweenTransform(target, &Transform::LocalScale, &Transform::SetLocalScale, scale, seconds);
}
Tween RotateTo(Transform& target, Quaternion rotation, float seconds)
{
    return TweenTransform(target, &Transform::Rotation, &Transform::SetRotation, rotation, seconds);
}
Tween RotateTo(Transform& target, Vector3 degrees, float seconds) { return RotateTo(target, Euler(degrees), seconds); }

Tween RotateBy(Transform& target, Vector3 degrees, float seconds)
{
    auto turn = std::make_unique<TurnBy>();
    turn->target = target;
    turn->degrees = degrees;
    return Tween(Ref<Transform>(target), seconds, std::move(turn));
}

Tween TurnTowards(Transform& target, Vector3 point, float seconds)
{
    Vector3 ahead = point - target.Position();
    ahead.y = 0;
    return RotateTo(target, LookRotation(ahead, Up, target.Rotation()), seconds);
}

Tween PunchScale(Transform& target, Vector3 amount, float seconds, float vibrato, float elasticity)
{
    return StartPunch(target, amount, seconds, vibrato, elasticity, false);
}
Tween PunchRotation(Transform& target, Vector3 degrees, float seconds, float vibrato, float elasticity)
{
    return StartPunch(target, degrees, seconds, vibrato, elasticity, true);
}
}
