#include "GolfShootingPlayer.h"
#include "engine/animation/Tween.h"
#include "engine/render/HeadLookAt.h"
#include "engine/render/Renderer.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/triggers/PlayerConditions.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(GolfShootingRules)
REGISTER(GolfShootingPlayer)
REGISTER(GolfShootingPlayerManager)

void GolfShootingPlayer::OnCreate()
{
    ServerPlayer::OnCreate();
    using P = GolfShootingPlayer;
    CreateCoroutineState(IDLE, {}, {this, &P::IdleOnEnterCR}, [this](FSMState*) { CollideWithPlayers(false); });
    CreateState(SHOOTING_DIRECTION, {this, &P::DirectionOnUpdate}, {this, &P::DirectionOnEnter}, {this, &P::DirectionOnExit});
    CreateState(SHOOTING_POWER, {}, {this, &P::PowerOnEnter}, {this, &P::OnShootingPowerExit});
    CreateState(WAITING_FOR_SHOOT, {}, {this, &P::OnWaitingForShootEnter}, {this, &P::OnWaitingForShootExit});
    CreateState(IN_AIR, {this, &P::OnInAirUpdate}, {this, &P::InAirOnEnter});
    CreateCoroutineState(RESPAWN, {}, {this, &P::OnRespawnEnterCR}, {this, &P::RespawnOnExit});
    BREvents::AddListener(this, &P::OnGameplayEndIntroToRound);
    m_UnsynchroValue = Random::game.Value();
    m_ShootingAngleRange = Rules()->ShootingAngleRange;
}

void GolfShootingPlayer::OnDestroy()
{
    m_AimingLoop = AudioClipHandle::ReleaseHandle(m_AimingLoop);
    ServerPlayer::OnDestroy();
}

void GolfShootingPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    m_GolfPuppet = Puppet.As<GolfShootingPuppetBehaviour>();
    if (!m_GolfPuppet)
        throw Error(object->name + " has no GolfShootingPuppetBehaviour: set coreMechanic to GolfShooting in Rules/EnabledGames");
    m_GolfPuppet->Face = AvatarView->object->InChildren<HeadLookAt>();
    if (m_GolfPuppet->Face) { // in flight, the visible body is posed differently from the animation
        m_GolfPuppet->Face->neck = Puppet->GetBoneTransform(BasePuppetBehaviour::Bone::SPINE01)->transform();
        m_GolfPuppet->Face->downwards = 35;
    }
    m_GolfPuppet->GroundPinning = true;
    m_GolfPuppet->GroundRayMode = Rules()->GroundRayCheckMode;
    TakeColors();
    RestartKicks();
    ChangeState(IDLE);
}

void GolfShootingPlayer::TakeColors()
{
    ApplyPlayerColors<PlayerColoredRenderer>(playerData, *object, true);
    if (m_Curled) {
        ApplyPlayerColors<PlayerMaterialRenderer>(playerData, *m_Curled, true);
        if (const Ref<Transform> hair = FindRecursive(AvatarView->transform(), "Tuft"))
            m_Curled->transform().Find("Tuft")->object->Get<MeshRenderer>()->mesh = hair->object->Get<MeshRenderer>()->mesh;
    }
    if (!m_Trail)
        return;
    m_Trail->transform().SetParent(&Puppet->Pelvis()->transform(), false);
    for (const Ref<TrailRenderer>& ribbon : m_Trail->AllInChildren<TrailRenderer>(true)) {
        ribbon->startColor = avatarInfo->AvatarColor();
        ribbon->endColor = avatarInfo->AvatarColor().WithAlpha(0);
    }
}

void GolfShootingPlayer::ShowTrail(bool show)
{
    if (m_Trail)
        m_Trail->SetActive(show);
}

void GolfShootingPlayer::OnGameplayEndIntroToRound(const GameplayEndIntroToRoundEvent&)
{
    if (object->IsActive())
        ChangeState(IDLE);
}

Routine GolfShootingPlayer::IdleOnEnterCR(FSMState*)
{
    co_await PhysicsStep(); // the puppet searches for the ground in the physics step
    m_GolfPuppet->GetPinned();
}

void GolfShootingPlayer::ShowScreen(UIClientStates screen)
{
    ShowActionButton(false);
    if (ClientState)
        ClientState->UIState = screen;
}

// Aiming

void GolfShootingPlayer::ShowArrow(bool show)
{
    if (const auto interface = sceneContext->ServerUI())
        interface->ShowAimArrow(PlayerID, show);
}

void GolfShootingPlayer::DirectionOnEnter(FSMState*)
{
    if (!AnimatorGoingToState(0, "Idle"))
        SetAnimationTrigger("Idle");
    ShowActionButton(true);
    m_TimeToPlayRandomIdle = Random::game.Range(3.f, 5.f); // not cosmetic: the pose in which an ape takes off changes its flight
    if (!PlayerInputEnabled)
        return;
    CalculateDirection();
    ShowArrow(true);
}

