#pragma once
#include "game/audio/AudioHelper.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "GolfShootingPuppetBehaviour.h"
#include "GolfShootingRules.h"

// An ape that is shot. Pressing the button stops the swinging arrow, holding it fills the power meter, and releasing it shoots. In the air,
// each press gives a little kick upwards. Where the ape lands, it aims again.
class GolfShootingPlayer : public ServerPlayer {
public:
    enum class EGolfPlayerState {
        IDLE = static_cast<int>(EState::HIGHEST) + 1, // before play
        SHOOTING_DIRECTION,                           // the arrow swings
        SHOOTING_POWER,                               // the arrow stands still, and the power meter fills
        WAITING_FOR_SHOOT,                            // button released; the game decides when the ape flies
        IN_AIR,
        RESPAWN,
        HIGHEST
    };
    using enum EGolfPlayerState;

    struct PlayerIsWaitingForShoot : BRBaseEvent {
        Ref<GolfShootingPlayer> player;
    };

    Ref<GolfShootingRules> Rules() const { return sceneContext->GameRules().As<GolfShootingRules>(); }

    // Aiming. Objects that catch apes can rotate and carry the aim.
    Ref<Transform> DirectionTrail() const { return m_DirectionTrail; } // its up axis is the direction of the shot
    Vector3 AimIn(float seconds) const;                                // direction of the shot in `seconds`, if the arrow still swings then
    void SetupAim(Vector3 direction, Vector2 range);                   // range: degrees to both sides of the direction
    // Attaches the aim to `parent`, whose up axis is the direction. `directionFactor` scales the force of the shot.
    void SetupAim(Transform& parent, Vector2 range, float directionFactor);
    void ResetAim(); // aims from its own feet again
    void StopAiming();
    virtual const Transform& ArrowPlace() const { return PlayerTrigger->transform(); } // where the arrow is drawn

    float ShootingForce() const; // newton seconds, at the present level of the meter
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
    virtual void OnInAirUpdate(); // checks whether it has landed
    virtual void OnLanded();
    virtual void GotoShootingState();
    virtual void OnRespawned() {}

    Routine OnRespawnEnterCR(FSMState* from) override;
    void OnResultEnter(FSMState* from) override;
    void ShowScreen(UIClientStates screen); // on the player's phone, in place of the button
    void ShowArrow(bool show);
    void ShowTrail(bool show);
    void ShowCurled(bool curled); // shows m_Curled in place of the ape
    void CollideWithPlayers(bool on) { Puppet->SetPlayersCollision(on, true, false); }

    bool m_AutoShootRelease = true; // releasing the button shoots; false: the ape waits for the game to shoot it
    Ref<GolfShootingPuppetBehaviour> m_GolfPuppet;
    Ref<SceneObject> m_Curled;    // a ball with a face, shown while the ape returns to its start; null: it is invisible for that moment
    float m_ZeroVelocityTime = 0; // seconds for which it has lain still
    Vector3 m_StillAt{0};         // where it came to rest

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
    Ref<SceneObject> m_Trail; // behind it in the air, in its colour; null: no trail

    Vector2 m_ShootingAngleRange{0};
    float m_ZeroAngle = 0;       // degrees from upright to the middle of the aiming range
    float m_Angle = 0;           // degrees from the middle of the aiming range to the arrow
    bool m_AngleAsLocal = false; // the aim is attached to an object that may rotate
    float m_DirectionFactor = 1; // scales the shot's force
    float m_UnsynchroValue = 0;  // random offset in time, so that the players' arrows don't swing in step
    float m_ShootingForce = 0;   // newton seconds, when the button was released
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
