#pragma once
#include "engine/data/Calls.h"
#include "game/foundation/BRMonoBehaviour.h"

// What stands above an animation: it is applied after it, in each frame.

// Holds a part of a character in another place or turn, and glides there and back.
class OverrideAnimationTransform : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    enum class eOverrideTransformType { Global, Local };

    eOverrideTransformType overrideTransformType = eOverrideTransformType::Global;
    bool m_OverridePosition = false, m_OverrideRotation = false;
    Vector3 m_PositionOverride{0}, m_OverrideRotEuler{0}; // metres and degrees

    void LerpIntoOverride(float time); // seconds, from where it is now
    void LerpIntoBase(float time);     // back to there; then the animation shows again

    void OnAfterFrame() override;

private:
    enum class eLerpType { NoLerp, IntoOverride, IntoBase };
    void Apply(float share); // 1: all of it

    Vector3 m_StartPos{0};
    Quaternion m_StartRot{1, 0, 0, 0};
    float m_LerpTimeProgress = 0, m_LerpDuration = 0; // seconds
    eLerpType m_LerpType = eLerpType::NoLerp;

    CLASS(OverrideAnimationTransform, BRGameObject, overrideTransformType, m_OverridePosition, m_OverrideRotation, m_PositionOverride,
          m_OverrideRotEuler)
};

// Holds its size.
class AnimScaleOverride : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace;

    float Scale = 1;

    void OnAfterFrame() override { transform().SetLocalScale(Vector3(Scale)); }

    CLASS(AnimScaleOverride, BRGameObject, Scale)
};

// Clips call its method when they end, and it calls what the file says.
class AnimationCallback : public Component {
public:
    CallList OnEndOfAnimationEvent;
    void EndOfAnimation() { OnEndOfAnimationEvent(); }

    CLASS(AnimationCallback, Component, OnEndOfAnimationEvent)
};
