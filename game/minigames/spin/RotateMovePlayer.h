#pragma once
#include "engine/render/ParticleSystem.h"
#include "game/audio/AudioHelper.h"
#include "game/framework/players/PlayerMovement.h"
#include "game/framework/players/ServerPlayer.h"
#include "RotateMoveRules.h"

class RotateMovePlayerIndicator;

// Spins on the spot, and runs in the direction it faces. What the button does depends on `ControlsType` in the game's rules.
class RotateMovePlayer : public ServerPlayer {
public:
    enum class ERotatePlayerState {
        IDLE = static_cast<int>(EState::HIGHEST) + 1, // stands still, with its button hidden, until the code that chose this state ends it
        MOVE_AUTO,                                    // drifts slowly
        ROTATE,
        MOVE,
        CHARGING,
        FREEMOVE, // flies after a charged shot, until it has slowed down
        IN_VORTEX,
        HIGHEST // games number their own states from HIGHEST + 1, which is 16
    };

    Ref<RotateMoveRules> Rules() const;
    Ref<RigidBody> MovableRoot() const override { return cachedRigidbody(); }
    Vector3 LastVelocity() const { return m_LastVelocity; } // before the current contact changed it

    void ChangeToDefaultState() override;
    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;
    void TeleportTo(Vector3 position, const TeleportParams& params) override;
    void PlayerHitByGhost(int32_t ghostMode, Vector3 force) override;
    void InitiateFreeze() override;
    void CatchByVortext() { ChangeState(ERotatePlayerState::IN_VORTEX); } // the whirlpool moves and releases it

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

    // Games override these to change what a state does. Entering or leaving a state takes no time, so none of them is a routine.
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
    float m_DirectionOfRotation = 1; // seen from above: 1 is clockwise, −1 is counterclockwise

private:
    using Controls = RotateMoveRules::EControlsType;
    Controls ControlsType() const { return Rules()->ControlsType; }
    bool IsBurstMovement() const;
    void Turn(float degrees);
    void CompensateInputDelay();
    bool IsInIntroCloseUp() const;
    void UpdateDrawOffset();
    void ShowFace();
    float TurnToCamera(float away) const; // degrees; `away`: radians between its facing direction and the camera
    void ShowStart();
    void LeaveDust(bool leaves) const;
    void Burst();
    void BoostTap();
    void ShowMeshAnimated(const std::string& name, bool show);
    // Contacts with players and walls
    bool HasJustBumpedInto(RotateMovePlayer& other) const;
    void BumpInto(RotateMovePlayer& other, Vector3 point);
    void Shove(RotateMovePlayer& other, Vector3 push, Vector3 point);
    Vector3 PushAt(Vector3 point) const;
    void AddPlayerBumpBlock(RotateMovePlayer& other);
    bool RunsIntoWalls() const { return IsInState(ERotatePlayerState::MOVE) || IsInState(ERotatePlayerState::FREEMOVE); }

    void ShootOff();

    Ref<Transform> m_ArrowIndicator;                       // on the ground below it; has the children "Ring" and "Player_Arrow_Mesh"
    Ref<RotateMovePlayerIndicator> m_ChargeShootIndicator; // replaces m_ArrowIndicator in games with SPIN_CHARGE_SHOOT
    Ref<SceneObject> m_Dust;                               // particle systems that play while it runs; null: no dust

    // Metres by which the ape is drawn closer to the camera than it is, so that objects in front of it do not hide it.
    float m_OffsetToCamera = 0;
    // Degrees by which the ape is drawn rotated towards the camera when it faces away. 0: it is drawn as it stands, so that players see
    // where the thing in its hands will hit.
    float m_TurnToCamera = 60;

    float m_CurrentTurn = 0, m_CurrentOffset = 0;       // current rotation (degrees) and offset (metres) towards the camera
    double m_RotatesSince = 0, m_ButtonPressedTime = 0; // game time
    float m_ZeroVelocityTime = 0;                       // seconds for which it has hardly moved
    float m_FloatsAt = 0;                               // its height before a whirlpool pulled it down
    Vector3 m_LastVelocity{0};
    std::map<Ref<RotateMovePlayer>, double> m_BumpBlock; // game time until which the two cannot shove each other again
    std::optional<Vector3> m_WallNormal;                 // of the wall that it touches

    double m_StartChargeTime = 0; // game time
    float m_ZeroAngle = 0;        // degrees: the aim sways around this direction while charging
    AudioClipHandle m_AimingLoop;

    CLASS(RotateMovePlayer, ServerPlayer, m_ArrowIndicator, m_ChargeShootIndicator, m_Dust, m_OffsetToCamera, m_TurnToCamera)
};
