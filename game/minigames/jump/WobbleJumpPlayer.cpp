#include "WobbleJumpPlayer.h"
#include "game/audio/AudioHelper.h"
#include "game/camera/CameraControllers.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/fx/ParticleHelper.h"
#include "WobbleJumpRules.h"
#include "WobbleLevelObjects.h"

REGISTER(WobbleJumpRules)
REGISTER(WobbleJumpPlayer)

Ref<WobbleJumpRules> WobbleJumpPlayer::Rules() const { return sceneContext->GameRules().As<WobbleJumpRules>(); }
Ref<RigidBody> WobbleJumpPlayer::MovableRoot() const { return Puppet->PuppetSetup()->PlayerCapsule; }

void WobbleJumpPlayer::OnCreate()
{
    ServerPlayer::OnCreate();
    using P = WobbleJumpPlayer;
    CreateCoroutineState(EPlayerState::START_INIT, {}, {this, &P::OnStartInitEnter});
    CreateState(EPlayerState::ON_GROUND, {this, &P::OnGroundOnUpdate}, {this, &P::OnGroundOnEnter});
    CreateCoroutineState(EPlayerState::IN_AIR, {this, &P::InAirOnUpdate}, {this, &P::InAirOnEnterCR}, {this, &P::InAirOnExit});
}

void WobbleJumpPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    Puppet->OnCapsuleCollisionEvent.Add(this, &WobbleJumpPlayer::OnInAirCollision);
    Wobbler()->GroundHitEvent.Add(this, &WobbleJumpPlayer::OnGroundHit);
    ChangeState(EPlayerState::START_INIT);
}

Routine WobbleJumpPlayer::OnStartInitEnter(FSMState*)
{
    Puppet->SetPlayersCollision(false, false, true);
    // Only capsules collide: limbs that follow a capsule never give way, and would throw other apes off.
    Puppet->SetRagdollLayer(Layer("NoCollision"));
    Puppet->SetLegsWeight(Rules()->UpperLegWeight, Rules()->LowerLegWeight);
    Puppet->ChangeState(WobblePuppetBehaviour::EWobblePuppetState::InTheAir);
    co_await NextFrame();
}

// Turns a placed ape towards the camera, leaning a little.
void WobbleJumpPlayer::OnPlayerSpawned()
{
    const WobbleJumpRules& rules = *Rules();
    float angle = Random::game.Range(rules.StartWobbleAngleSpread.x, rules.StartWobbleAngleSpread.y);
    if (rules.StartWobbleAngleRandomDirection && Random::game.Value() < .5f)
        angle = -angle;
    MovableRoot()->transform().SetRotation(AngleAxis(angle, Forward) * LookRotation(-Forward));
}

void WobbleJumpPlayer::ShowIntro(int introId)
{
    ServerPlayer::ShowIntro(introId);
    Wobbler()->ToggleWobbling(false);
}

void WobbleJumpPlayer::StopIntro()
{
    if (IsInState(EState::AI_TUTORIAL) || IsInState(EState::DISCONNECTED_IN_TUTORIAL)) // nobody controls this ape
        return;
    SetGroundAnimations();
    Wobbler()->ToggleWobbling(true);
}

// On the ground

void WobbleJumpPlayer::OnGroundOnEnter(FSMState*)
{
    Puppet->SetPlayersCollision(false, false, true);
    m_CanJump = true;
    SetGroundAnimations();
    if (sceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY))
        m_ListenForPress = m_InAirStomp = false;
    Wobbler()->ToggleWobbling(true);
}

// The ape may lose the ground without a leap, because a portal has moved it or the ground has broken.
void WobbleJumpPlayer::OnGroundOnUpdate()
{
    if (Wobbler()->IsOnTheGround())
        return;
    ChangeState(EPlayerState::IN_AIR);
    ResetAllAnimationTriggers();
    SetAnimationTrigger("Launch");
}

void WobbleJumpPlayer::SetGroundAnimations()
{
    ResetAllAnimationTriggers();
    D::GameLogFormat("DEBUG : [{0}] SetGroundAnimations on {1}", playerData->PlayerName(), EnumName(Wobbler()->PinnedType()));
    const float aside = Wobbler()->SurfaceNormal().x;
    constexpr float steep = .7f;
    if (Wobbler()->IsOnHead())
        SetAnimationTrigger("ArmsUp");
    else if (std::abs(aside) > steep)
        SetAnimationTrigger(aside < 0 ? "ClingLeft" : "ClingRight");
    else
        SetAnimationTrigger("ArmsDown");
}

void WobbleJumpPlayer::ResetAllAnimationTriggers()
{
    Puppet->ResetAllTriggers();
    for (const char* name : {"Launch", "LaunchOnHead", "ArmsUp", "ArmsDown", "ClingLeft", "ClingRight"})
        ResetAnimationTrigger(name);
}

