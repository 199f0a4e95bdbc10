#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameRules.h"
#include "game/framework/players/ServerPlayer.h"

class HoldToTurnRules : public GameRules {
public:
    float RotateSpeed = 180;                      // degrees per second
    bool ChangingDirectionOfRotation = false;     // each turn goes in the opposite direction of the last one
    float RotateRunningForce = 5;                 // metres per second while turning
    float RunningForce = .35f;                    // metres per second straight ahead
    float BounceRecoverTime = .3f;                // seconds
    float HandsRagdoll = .85f, HeadRagdoll = .5f; // 0 … 1: how limp they are

    CLASS(HoldToTurnRules, GameRules, RotateSpeed, ChangingDirectionOfRotation, RotateRunningForce, RunningForce, BounceRecoverTime,
          HandsRagdoll, HeadRagdoll)
};

// Runs by itself, and turns as long as its button is held. A game that uses it must change its state to START_INIT at the beginning.
class HoldToTurnPlayer : public ServerPlayer {
public:
    enum class EPlayerState {
        START_INIT = static_cast<int>(EState::HIGHEST) + 1, // sets up its body and spawns
        IDLE,                                               // stands still, with its button hidden
        MOVE_AUTO,
        ROTATE,
        BOUNCE // for `BounceRecoverTime`, after the game has thrown it
    };
    using enum EPlayerState;

    Ref<RigidBody> MovableRoot() const override { return Puppet->PuppetSetup()->PlayerCapsule; }
    void OnPlayerInitialized() override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;
    void ChangeToDefaultState() override { ChangeState(MOVE_AUTO); }

    void OnCreate() override;

protected:
    // Despite its name, runs as long as the capsule touches something.
    virtual void ProcessCollisionEnter(const Contact& contact, Ref<SceneObject> sender) {}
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

    std::string m_NonRagdollLayer; // physics layer of its capsule and limbs after spawning; empty: the default ones

    float m_DirectionOfRotation = 1; // seen from above: 1 is clockwise, −1 is counterclockwise

    CLASS(HoldToTurnPlayer, ServerPlayer, m_NonRagdollLayer)
};
