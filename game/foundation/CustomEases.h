#pragma once
#include "engine/animation/Animator.h"
#include "engine/data/Asset.h"
#include "engine/data/Registry.h"

using namespace engine;

// Eases of the game's own, for tweens: up quickly, then a little wobble about the end. `Tween::SetEase(OutBouncy025)`.
float OutBouncy025(float elapsed, float duration, float overshoot, float period);
float OutBouncySmall025(float elapsed, float duration, float overshoot, float period); // slower and softer

// Settings that tell when they were read anew: while a level is tuned, those who keep values of it take them again.
class ReactiveScriptableObject : public Asset {
public:
    Delegate<> OnChanged;

    void OnLoad() override { OnChanged(); }

    CLASS(ReactiveScriptableObject, Asset)
};

// Before a trigger is set that not every animator has.
bool ContainsParam(const Animator& animator, std::string_view name);
