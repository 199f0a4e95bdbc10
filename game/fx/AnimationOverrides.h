#pragma once
#include "engine/data/Calls.h"
#include "game/foundation/BRMonoBehaviour.h"

// Overrides of animated values. They are applied in each frame, after the animation.

// Keeps a part of a character at another position or rotation, and blends smoothly to it and back.
class OverrideAnimationTransform : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    enum class eOverrideTransformType { Global, Local };

    eOverrideTransformType overrideTransformType = eOverrideTransformType::Global;
    bool m_OverridePosition = false, m_OverrideRotation = false;
    Vector3 m_PositionOverride{0}, m_OverrideRotEuler{0}; // metres and degrees

    void LerpIntoOverride(float time); // seconds; begins at the current pose
    void LerpIntoBase(float time);     // seconds; returns to that pose, then the animation takes over again

    void OnAfterFrame() override;

private:
    enum class eLerpType { NoLerp, IntoOverride, IntoBase };
    void Apply(float share); // 1: full override

    Vector3 m_StartPos{0};
    Quaternion m_StartRot{1, 0, 0, 0};
    float m_LerpTimeProgress = 0, m_LerpDuration = 0; // seconds
    eLerpType m_LerpType = eLerpType::NoLerp;

    CLASS(OverrideAnimationTransform, BRGameObject, overrideTransformType, m_OverridePosition, m_OverrideRotation, m_PositionOverride,
          m_OverrideRotEuler)
};

// Keeps the object's local scale at `Scale`, whatever its animation does.
class AnimScaleOverride : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    float Scale = 1;

    void OnAfterFrame() override { transform().SetLocalScale(Vector3(Scale)); }

    CLASS(AnimScaleOverride, BRGameObject, Scale)
};

// Animation clips call `EndOfAnimation` when they end. It runs the calls that are listed in the file.
class AnimationCallback : public Component {
public:
    CallList OnEndOfAnimationEvent;
    void EndOfAnimation() { OnEndOfAnimationEvent(); }

    CLASS(AnimationCallback, Component, OnEndOfAnimationEvent)
};
