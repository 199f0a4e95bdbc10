#pragma once
#include "game/minigames/jump/HoldJumpPlayer.h"
#include "Treadmill.h"

// Runs on the spot in its lane, facing away from the camera. An obstacle knocks it over; it then drifts back, and glides to the start line
// again.
class TreadmillPlayer : public InLevel<HoldJumpPlayer, ITreadmillSceneContextInjector> {
public:
    enum class ETreadMillPlayer {
        HIT_BY_OBSTACLE = static_cast<int>(EHoldJumpPlayerState::HIGHEST) + 1,
        PRE_RUN // turns to the track
    };
    using enum ETreadMillPlayer;
    enum class EScoreType { JUMPED_OVER_OBSTACLE, BANANA };

    bool IsDown() const { return IsInState(HIT_BY_OBSTACLE) || IsInState(RESPAWN); }
    void HitByObstacle();

    void Respawn() override; // called when it has drifted back far enough
    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerInitialized() override;
    void OnPlayerSpawned() override;
    void ChangeToDefaultState() override { ChangeState(PRE_RUN); }
    int32_t GetPointsForScoring(EnumValue scoreType, int32_t points) override;

    void OnCreate() override;
    void OnPhysicsStep() override;

protected:
    Routine OnIdleEnter(FSMState* from) override;
    void OnIdleExit(FSMState* to) override {}
    void OnRunEnter(FSMState* from) override;
    void OnInModifierEnter(FSMState* from) override;
    void OnInModifierUpdate() override;
    void OnInModifierExit(FSMState* to) override;
    Routine OnRespawnEnterCR(FSMState* from) override;
    void OnCapsuleHitEventHandler(const Contact& contact, Ref<SceneObject> sender) override;
    void OnCapsuleStayEventHandler(const Contact&, Ref<SceneObject>) override {}
    void FaceCamera() override;

private:
    Routine OnPreRunEnter(FSMState* from);
    void OnPreRunExit(FSMState* to);
    void OnHitEnter(FSMState* from);
    void PlayObstacleFX();
    void DriftBack();
    void ShowDizzy();
    bool HasToJump() const;
    void DestroyObstaclesWithinSphere();

    float m_RespawnTimer = 2;                      // seconds that the return to the start line takes
    float m_introTime = .2f, m_rotatingTime = .9f; // seconds
    Vector2 m_ObstaclePushbackForce{2, -2};        // metres per second; only y is used, the speed along the lane while it drifts back
    Ref<SceneObject> m_JumpMark;                   // at its feet, while an obstacle comes that the ape hides from the camera
    Ref<SceneObject> m_Dizzy;                      // circles its head while it is knocked over

    Vector3 m_StartLine{0};
    Ref<SceneObject> m_PinPoint; // the umbrella that it holds
    double m_MayLetGoAt = 0;     // game time

    CLASS(TreadmillPlayer, HoldJumpPlayer, m_RespawnTimer, m_introTime, m_rotatingTime, m_ObstaclePushbackForce, m_JumpMark, m_Dizzy)
};
