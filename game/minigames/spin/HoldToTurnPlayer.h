#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameRules.h"
#include "game/framework/players/ServerPlayer.h"

class HoldToTurnRules : public GameRules {
public:
    float RotateSpeed = 180;                      // degrees a second
    bool ChangingDirectionOfRotation = false;     // the other way round after each turn
    float RotateRunningForce = 5;                 // metres a second while it turns …
    float RunningForce = .35f;                    // … and straight ahead
    float BounceRecoverTime = .3f;                // seconds
    float HandsRagdoll = .85f, HeadRagdoll = .5f; // 0 … 1: how limp they are

    CLASS(HoldToTurnRules, GameRules, RotateSpeed, ChangingDirectionOfRotation, RotateRunningForce, RunningForce, BounceRecoverTime,
          HandsRagdoll, HeadRagdoll)
};

// Runs by itself, and turns as long as its button is held. A game sends it to START_INIT when it begins.
class HoldToTurnPlayer : public ServerPlayer {
public:
    enum class EPlayerState {
        START_INIT = static_cast<int>(EState::HIGHEST) + 1, // gets its body, and comes onto the field
        IDLE,                                               // waits without a button
        MOVE_AUTO,
        ROTATE,
        BOUNCE // for a moment, after the game has thrown it
    };
    using enum EPlayerState;

    Ref<RigidBody> MovableRoot() const override { return Puppet->PuppetSetup()->PlayerCapsule; }
    void OnPlayerInitialized() override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;
    void ChangeToDefaultState() override { ChangeState(MOVE_AUTO); }

    void OnCreate() override;

protected:
    virtual void ProcessCollisionEnter(const Contact& contact, Ref<SceneObject> sender) {} // for games: what its capsule touches
    Routine OnRespawnEnterCR(FSMState* from) override;

private:
    Ref<HoldToTurnRules> Rules() const { return sceneContext->GameRules().As<HoldToTurnRules>(); }
    Routine StartInitOnEnter(FSMState* from);
    void IdleOnEnter(FSMState* from);
    void IdleOnExit(FSMState* to);
    void MoveAutoOnStep();
    void RotateOnStep();
    void RotateOnExit(FSMState* to);
    Routine BounceOnEnter(FSMState* from);
    void LoosenLimbs();
    void StandOnCapsule();
    void MoveToOwnLayer();
    void ShowItself();

    std::string m_NonRagdollLayer; // of its capsule and its limbs when it comes onto the field; none: the usual ones

    float m_DirectionOfRotation = 1; // 1: clockwise, seen from above; or −1

    CLASS(HoldToTurnPlayer, ServerPlayer, m_NonRagdollLayer)
};
