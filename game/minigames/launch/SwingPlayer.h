#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "SwingPuppetBehaviour.h"
#include "SwingSling.h"

class SwingRope;
class SwingRules;
class SwingSlingArrow;

// Swings from sling to sling. While its button is held it catches the nearest one and is whirled round; let go, it flies. A tap in the air
// lifts it a little.
class SwingPlayer : public ServerPlayer {
public:
    enum class EPlayerState {
        IDLE = static_cast<int>(EState::HIGHEST) + 1 /* hangs there until its first press */,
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
    Ref<SwingRope> Rope() const;                              // on that sling; none: in flight
    Ref<SwingSling> GetNearestSling(float maxDistance) const; // none: all are farther away
    virtual bool CanAttach() const;
    float Reach() const;                                      // metres: its arm shoots out from the press on
    virtual Vector3 ReleaseImpulse() const;                   // newton seconds that letting go would give now
    virtual std::vector<Vector3> Goals() const { return {}; } // places to which a throw had better lead
    virtual void ReleaseFromSling();
    void ReleaseFromAll(); // without a throw
    virtual void StartGameplay();

    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;
    void OnFreezeDisabled() override; // nobody has heard its thumb go up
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

    std::vector<Ref<SwingSling>> m_Slings; // all of the level
    Ref<SwingSling> m_CurrentSling;
    Ref<SwingSlingArrow> m_SlingArrow; // none: the rules name no template
    bool m_FirstAttachAfterRespawn = true;
    double m_ButtonPressTime = 0, m_LastAirJumpTime = 0; // game time
    float m_NextAirJumpForce = 0;                        // newton seconds; each in one flight is weaker
    bool m_CanDash = false;                              // once for each sling

    CLASS(SwingPlayer, ServerPlayer)
};
