#pragma once
#include "engine/render/ParticleSystem.h"
#include "game/audio/AudioHelper.h"
#include "game/framework/players/PlayerMovement.h"
#include "game/framework/players/ServerPlayer.h"
#include "RotateMoveRules.h"

class RotateMovePlayerIndicator;

// Spins on the spot, and goes where it looks. What the button has to do with it is up to the game's rules.
class RotateMovePlayer : public ServerPlayer {
public:
    enum class ERotatePlayerState {
        IDLE = static_cast<int>(EState::HIGHEST) + 1, // only stands there; whoever sends it here fetches it again
        MOVE_AUTO,                                    // drifts slowly
        ROTATE,
        MOVE,
        CHARGING,
        FREEMOVE, // flies as far as its strength carries it
        IN_VORTEX,
        HIGHEST // games' own begin after it, with 16
    };

    Ref<RotateMoveRules> Rules() const;
    Ref<RigidBody> MovableRoot() const override { return cachedRigidbody(); }
    Vector3 LastVelocity() const { return m_LastVelocity; } // before what it has just touched

    void ChangeToDefaultState() override;
    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;
    void TeleportTo(Vector3 position, const TeleportParams& params) override;
    void PlayerHitByGhost(int32_t ghostMode, Vector3 force) override;
    void InitiateFreeze() override;
    void CatchByVortext() { ChangeState(ERotatePlayerState::IN_VORTEX); } // which moves it, and lets it go

    void ShowArrowIndicator(bool showRing, bool showArrow);
    void SetAnimatorTriggerWithReset(const std::string& name);
    void ResetAllAnimationTriggers() override;
    void ShowFeelings(const std::string& animation) override;

    void OnCreate() override;
    void OnDestroy() override;
    void OnPhysicsStep() override;
    void OnFrame() override;
    void OnContactStart(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;

protected:
    void OnPlayerInitialized() override;
    void OnResultEnter(FSMState* from) override;

    // What games change. Each enters and leaves its state at once.
    virtual void IdleOnEnter(FSMState* from);
    virtual void MoveAutoOnEnter(FSMState* from);
    virtual void MoveAutoOnUpdate();
    virtual void MoveAutoOnExit(FSMState* to);
    virtual void RotateOnEnter(FSMState* from);
    virtual void RotateOnUpdate();
    virtual void RotateOnExit(FSMState* to);
    virtual void MoveOnEnter(FSMState* from);
    virtual void MoveOnUpdate();
    virtual void MoveOnExit(FSMState* to);
    virtual void ChargingOnEnter(FSMState* from);
    virtual void ChargingOnUpdate();
    virtual void ChargingOnExit(FSMState* to);
    virtual void FreemoveOnEnter(FSMState* from);
    virtual void FreemoveOnUpdate();
    virtual void TriggerRotateAnimation();
    virtual void VortexOnEnter(FSMState* from);
    virtual void VortexOnExit(FSMState* to);

    virtual void ReflectOnWall(Vector3 wallNormal); // turns it away from the wall that it faces
    virtual void OnReflectedOnWall() {}

    Ref<ForwardMovement> m_Movement;
    float m_DirectionOfRotation = 1; // 1: clockwise, seen from above; or −1

private:
    using Controls = RotateMoveRules::EControlsType;
    Controls ControlsType() const { return Rules()->ControlsType; }
    bool IsBurstMovement() const;
    void Turn(float degrees);
    void TakeBackDelay();
    bool IsGreeted() const;
    void ComeForward();
    void ShowFace();
    float TurnToUs(float away) const; // degrees, when it looks so many radians away
    void ShowStart();
    void LeaveDust(bool leaves) const;
    void Burst();
    void BoostTap();
    void ShowMeshAnimated(const std::string& name, bool show);
    // Touching others
    bool HasJustBumpedInto(RotateMovePlayer& other) const;
    void BumpInto(RotateMovePlayer& other, Vector3 point);
    void Shove(RotateMovePlayer& other, Vector3 push, Vector3 point);
    Vector3 PushAt(Vector3 point) const;
    void AddPlayerBumpBlock(RotateMovePlayer& other);
    bool RunsIntoWalls() const { return IsInState(ERotatePlayerState::MOVE) || IsInState(ERotatePlayerState::FREEMOVE); }

    void ShootOff();

    Ref<Transform> m_ArrowIndicator;                       // on the ground below it, with "Ring" and "Player_Arrow_Mesh"
    Ref<RotateMovePlayerIndicator> m_ChargeShootIndicator; // in its place where players gather strength
    Ref<SceneObject> m_Dust;                               // while it runs; none: it leaves no dust

    float m_ComesForward = 0; // metres by which its picture is nearer than it is: what stands before it hides nothing of it
    float m_TurnsToUs = 60;   // degrees by which its ape is seen turned to us, when it looks away; 0: what it holds shows where it hits

    float m_TurnedToUs = 0, m_Forward = 0;              // degrees and metres at present
    double m_RotatesSince = 0, m_ButtonPressedTime = 0; // game time
    float m_ZeroVelocityTime = 0;                       // seconds for which it has hardly moved
    float m_FloatsAt = 0;                               // its height before a whirlpool drew it down
    Vector3 m_LastVelocity{0};
    std::map<Ref<RotateMovePlayer>, double> m_BumpBlock; // game time until which they do not bump again
    std::optional<Vector3> m_WallNormal;                 // of the wall that it touches

    double m_StartChargeTime = 0; // game time
    float m_ZeroAngle = 0;        // degrees: the middle of its aim while it gathers strength
    AudioClipHandle m_AimingLoop;

    CLASS(RotateMovePlayer, ServerPlayer, m_ArrowIndicator, m_ChargeShootIndicator, m_Dust, m_ComesForward, m_TurnsToUs)
};