// The button

Vector3 WobbleJumpPlayer::GetShootDirection(float later) const
{
    const bool mayJump = m_CanJump && (Rules()->multipleJumps || IsInState(EPlayerState::ON_GROUND));
    return mayJump ? Wobbler()->LaunchAxis(later) : Vector3(0);
}

Vector3 WobbleJumpPlayer::InLeap(Vector3 from, float seconds) const
{
    const Vector3 speed = GetShootDirection() * (Rules()->jumpStrength / MovableRoot()->mass);
    const float flown = std::min(seconds, 2 * speed.y / -Physics::gravity.y);
    return from + speed * flown + Physics::gravity * (.5f * flown * flown);
}

void WobbleJumpPlayer::OnPlayerButtonDownEvent(uint8_t)
{
    if (IsFrozen())
        return;
    const bool isInAir = IsInState(EPlayerState::IN_AIR);
    if (isInAir && m_InAirStomp)
        return PlayNoActionEffect();
    if (isInAir && m_ListenForPress && stateTime() > Rules()->AirStompDelay) {
        m_InAirStomp = true;
        return AirStompActivated();
    }
    if (const Vector3 direction = GetShootDirection(); direction != Vector3(0))
        Jump(direction * Rules()->jumpStrength, true);
}

void WobbleJumpPlayer::Jump(Vector3 force, bool withVFX)
{
    if (withVFX)
        ParticleHelper::PlayParticleSystem(Rules()->PlayerJumpVfx, Wobbler()->PinPoint(), Wobbler()->SurfaceNormal());
    Wobbler()->ShootCharacter(force);
    PrepareForJump();
}

void WobbleJumpPlayer::PrepareForJump()
{
    PlayEffect(EPlayerEffect::JUMP);
    Puppet->Squash(-.35f);
    ChangeState(EPlayerState::IN_AIR);
    ResetAllAnimationTriggers();
    SetAnimationTrigger(Wobbler()->IsOnHead() ? "LaunchOnHead" : "Launch");
    m_CanJump = false;
    m_ListenForPress = true;
}

void WobbleJumpPlayer::AirStompActivated()
{
    const PuppetSetup& body = *Puppet->PuppetSetup();
    const Vector3 middle = (body.GroundCheckTransformHead->Position() + body.GroundCheckTransformLegs->Position()) * .5f;
    ParticleHelper::PlayParticleSystemColored(Rules()->AirStompStartParticle, middle, Up, avatarInfo->AvatarColor());
    AudioHelper::PlayAudio(Rules()->PlayerAirStompSfx);

    RigidBody& capsule = *MovableRoot();
    constexpr float rising = 3; // metres per second: an ape that rises faster stops first
    const float speed = capsule.Velocity().y;
    capsule.SetVelocity({0, speed > rising ? 0 : speed, 0});
    capsule.AddForce(-Up * Rules()->AirStompForce, ForceMode::Impulse);
    for (const RagdollMuscleGroup limb : {RagdollMuscleGroup::Leg, RagdollMuscleGroup::Foot})
        Puppet->SetMuscleGroupWeights(limb, {1, 1}); // loose legs would trail behind its back, where nobody sees them
}

// In the air

Routine WobbleJumpPlayer::InAirOnEnterCR(FSMState*)
{
    m_PlayerReEnableCollisionCoro.Stop();
    m_PlayerReEnableCollisionCoro = StartRoutine(MeetOthersLaterCR());
    co_await NextFrame();
}

Routine WobbleJumpPlayer::MeetOthersLaterCR()
{
    co_await Seconds(Rules()->PlayerCollisionReEnableInterval);
    Puppet->SetPlayersCollision(true, false, true);
}

void WobbleJumpPlayer::InAirOnUpdate()
{
    if (!Wobbler()->IsOnTheGround())
        return;
    PlayEffect(EPlayerEffect::LAND);
    Puppet->Squash(m_InAirStomp ? .5f : .25f);
    ChangeToDefaultState();
}

void WobbleJumpPlayer::OnResultEnter(FSMState* from)
{
    ServerPlayer::OnResultEnter(from);
    m_HasToLand = !Wobbler()->IsOnTheGround();
}

void WobbleJumpPlayer::OnResultUpdate()
{
    if (m_HasToLand && Wobbler()->IsOnTheGround()) {
        m_HasToLand = false;
        SetGroundAnimations();
    }
}

void WobbleJumpPlayer::InAirOnExit(FSMState*)
{
    m_PlayerReEnableCollisionCoro.Stop();
    D::GameLogFormat("DEBUG : [{0}] stops inair with [{1}]", playerData->PlayerName(), EnumName(Wobbler()->PinnedType()));
    Puppet->SetPlayersCollision(false, false, true);
}

