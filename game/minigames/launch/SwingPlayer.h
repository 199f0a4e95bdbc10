#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "SwingPuppetBehaviour.h"
#include "SwingSling.h"

class SwingRope;
class SwingRules;
class SwingSlingArrow;

// An ape that swings from sling to sling. Holding the button catches the nearest sling, which whirls the ape round. Releasing the button
// lets it fly. A tap in the air lifts it a little.
class SwingPlayer : public ServerPlayer {
public:
    enum class EPlayerState {
        IDLE = static_cast<int>(EState::HIGHEST) + 1 /* hangs on its sling until the first press */,
        IN_AIR,
        ATTACHED,
        HIGHEST
    };
    enum class EScoreType { BANANA, SCORE_BOX };
    static constexpr float weight = 10; // kilograms

    Ref<SwingRules> Rules() const;
    Ref<RigidBody> SpineBody() const;

    bool IsAttached() const { return m_CurrentSling != nullptr; }
    Ref<SwingSling> CurrentSling() const { return m_CurrentSling; }
    Ref<SwingRope> Rope() const;                              // on the current sling; null in flight
    Ref<SwingSling> GetNearestSling(float maxDistance) const; // null: all are farther away
    virtual bool CanAttach() const;
    float Reach() const;                                      // metres that its arm reaches now; grows quickly from the press on
    virtual Vector3 ReleaseImpulse() const;                   // newton seconds that letting go would give now
    virtual std::vector<Vector3> Goals() const { return {}; } // positions worth flying to, for the aiming arrow
    virtual void ReleaseFromSling();
    void ReleaseFromAll(); // just drops, without a throw
    virtual void StartGameplay();

    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;
    void OnFreezeDisabled() override; // lets go: a button release was not noticed while it was frozen
    bool CanTeleport() const override { return !IsAttached(); }
    void ChangeToDefaultState() override { ChangeState(EPlayerState::IDLE); }
    void Reset() override;

    void OnCreate() override;
    void OnPlayerInitialized() override;
    void OnFrame() override;
    void OnPhysicsStep() override;

protected:
    virtual Routine IdleOnEnterCR(FSMState* from);
    virtual Routine InAirOnEnterCR(FSMState* from);
    virtual void AttachedOnExit(FSMState* to);
    virtual void ProcessCollisionEnter(const Contact& contact, Ref<SceneObject> sender);
    Routine OnRespawnEnterCR(FSMState* from) override;
    void OnResultEnter(FSMState* from) override;

private:
    void IdleOnExit(FSMState* to);
    void AddSlingArrow();
    void InAirOnExit(FSMState* to);
    void InAirFixedUpdate();
    Routine AttachedOnEnterCR(FSMState* from);
    void TryAttachToSling();
    void Throw(Vector3 impulse, bool stopFirst);
    void AirJump();
    void AirDash();

    std::vector<Ref<SwingSling>> m_Slings; // all slings of the level
    Ref<SwingSling> m_CurrentSling;
    Ref<SwingSlingArrow> m_SlingArrow; // null if the rules set no SlingArrowPrefab
    bool m_FirstAttachAfterRespawn = true;
    double m_ButtonPressTime = 0, m_LastAirJumpTime = 0; // game time
    float m_NextAirJumpForce = 0;                        // newton seconds; gets weaker with each jump in one flight
    bool m_CanDash = false;                              // true until the first dash after each sling

    CLASS(SwingPlayer, ServerPlayer)
};
