#pragma once
#include "game/minigames/jump/HoldJumpPlayer.h"
#include "Treadmill.h"

// Runs on the spot in its lane, away from us. Whoever runs into something is bowled over, drifts back and glides to the start line again.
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

    void Respawn() override; // it has drifted far enough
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

    float m_RespawnTimer = 2;                      // seconds of running back
    float m_introTime = .2f, m_rotatingTime = .9f; // seconds
    Vector2 m_ObstaclePushbackForce{2, -2};        // metres a second with which it drifts back: y is along the lane
    Ref<SceneObject> m_JumpMark;                   // at its feet, while something comes that it hides from us
    Ref<SceneObject> m_Dizzy;                      // flies round its head while it lies there

    Vector3 m_StartLine{0};
    Ref<SceneObject> m_PinPoint; // its umbrella
    double m_MayLetGoAt = 0;     // game time

    CLASS(TreadmillPlayer, HoldJumpPlayer, m_RespawnTimer, m_introTime, m_rotatingTime, m_ObstaclePushbackForce, m_JumpMark, m_Dizzy)
};
