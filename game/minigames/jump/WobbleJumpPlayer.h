#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "WobblePuppetBehaviour.h"

class WobbleJumpRules;

// An ape that sways on the spot. A press launches it in the direction in which it leans, and it sticks to the surface that its feet or head
// reach. A press in the air makes it stomp.
class WobbleJumpPlayer : public ServerPlayer {
public:
    enum class EPlayerState { START_INIT = static_cast<int>(EState::HIGHEST) + 1, ON_GROUND, IN_AIR, HIGHEST };

    Ref<WobbleJumpRules> Rules() const;
    Ref<WobblePuppetBehaviour> Wobbler() const { return Puppet.As<WobblePuppetBehaviour>(); }
    Ref<RigidBody> MovableRoot() const override;
    bool IsUsingRagdoll() const override { return false; }

    void Jump(Vector3 force, bool withVFX);            // newton seconds; also called by objects that throw the ape
    Vector3 GetShootDirection(float later = 0) const;  // leap direction of a press now or in `later` seconds; zero: cannot leap now
    Vector3 InLeap(Vector3 from, float seconds) const; // position `seconds` after leaping from `from` now; stops at the starting height
    bool IsInAirStomp() const { return m_InAirStomp; }
    bool IsAirStomping() const; // in a stomp that is fast enough to break things
    void StopIntro();           // lets the ape sway

    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override { m_CanJump = true; }
    void ShowIntro(int introId) override;
    void ChangeToDefaultState() override { ChangeState(EPlayerState::ON_GROUND); }
    void OnPlayerSpawned() override;
    void Reset() override;
    void TeleportTo(Vector3 position, const TeleportParams& params) override;
    void InitiateFreeze() override;
    void OnFreezeDisabled() override;
    void PlayRespawnEffect() override;
    void ResetAllAnimationTriggers() override;

    void OnCreate() override;
    void OnPlayerInitialized() override;
    void OnPhysicsStep() override;

protected:
    virtual void PrepareForJump();
    virtual void SetGroundAnimations(); // chooses the pose: on its feet, on its head or clinging to a wall
    virtual void OnGroundOnEnter(FSMState* from);
    virtual void OnGroundOnUpdate();
    virtual Routine InAirOnEnterCR(FSMState* from);
    virtual void InAirOnUpdate();
    virtual void InAirOnExit(FSMState* to);
    virtual void AirStompActivated();
    virtual void OnInAirCollision(const Contact& contact, Ref<BasePuppetBehaviour> otherPuppet);
    Routine OnRespawnEnterCR(FSMState* from) override;
    void OnResultEnter(FSMState* from) override;
    void OnResultUpdate() override;

    bool m_CanJump = true; // the button was released or the ape has landed since the last jump

private:
    Routine OnStartInitEnter(FSMState* from);
    Routine MeetOthersLaterCR();
    void OnGroundHit(Vector3 velocity, Vector3 place, Ref<SceneObject> hit, EventInformation& information);
    Routine FixInfinitePositionCR();

    float m_freezeWhenOnHeadYOffset = 0; // metres: height of the ice on an ape that stands on its head

    bool m_ListenForPress = false; // the flight began with a leap, so a press may stomp
    bool m_InAirStomp = false;
    double m_StompedAt = -1;  // game time of the last physics step in which IsAirStomping() was true
    bool m_HasToLand = false; // the game ended in the middle of its leap
    RoutineHandle m_PlayerReEnableCollisionCoro, m_FixInfinitePosition;
    Vector3 m_LastCapsuleValidPos{0};

    CLASS(WobbleJumpPlayer, ServerPlayer, m_freezeWhenOnHeadYOffset)
};
