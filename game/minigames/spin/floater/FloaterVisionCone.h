#pragma once
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

// The guard's field of view: a cone of light on the water that begins below his eye and points along the z axis. It blinks as a warning
// before it catches players.
class FloaterVisionCone : public BRGameObject {
public:
    enum class eVisionConeState { Inactive, Active, Busted };

    void Warn();                              // blinks, and becomes active after `InactiveTime`
    void ChangeState(eVisionConeState state); // takes effect when the colour has finished changing
    void FadeOut();
    void LookTo(float angle); // degrees to his right

    bool CatchesPlayers() const { return m_VisionConeState != eVisionConeState::Inactive; }
    bool IsShown() const { return m_IsShown; }
    bool Shines() const { return m_Light->OwnActive(); } // also while it fades out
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

    Ref<SceneObject> m_Light; // parent of everything that shines
    Ref<LineRenderer> m_Beam; // from his eye down to the light on the water
    Ref<Transform> m_Eye;
    Ref<MeshRenderer> m_Water;      // the light on the water, which ends at the water's edges
    Vector3 m_WaterSize{12, 0, 12}; // size of the water in front of him, in metres
    float m_WaterBegins = 0;        // distance from him to the water, in metres
    float m_HalfAngle = 15;         // degrees to either side
    float m_InactiveTime = .5f, m_InactiveBlinkPeriod = .1f, m_StateColorTransitionTime = .15f; // seconds
    Color m_InactiveColor, m_ActiveColor, m_BustedColor;

    eVisionConeState m_VisionConeState = eVisionConeState::Inactive;
    bool m_IsShown = false; // also while it blinks
    float m_Angle = 0;
    Vector3 m_Ahead{0};
    Color m_Color;
    RoutineHandle m_Changing;

    CLASS(FloaterVisionCone, BRGameObject, m_Light, m_Beam, m_Eye, m_Water, m_WaterSize, m_WaterBegins, m_HalfAngle, m_InactiveTime,
          m_InactiveBlinkPeriod, m_StateColorTransitionTime, m_InactiveColor, m_ActiveColor, m_BustedColor)
};
