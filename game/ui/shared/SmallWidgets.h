#pragma once
#include "engine/animation/Tween.h"
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// Makes the label on its object glow. Does nothing for images.
class FancyTextModifier : public Component {
public:
    float m_size = 3; // canvas units, beyond the letters
    Color m_glowColor;

    void OnEnable() override { SetGlow(m_size); }
    void OnFrame() override { SetGlow(m_size); }
    void OnDisable() override { SetGlow(0); }

private:
    void SetGlow(float size) const;

    CLASS(FancyTextModifier, Component, m_size, m_glowColor)
};

// Makes its object tremble a little.
class Wiggle : public Component {
public:
    void OnFrame() override;

private:
    float m_MovementTime = 1;             // smoothing time in frames
    float m_Amplitude = 2;                // canvas units
    float m_SecondsBetweenResample = .2f; // how often it picks a new target position

    Vector3 destination, vel;
    float currentTime = 0;

    CLASS(Wiggle, Component, m_MovementTime, m_Amplitude, m_SecondsBetweenResample)
};

// Grows and shrinks, for ever.
class UIBreatheTween : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vector3 m_SizeToScale{1.1f};
    float m_AnimationDuration = 1; // seconds to grow and shrink once

    Tween m_Tween;
    Vector3 m_OriginalScale;

    CLASS(UIBreatheTween, Component, m_SizeToScale, m_AnimationDuration)
};

// The dial of a timer: a hand, and a fill for the part that the hand has passed.
class DialTimer : public Component {
public:
    void SetNormalizedValue(float value); // 1: a full turn

private:
    Ref<Image> m_FillImg;
    Ref<Rectangle> m_DialImg;
    float m_Value = 0;

    CLASS(DialTimer, Component, m_FillImg, m_DialImg)
};

// Fills the image on its object again and again.
class UICooldownAnimation : public BRGameObject {
public:
    void OnFrame() override;

private:
    float m_AnimationTime = 1; // seconds
    float m_CurrentTime = 0;   // 0 … 1

    CLASS(UICooldownAnimation, BRGameObject, m_AnimationTime)
};

// Forwards events from animation clips, for instance `0: HandleAnimationEvent star`.
class UIGenericAnimationEventHandler : public Component {
public:
    Delegate<const std::string&> AnimationEvent;

    void HandleAnimationEvent(std::string eventName) { AnimationEvent(eventName); }

    CLASS(UIGenericAnimationEventHandler, Component)
};

// A video and its playback settings.
struct VideoSetup {
    std::string identifier, path;
    bool looping = false, keepLastFrame = false, enableBlur = false;
    float slowDownScale = 1;
    RECORD(identifier, path, looping, keepLastFrame, enableBlur, slowDownScale)
};
