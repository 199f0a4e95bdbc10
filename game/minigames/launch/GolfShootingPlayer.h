#pragma once
#include "game/audio/AudioHelper.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "GolfShootingPuppetBehaviour.h"
#include "GolfShootingRules.h"

// An ape that is shot: a press stops the swinging arrow, holding fills its meter, letting go shoots. In the air each press is a little kick
// upwards. Where it lands it aims again.
class GolfShootingPlayer : public ServerPlayer {
public:
    enum class EGolfPlayerState {
        IDLE = static_cast<int>(EState::HIGHEST) + 1, // before play
        SHOOTING_DIRECTION,                           // the arrow swings
        SHOOTING_POWER,                               // … stands, and its meter fills
        WAITING_FOR_SHOOT,                            // has let go: the game says when it flies
        IN_AIR,
        RESPAWN,
        HIGHEST
    };
    using enum EGolfPlayerState;

    struct PlayerIsWaitingForShoot : BRBaseEvent {
        Ref<GolfShootingPlayer> player;
    };

    Ref<GolfShootingRules> Rules() const { return sceneContext->GameRules().As<GolfShootingRules>(); }

    // Where it aims. Things that catch apes turn and carry the aim.
    Ref<Transform> DirectionTrail() const { return m_DirectionTrail; }      // upwards of it
    Vector3 AimIn(float seconds) const;                                     // … then, unless somebody presses
    void SetupAim(Vector3 direction, Vector2 range);                        // degrees to both sides of the direction
    void SetupAim(Transform& parent, Vector2 range, float directionFactor); // … of its up axis; the factor is the shot's
    void ResetAim();                                                        // from its own feet
    void StopAiming();
    virtual const Transform& ArrowPlace() const { return PlayerTrigger->transform(); } // from there it is drawn

    float ShootingForce() const; // as the meter stands: newton seconds
    void ShootPlayer();
    Delegate<ServerPlayer&> OnPlayerShoot;
    void Fall(); // off whatever holds it
    Routine FallUnlessShotCR(Ref<Component> holder, float seconds, Callback<void(ServerPlayer&)> letGo);

    Ref<RigidBody> MovableRoot() const override { return Puppet->Pelvis(); }
    bool CanHang() const override { return ServerPlayer::CanHang() && IsInState(IN_AIR) && !IsTeleporting(); }
    bool CanTeleport() const override { return !Puppet->IsInState(EBasePuppetState::Hanging); }
    void PlayerHitByGhost(int32_t ghostMode, Vector3 force) override;
    void Respawn() override { ChangeState(RESPAWN); }
    void OnPlayerInitialized() override;
    void Reset() override;
    void ChangeToDefaultState() override { ChangeState(SHOOTING_DIRECTION); }
    bool IsAskedToPress() const override;
    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;

    void OnCreate() override;
    void OnDestroy() override;

protected:
    // What games change
    virtual void OnGameplayEndIntroToRound(const GameplayEndIntroToRoundEvent& event);
    virtual void OnShootingPowerExit(FSMState* to);
    virtual void OnShoot() {}
    virtual void OnWaitingForShootEnter(FSMState* from);
    virtual void OnWaitingForShootExit(FSMState* to);
    virtual void OnInAirUpdate(); // has it landed?
    virtual void OnLanded();
    virtual void GotoShootingState();
    virtual void OnRespawned() {}

    Routine OnRespawnEnterCR(FSMState* from) override;
    void OnResultEnter(FSMState* from) override;
    void ShowScreen(UIClientStates screen); // on its phone, in place of the button
    void ShowArrow(bool show);
    void ShowTrail(bool show);
    void ShowCurled(bool curled); // in place of the ape
    void CollideWithPlayers(bool on) { Puppet->SetPlayersCollision(on, true, false); }

    bool m_AutoShootRelease = true; // else it waits for the game
    Ref<GolfShootingPuppetBehaviour> m_GolfPuppet;
    Ref<SceneObject> m_Curled;    // as round as a ball and with a face: so it goes back to its place. None: it is gone for a moment
    float m_ZeroVelocityTime = 0; // seconds for which it has lain still
    Vector3 m_StillAt{0};         // where it began

private:
    Routine IdleOnEnterCR(FSMState* from);
    void DirectionOnEnter(FSMState* from);
    void DirectionOnUpdate();
    void DirectionOnExit(FSMState* to);
    void PowerOnEnter(FSMState* from);
    void InAirOnEnter(FSMState* from);
    void RespawnOnExit(FSMState* to);

    void TakeColors();
    float AngleIn(float seconds) const;
    void CalculateDirection();
    void StartAiming();
    bool CanKick() const;
    void Kick();
    void RestartKicks();
    void FlyBack();

    Ref<Transform> m_DirectionTrail;
    Ref<SceneObject> m_Trail; // behind it in the air, in its colour. None: it leaves none

    Vector2 m_ShootingAngleRange{0};
    float m_ZeroAngle = 0;       // degrees from upright to the middle of the aim
    float m_Angle = 0;           // … and from there to where the arrow points
    bool m_AngleAsLocal = false; // the aim rides on something that turns
    float m_DirectionFactor = 1; // of the shot's force
    float m_UnsynchroValue = 0;  // so that four arrows don't swing in step
    float m_ShootingForce = 0;   // that it let go with
    float m_TimeToPlayRandomIdle = 0;
    AudioClipHandle m_AimingLoop;
    double m_LastImpulseTime = 0; // game time
    float m_NextImpulseForce = 0;

    CLASS(GolfShootingPlayer, ServerPlayer, m_DirectionTrail, m_Curled, m_Trail)
};

class GolfShootingPlayerManager : public ServerPlayerManager {
public:
    bool IsSomePlayerInAir() const;

    CLASS(GolfShootingPlayerManager, ServerPlayerManager)
};
