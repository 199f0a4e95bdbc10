#pragma once
#include "engine/animation/Animator.h"
#include "engine/data/Asset.h"
#include "engine/data/Registry.h"

using namespace engine;

// Additional easing functions for tweens: a quick rise, then a slight wobble around the end value. Use: `Tween::SetEase(OutBouncy025)`.
float OutBouncy025(float elapsed, float duration, float overshoot, float period);
float OutBouncySmall025(float elapsed, float duration, float overshoot, float period); // slower and softer

// Settings that notify listeners when their file was reloaded, as happens while a level is tuned. Code that keeps copies of the values then
// reads them again.
class ReactiveScriptableObject : public Asset {
public:
    Delegate<> OnChanged;

    void OnLoad() override { OnChanged(); }

    CLASS(ReactiveScriptableObject, Asset)
};

// Check this before you set a trigger that not every animator has.
bool ContainsParam(const Animator& animator, std::string_view name);
