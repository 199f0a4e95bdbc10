#pragma once
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

// What the guard sees: a light on the water, from below his eye along its z axis. It blinks before anybody is caught in it.
class FloaterVisionCone : public BRGameObject {
public:
    enum class eVisionConeState { Inactive, Active, Busted };

    void Warn();                              // it blinks, and is active after `InactiveTime`
    void ChangeState(eVisionConeState state); // counts when its colour has changed
    void FadeOut();
    void LookTo(float angle); // degrees to his right

    bool CatchesPlayers() const { return m_VisionConeState != eVisionConeState::Inactive; }
    bool IsShown() const { return m_IsShown; }
    bool Shines() const { return m_Light->OwnActive(); } // also while it fades
    float AngleTo(Vector3 place) const;                  // degrees as in `LookTo`
    bool Covers(Vector3 place) const { return std::abs(AngleTo(place) - m_Angle) < m_HalfAngle; }
    float HalfAngle() const { return m_HalfAngle; }
    float InactiveTime() const { return m_InactiveTime; }
    Color WarningColor() const { return m_InactiveColor.WithAlpha(1); }

    void OnCreate() override;
    void OnAfterFrame() override { ShineFromEye(); }
    void OnDestroy() override;

private:
    Color ColorOf(eVisionConeState state) const;
    Routine WarnCR();
    Routine ChangeStateCR(eVisionConeState state, float duration);
    Routine FadeOutCR();
    void Tint(Color color);
    void ShineOnWater();
    void ShineFromEye();

    Ref<SceneObject> m_Light; // all that shines
    Ref<LineRenderer> m_Beam; // from his eye down to it
    Ref<Transform> m_Eye;
    Ref<MeshRenderer> m_Water;                                                                  // … on the water, up to its edges
    Vector3 m_WaterSize{12, 0, 12};                                                             // metres, before him
    float m_WaterBegins = 0;                                                                    // metres from him
    float m_HalfAngle = 15;                                                                     // degrees to either side
    float m_InactiveTime = .5f, m_InactiveBlinkPeriod = .1f, m_StateColorTransitionTime = .15f; // seconds
    Color m_InactiveColor, m_ActiveColor, m_BustedColor;

    eVisionConeState m_VisionConeState = eVisionConeState::Inactive;
    bool m_IsShown = false; // blinking, too
    float m_Angle = 0;
    Vector3 m_Ahead{0};
    Color m_Color;
    RoutineHandle m_Changing;

    CLASS(FloaterVisionCone, BRGameObject, m_Light, m_Beam, m_Eye, m_Water, m_WaterSize, m_WaterBegins, m_HalfAngle, m_InactiveTime,
          m_InactiveBlinkPeriod, m_StateColorTransitionTime, m_InactiveColor, m_ActiveColor, m_BustedColor)
};