void GolfShootingPlayer::DirectionOnUpdate()
{
    CalculateDirection();
    m_TimeToPlayRandomIdle -= Time::delta;
    if (m_TimeToPlayRandomIdle > 0)
        return;
    constexpr float fidget = 2.5f; // seconds that the animation takes
    SetAnimationTrigger(Random::game.Value() < .5f ? "Silly_Idle" : "Silly_idle_scratching");
    m_TimeToPlayRandomIdle = fidget + Random::game.Range(3.f, 5.f);
}

void GolfShootingPlayer::DirectionOnExit(FSMState* to)
{
    if (!to || !(*to == SHOOTING_POWER))
        ShowArrow(false);
}

// From 0 to 1 and back, again and again.
static float ToAndFro(double time)
{
    const double now = std::fmod(time, 2);
    return static_cast<float>(now < 1 ? now : 2 - now);
}

static float DegreesFromUpright(Vector3 direction) { return -Angle(direction, Up) * (direction.x < 0 ? -1 : 1); }

float GolfShootingPlayer::AngleIn(float seconds) const
{
    const Vector2 range = m_ShootingAngleRange;
    const double sweep = Time::scale * (Rules()->AimSpeed / 360) * (std::abs(range.x) + std::abs(range.y)); // seconds
    return sweep > 0 ? LerpValue(range, ToAndFro((Time::game + seconds + m_UnsynchroValue) / sweep)) : Clamp(range, m_Angle);
}

Vector3 GolfShootingPlayer::AimIn(float seconds) const { return AngleAxis(AngleIn(seconds) - m_Angle, Forward) * m_DirectionTrail->Up(); }

void GolfShootingPlayer::CalculateDirection()
{
    if (Time::scale == 0)
        return;
    m_Angle = AngleIn(0);
    if (m_AngleAsLocal)
        return m_DirectionTrail->SetLocalRotation(Euler(0, 0, m_Angle + m_ZeroAngle));
    m_ZeroAngle = DegreesFromUpright(Puppet->Root()->Up());
    m_DirectionTrail->SetRotation(Euler(0, 0, m_Angle + m_ZeroAngle));
}

void GolfShootingPlayer::SetupAim(Vector3 direction, Vector2 range)
{
    m_AngleAsLocal = false;
    m_ZeroAngle = DegreesFromUpright(direction);
    m_ShootingAngleRange = range;
}

void GolfShootingPlayer::SetupAim(Transform& parent, Vector2 range, float directionFactor)
{
    m_DirectionTrail->SetParent(&parent, false);
    m_DirectionTrail->object->outlivesParent = true; // the level may remove the parent
    m_DirectionTrail->SetLocalRotation(Quaternion(1, 0, 0, 0));
    m_ZeroAngle = 0;
    m_ShootingAngleRange = range;
    m_AngleAsLocal = true;
    m_DirectionFactor = directionFactor;
}

void GolfShootingPlayer::ResetAim()
{
    m_DirectionTrail->SetParent(Puppet->Root(), false);
    m_DirectionTrail->object->outlivesParent = false;
    m_DirectionTrail->SetLocalRotation(Quaternion(1, 0, 0, 0));
    SetupAim(Puppet->Root()->Up(), Rules()->ShootingAngleRange);
    m_DirectionFactor = 1;
}

void GolfShootingPlayer::StartAiming()
{
    AudioClipHandle::ReleaseHandle(m_AimingLoop);
    m_AimingLoop = AudioHelper::PlayAudio(AudioList::Sounds::GEN_SHOOT_AIMING);
    SetAnimationTrigger("Jump");
    ChangeState(SHOOTING_POWER);
}

void GolfShootingPlayer::PowerOnEnter(FSMState*)
{
    if (const auto interface = sceneContext->ServerUI())
        interface->StartFillAnimationForAimArrow(PlayerID, Rules()->MaxPowerPressDuration);
    SetAnimationTrigger("LookAtArrow");
    SetAnimationParameter("LookAtArrowOffset", m_Angle / -90);
}

void GolfShootingPlayer::OnShootingPowerExit(FSMState*)
{
    m_AimingLoop = AudioClipHandle::ReleaseHandle(m_AimingLoop);
    ShowArrow(false);
}

void GolfShootingPlayer::StopAiming()
{
    ShowArrow(false);
    ResetAim();
}

// The shot