void WobbleJumpPlayer::OnInAirCollision(const Contact& contact, Ref<BasePuppetBehaviour> otherPuppet)
{
    const Ref<WobbleJumpPlayer> other = otherPuppet->object->InParents<WobbleJumpPlayer>();
    if (!other || !IsInState(EPlayerState::IN_AIR) || !other->IsInState(EPlayerState::IN_AIR))
        return;
    AudioHelper::PlayAudio(Rules()->PlayerHitPlayerSfx);
    ParticleHelper::PlayParticleSystem(Rules()->PlayerHitPlayerVfx, contact.points[0].position, Up);
}

bool WobbleJumpPlayer::IsAirStomping() const
{
    return m_InAirStomp && MovableRoot()->Velocity().y < Rules()->AirStompEffectVelocityThreshold;
}

void WobbleJumpPlayer::OnGroundHit(Vector3, Vector3 place, Ref<SceneObject> hit, EventInformation& information)
{
    constexpr double slowFrame = .15; // seconds: the ground may have stopped the ape several physics steps before this call
    if (Time::game - m_StompedAt > slowFrame)
        return;
    if (const auto ground = hit->Get<WobbleBreakableGround>()) {
        information.CancelProcessing = true; // the ape keeps falling
        return ground->BreakObject();
    }
    ParticleHelper::PlayParticleSystemColored(Rules()->AirStompDropParticle, place, ParticleHelper::ToCamera(place),
                                              avatarInfo->AvatarColor());
    AudioHelper::PlayAudio(Rules()->AirStompDropSfx);
    if (const auto camera = sceneContext->CameraController())
        camera->ShakeSmall();
}

// Resetting, teleporting and respawning

void WobbleJumpPlayer::Reset()
{
    ServerPlayer::Reset();
    Puppet->Respawn();
}

void WobbleJumpPlayer::TeleportTo(Vector3 position, const TeleportParams& params)
{
    if (Wobbler()->IsOnTheGround())
        Puppet->ChangeState(WobblePuppetBehaviour::EWobblePuppetState::InTheAir);
    ServerPlayer::TeleportTo(position, params);
}

Routine WobbleJumpPlayer::OnRespawnEnterCR(FSMState*)
{
    PlayDespawnEffect();
    AvatarView->EnableAllRenderers(false);
    ShowBonusModeParticle(false);
    sceneContext->PlayerManager()->ResetPlayer(Guid());
    PlayRespawnEffect();
    const auto show = [this] {
        AvatarView->EnableAllRenderers(true);
        ShowBonusModeParticle(true);
    };
    StartDelayedAction(*this, show, .15f); // a delayed action, because this routine ends with its state
    ChangeState(EPlayerState::IN_AIR);
    co_return;
}

void WobbleJumpPlayer::PlayRespawnEffect()
{
    ParticleHelper::PlayParticleSystemColored(ParticleList::ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN, VisualsRoot()->Position(), Up,
                                              avatarInfo->AvatarColor());
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CH_SPAWN);
}

// Freezing, and recovering from broken physics

void WobbleJumpPlayer::InitiateFreeze()
{
    ServerPlayer::InitiateFreeze();
    if (m_PlayerFrostInstance && IsInState(EPlayerState::ON_GROUND) && Wobbler()->IsOnHead())
        m_PlayerFrostInstance->transform().SetLocalPosition(Up * m_freezeWhenOnHeadYOffset);
    Wobbler()->SetFrozen(true);
}

void WobbleJumpPlayer::OnFreezeDisabled() { Wobbler()->SetFrozen(false); }

// An extreme impact breaks the simulation for good, so the ape is put back to its last valid position.
void WobbleJumpPlayer::OnPhysicsStep()
{
    ServerPlayer::OnPhysicsStep();
    if (IsAirStomping())
        m_StompedAt = Time::game;
    if (m_FixInfinitePosition.IsActive())
        return;
    const RigidBody& capsule = *MovableRoot();
    constexpr float lost = 1000; // metres per second; NaN is not below it either
    if (IsFinite(capsule.Position()) && glm::length(capsule.Velocity()) < lost)
        m_LastCapsuleValidPos = capsule.Position();
    else
        m_FixInfinitePosition = StartRoutine(FixInfinitePositionCR());
}

Routine WobbleJumpPlayer::FixInfinitePositionCR()
{
    D::CoreError("velocity is infinity! Fixing.");
    const Ref<RigidBody> capsule = MovableRoot();
    capsule->kinematic = true;
    capsule->SetPosition(m_LastCapsuleValidPos);
    capsule->SetRotation(LookRotation(-Forward));
    co_await NextFrame();
    co_await NextFrame();
    capsule->kinematic = false;
    capsule->Stop();
}
