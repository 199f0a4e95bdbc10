#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "WobblePuppetBehaviour.h"

class WobbleJumpRules;

// Sways on the spot. A press shoots it off the way it leans, and it sticks where its feet or its head arrive; a press in the air stomps.
class WobbleJumpPlayer : public ServerPlayer {
public:
    enum class EPlayerState { START_INIT = static_cast<int>(EState::HIGHEST) + 1, ON_GROUND, IN_AIR, HIGHEST };

    Ref<WobbleJumpRules> Rules() const;
    Ref<WobblePuppetBehaviour> Wobbler() const { return Puppet.As<WobblePuppetBehaviour>(); }
    Ref<RigidBody> MovableRoot() const override;
    bool IsUsingRagdoll() const override { return false; }

    void Jump(Vector3 force, bool withVFX);            // newton seconds; for whatever throws it too
    Vector3 GetShootDirection(float later = 0) const;  // where a press would take it, now or in so many seconds; zero: nowhere now
    Vector3 InLeap(Vector3 from, float seconds) const; // where one right now would have taken what is there; where it lands it stays
    bool IsInAirStomp() const { return m_InAirStomp; }
    bool IsAirStomping() const; // … and fast enough to break things
    void StopIntro();           // it may sway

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
    virtual void SetGroundAnimations(); // its pose, by the side on which it stands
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

    bool m_CanJump = true; // the button was let go, or it has landed

private:
    Routine OnStartInitEnter(FSMState* from);
    Routine MeetOthersLaterCR();
    void OnGroundHit(Vector3 velocity, Vector3 place, Ref<SceneObject> hit, EventInformation& information);
    Routine FixInfinitePositionCR();

    float m_freezeWhenOnHeadYOffset = 0; // metres: where the ice is on one who stands on its head

    bool m_ListenForPress = false; // the flight began with a leap: a press may stomp
    bool m_InAirStomp = false;
    double m_StompedAt = -1;  // game time, of the last physics step in which it was fast enough
    bool m_HasToLand = false; // the game ended in the middle of its leap
    RoutineHandle m_PlayerReEnableCollisionCoro, m_FixInfinitePosition;
    Vector3 m_LastCapsuleValidPos{0};

    CLASS(WobbleJumpPlayer, ServerPlayer, m_freezeWhenOnHeadYOffset)
};