float GolfShootingPlayer::ShootingForce() const
{
    const auto interface = sceneContext->ServerUI();
    const float fill = interface ? Clamp01(interface->GetFillRatioForPlayer(PlayerID)) : 0;
    constexpr float full = .999f;
    return (Rules()->ShootingForce.Lerp(fill) + (fill > full ? Rules()->FullMeterForceBonus : 0)) * m_DirectionFactor;
}

void GolfShootingPlayer::ShootPlayer()
{
    if (!IsInState(WAITING_FOR_SHOOT)) // a waiting player's force was stored on release, and its meter is gone
        m_ShootingForce = ShootingForce();
    const Vector3 force = m_DirectionTrail->Up() * m_ShootingForce;
    ChangeState(IN_AIR);
    m_GolfPuppet->ShootCharacter(force, true);
    CollideWithPlayers(false); // `ShootCharacter` has enabled these collisions
    ResetAim();
    ShowTrail(true);
    OnPlayerShoot(*this);
    OnShoot();
    PlayEffect(EPlayerEffect::JUMP);
    AudioHelper::PlayAudio(HelperPlayConfig{.sound = Rules()->LaunchSoundEffect});
    const Vector3 behindIt = MovableRoot()->Position() + Forward * .7f;
    if (Rules()->LaunchParticleEffect != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystemColored(Rules()->LaunchParticleEffect, behindIt, Up, avatarInfo->AvatarColor());
}

void GolfShootingPlayer::OnWaitingForShootEnter(FSMState*)
{
    ShowActionButton(false);
    ShowArrow(false);
    BREvents::Raise(PlayerIsWaitingForShoot{.player = this});
    Puppet->Root()->object->SetActive(false);
}

void GolfShootingPlayer::OnWaitingForShootExit(FSMState*) { Puppet->Root()->object->SetActive(true); }

// In the air

// Whether to show the prompt to hold the button. In flight, only taps have an effect. The prompt stays for a moment after the shot, so that
// players who only tapped learn why they fly so badly.
bool GolfShootingPlayer::IsAskedToPress() const
{
    constexpr float read = 1.5f; // seconds; if it stayed longer, it would cover a dive
    const bool hasLetGo = IsInState(WAITING_FOR_SHOOT) || IsInState(IN_AIR);
    return hasLetGo ? PlayerInputEnabled && stateTime() < read : ServerPlayer::IsAskedToPress();
}

void GolfShootingPlayer::InAirOnEnter(FSMState*)
{
    ShowActionButton(true);
    SetAnimationTrigger("Flying");
    CollideWithPlayers(false);
    StartDelayedAction(*this, [this] { CollideWithPlayers(true); }, Rules()->EnablePlayerCollisionTimer);
}

bool GolfShootingPlayer::CanKick() const
{
    return Puppet->IsInState(EBasePuppetState::Unpinned) && Time::game >= m_LastImpulseTime + Rules()->ImpulseDelay;
}

void GolfShootingPlayer::OnPlayerButtonDownEvent(uint8_t)
{
    if (IsInState(SHOOTING_DIRECTION) || IsInState(SHOOTING_POWER))
        return StartAiming();
    if (!IsInState(IN_AIR) || stateTime() <= Rules()->FirstImpulseDelay)
        return;
    if (CanKick())
        Kick();
    else
        PlayNoActionEffect();
}

void GolfShootingPlayer::Kick()
{
    D::CoreWarningFormat("Shooting with force: {0}", m_NextImpulseForce);
    BREvents::Raise(PlayerActionEvent{.PlayerGuid = Guid(), .ActionType = PlayerActionCondition::ActionType::AIR_JUMP});
    PlayEffect(EPlayerEffect::AIR_JUMP);
    if (MovableRoot()->Velocity().y < 0)
        Puppet->MultiplyRigidbodyVelocities({1, 0, 1});
    m_GolfPuppet->ShootCharacter(Up * m_NextImpulseForce, false);
    m_LastImpulseTime = Time::game;
    m_NextImpulseForce *= Rules()->ConsecutiveImpulseReduction;
}

void GolfShootingPlayer::RestartKicks()
{
    m_LastImpulseTime = 0;
    m_NextImpulseForce = Rules()->ImpulseForce;
}

void GolfShootingPlayer::OnPlayerButtonUpEvent(float, uint8_t)
{
    if (!IsInState(SHOOTING_DIRECTION) && !IsInState(SHOOTING_POWER))
        return;
    if (m_AutoShootRelease || m_AngleAsLocal) // an ape that hangs on something doesn't wait for the others
        return ShootPlayer();
    m_ShootingForce = ShootingForce();
    ChangeState(WAITING_FOR_SHOOT);
}

void GolfShootingPlayer::PlayerHitByGhost(int32_t ghostMode, Vector3 force)
{
    if (IsInState(IN_AIR))
        ServerPlayer::PlayerHitByGhost(ghostMode, force);
}

// Coming down

void GolfShootingPlayer::Fall()
{
    constexpr float drop = 15; // newton seconds
    StopAiming();
    ChangeState(IN_AIR);
    m_GolfPuppet->ShootCharacter(-Up * drop, true);
}

// Drops the player when the object that holds it is gone, or after some seconds, so that a phone left on the table doesn't block this
// position for others. Doesn't drop it when the time is up, because nobody waits for another fall.
Routine GolfShootingPlayer::FallUnlessShotCR(Ref<Component> holder, float seconds, Callback<void(ServerPlayer&)> letGo)
{
    const auto isHeld = [&] { return holder && holder->IsActiveAndEnabled(); };
    while (isHeld() && (IsInState(SHOOTING_POWER) || (IsInState(SHOOTING_DIRECTION) && stateTime() < seconds)))
        co_await NextFrame();
    if (!PlayerInputEnabled || (!IsInState(SHOOTING_DIRECTION) && !IsInState(SHOOTING_POWER)))
        co_return; // the time is up, or the player has been shot
    letGo(*this);
    Fall();
}

void GolfShootingPlayer::OnInAirUpdate()
{
    constexpr float longEnough = 2.5f; // seconds at rest after which it counts as landed: it may hang somewhere or lie on another ape
    constexpr float near = 1; // metres: an ape that has moved farther is not at rest, because a beam may carry it without giving it a speed
    const Vector3 velocity = Puppet->Pelvis()->Velocity(), place = Puppet->Pelvis()->Position();
    const bool isStill = glm::dot(velocity, velocity) < Rules()->ZeroVelocityThreshold && glm::distance(place, m_StillAt) < near;
    m_ZeroVelocityTime = isStill ? m_ZeroVelocityTime + Time::delta : 0;
    if (!isStill)
        m_StillAt = place;
    if (!Puppet->IsLandingFinished() && m_ZeroVelocityTime <= longEnough)
        return;
    m_ZeroVelocityTime = 0;
    OnLanded();
}

void GolfShootingPlayer::OnLanded()
{
    RestartKicks();
    ShowTrail(false);
    PlayEffect(EPlayerEffect::LAND);
    CollideWithPlayers(false);
    GotoShootingState();
}

void GolfShootingPlayer::GotoShootingState()
{
    ChangeState(SHOOTING_DIRECTION);
    if (PlayerInputEnabled && IsButtonPressed())
        StartAiming();
}

void GolfShootingPlayer::ShowCurled(bool curled)
{
    AvatarView->EnableAllRenderers(!curled);
    if (m_Curled)
        m_Curled->SetActive(curled);
}

void GolfShootingPlayer::FlyBack()
{
    constexpr float takes = .2f, above = .6f; // seconds until the ape reappears; metres above its spawn point
    ShowCurled(true);
    if (!m_Curled)
        return;
    m_Curled->transform().SetPosition(MovableRoot()->Position());
    MoveTo(m_Curled->transform(), transform().Position() + Up * above, takes).SetClock(Clock::Game);
}

Routine GolfShootingPlayer::OnRespawnEnterCR(FSMState*)
{
    RestartKicks();
    ShowTrail(false);
    FlyBack();
    CollideWithPlayers(false);
    ShowBonusModeParticle(false);
    if (Puppet->IsPinned())
        Puppet->ResetPinObject();
    co_await Seconds(.05f);
    sceneContext->PlayerManager()->ResetPlayer(Guid());
    m_GolfPuppet->GroundRayMode = EGroundRayMode::WorldDown; // stands on its spawn point, not on an object beside it
    co_await Seconds(.1f);
    PlayRespawnEffect();
    co_await Seconds(.05f);
    ShowCurled(false);
    ShowBonusModeParticle(true);
    Puppet->GetPinned();
    OnRespawned();
    co_await Seconds(.15f);
    GotoShootingState();
}

void GolfShootingPlayer::RespawnOnExit(FSMState*)
{
    ShowCurled(false);
    m_GolfPuppet->GroundRayMode = Rules()->GroundRayCheckMode;
}

// Resets the body immediately, because the start of a round cancels anything that would do it later.
void GolfShootingPlayer::Reset()
{
    ServerPlayer::Reset();
    if (m_GolfPuppet) {
        m_GolfPuppet->Respawn();
        ResetAim();
    }
    RemoveAllItems();
    SetCanScore(true);
}

void GolfShootingPlayer::OnResultEnter(FSMState* from)
{
    ServerPlayer::OnResultEnter(from);
    StopAiming();
}

// All players

bool GolfShootingPlayerManager::IsSomePlayerInAir() const
{
    return std::ranges::any_of(Players(), [](const Ref<ServerPlayer>& player) { return player->IsInState(GolfShootingPlayer::IN_AIR); });
}
