#include "HoldJumpPlayer.h"
#include "engine/render/Camera.h"
#include "engine/render/HeadLookAt.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/fx/ParticleHelper.h"

REGISTER(HoldJumpPlayer)

void HoldJumpPlayer::OnCreate()
{
    ServerPlayer::OnCreate();
    const HoldJumpRules& rules = *Rules();
    m_FirstJumpHeight = rules.FirstJumpHeight;
    m_SecondJumpHeight = rules.SecondJumpHeight;
    m_XAngleFirst = rules.XAngleFirst;
    m_XAngleSecond = rules.XAngleSecond;

    using P = HoldJumpPlayer;
    CreateCoroutineState(IDLE, {this, &P::OnIdleUpdate}, {this, &P::OnIdleEnter}, {this, &P::OnIdleExit});
    CreateState(RUN, {this, &P::OnRunUpdate}, {this, &P::OnRunEnter});
    CreateState(JUMP, {this, &P::OnJumpUpdate}, {this, &P::OnJumpEnter});
    CreateState(DOUBLE_JUMP, {this, &P::OnDoubleJumpUpdate}, {this, &P::OnDoubleJumpEnter});
    CreateState(FALLING, {this, &P::OnFallingUpdate}, {this, &P::OnFallingEnter});
    CreateState(LANDING, {this, &P::OnLandingUpdate}, {this, &P::OnLandingEnter});
    CreateState(IN_MODIFIER, {this, &P::OnInModifierUpdate}, {this, &P::OnInModifierEnter}, {this, &P::OnInModifierExit});
    CreateCoroutineState(RESPAWN, {this, &P::OnRespawnUpdate}, {this, &P::OnRespawnEnterCR}, {this, &P::OnRespawnExit});
    CreateCoroutineState(STUNNED, {}, {this, &P::OnStunnedEnter}, {this, &P::OnStunnedExit});
    BREvents::AddListener(this, &P::OnGameOver);
}

// The capsule is the body that runs. The ragdoll only shows the runner.
void HoldJumpPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    PlayerInputEnabled = false;
    Puppet->EnablePlayerCapsule(true);
    Puppet->SetRagdollLayer(Layer("NoCollision"));
    Puppet->SetRagdollRigMode(RagdollRigMode::Kinematic);
    ChangeState(IDLE);
    if (const auto face = AvatarView->object->InChildren<HeadLookAt>())
        face->trunk = VisualsRoot()->LocalEulerAngles().y;

    const Ref<CollisionEventSender> capsule = MovableRoot()->object->Get<CollisionEventSender>();
    capsule->CollisionEnterEvent.Add(this, &HoldJumpPlayer::OnCapsuleHitEventHandler);
    capsule->CollisionStayEvent.Add(this, &HoldJumpPlayer::OnCapsuleStayEventHandler);
    if (const Ref<RigidBody> body = cachedRigidbody()) // no longer needed: it held the settings for the capsule's body
        Destroy(body);
    if (const Ref<Collider> collider = object->Get<Collider>())
        Destroy(collider);
}

void HoldJumpPlayer::OnPlayerSpawned()
{
    initialRotation = LookRotation(Right);
    FaceDirection(initialRotation);
    MovingLeft = false;
}

void HoldJumpPlayer::Reset()
{
    ServerPlayer::Reset();
    RemoveAllItems();
}

void HoldJumpPlayer::OnPhysicsStep()
{
    ServerPlayer::OnPhysicsStep();
    if (!Puppet)
        return;
    const PuppetSetup& setup = *Puppet->PuppetSetup();
    const float distance = GroundDistance();
    GroundCheck = distance <= Rules()->HoldJumpGroundRaySize;
    m_GroundCheckAnim = distance <= setup.GroundCheckRaySize + setup.GroundCheckRaySizeAnimOffset;
}

float HoldJumpPlayer::GroundDistance() const { return Puppet.As<HoldJumpPuppetBehaviour>()->GroundDistance(); }
bool HoldJumpPlayer::IsNearGround() const { return GroundDistance() < Puppet->PuppetSetup()->GroundCheckRaySize; }

bool HoldJumpPlayer::IsInPlay() const
{
    const int state = CurrentState() ? CurrentState()->GetStateRawValue() : -1;
    return state >= static_cast<int>(RUN) && state <= static_cast<int>(IN_MODIFIER);
}

void HoldJumpPlayer::OnGameOver(const GameplayEnterResultEvent&)
{
    ShowActionButton(false);
    PlayerInputEnabled = false;
}

void HoldJumpPlayer::OnPlayerButtonDownEvent(uint8_t)
{
    if (JumpCounter == 0)
        ChangeState(JUMP);
    else if (JumpCounter == 1)
        ChangeState(DOUBLE_JUMP);
}

// Before the game

Routine HoldJumpPlayer::OnIdleEnter(FSMState*)
{
    co_await EndOfFrame(); // wait until the player has been placed
    FaceCamera();
}

void HoldJumpPlayer::OnIdleExit(FSMState*)
{
    ShowActionButton(true);
    PlayerInputEnabled = true;
    FaceDirection(initialRotation);
    RunTowardsMiddle();
}

void HoldJumpPlayer::FaceCamera()
{
    if (const Ref<Camera> camera = Camera::Main()) {
        Vector3 way = camera->transform().Position() - MovableRoot()->Position();
        way.y = 0;
        FaceDirection(LookRotation(way));
    }
}

void HoldJumpPlayer::RunTowardsMiddle()
{
    if (const Ref<Camera> camera = Camera::Main(); camera && camera->WorldToViewport(MovableRoot()->Position()).x > .5f)
        ChangeDirection(true);
}

// Running and jumping

void HoldJumpPlayer::OnRunEnter(FSMState*)
{
    Puppet->ChangeState(HoldJumpPuppetBehaviour::EHoldJumpPuppetState::Running);
    JumpCounter = 0;
    Landed = true;
    SetAnimatorTrigger("Running");
}

void HoldJumpPlayer::OnRunUpdate()
{
    constexpr float thrownUp = .5f, fallsDown = -.1f; // metres per second
    constexpr float landsFor = .15f;                  // seconds after landing in which it doesn't start to fall again
    const float upwards = Velocity().y;
    if (upwards == 0 || (GroundCheck && upwards < thrownUp))
        MovableRoot()->SetVelocity({Direction() * Rules()->RunningForce, 0, 0});
    else if (upwards < fallsDown && Time::game - m_LandedAt > landsFor)
        ChangeState(FALLING);
}

// A leap may slow the runner down to a stop, but never throws it backwards.
Vector3 HoldJumpPlayer::VelocityAfterLeap(bool isSecond) const
{
    const float ahead = Velocity().x * Direction(), more = isSecond ? m_XAngleSecond : m_XAngleFirst;
    return {Direction() * std::max(ahead + more, std::min(ahead, 0.f)), isSecond ? m_SecondJumpHeight : m_FirstJumpHeight, Velocity().z};
}

void HoldJumpPlayer::Leap(bool isSecond)
{
    ++JumpCounter;
    MovableRoot()->SetVelocity(VelocityAfterLeap(isSecond));
    PlayEffect(EPlayerEffect::JUMP);
    Puppet->Squash(-.25f);
}

void HoldJumpPlayer::OnJumpEnter(FSMState*)
{
    Leap(false);
    Landed = false;
    Play(Rules()->JumpSound);
    JumpParticles();
    SetAnimatorTrigger("Jump");
}

void HoldJumpPlayer::OnDoubleJumpEnter(FSMState*)
{
    Leap(true);
    Play(Rules()->DoubleJumpSound);
    DoubleJumpParticles();
    SetAnimatorTrigger("double jump");
}

void HoldJumpPlayer::OnJumpUpdate()
{
    const HoldJumpRules& rules = *Rules();
    const Vector3 speed = Velocity();
    const Vector3 allowed{std::clamp(speed.x, -rules.MaxXVel, rules.MaxXVel), std::min(speed.y, rules.MaxYVel), speed.z};
    if (allowed != speed)
        MovableRoot()->SetVelocity(allowed);
    EndLeap();
}

void HoldJumpPlayer::OnDoubleJumpUpdate() { EndLeap(); }

void HoldJumpPlayer::EndLeap()
{
    const float upwards = Velocity().y;
    if (upwards == 0 && GroundCheck)
        ChangeState(RUN);
    else if (upwards < Rules()->FalllingTreshholdVelocity)
        ChangeState(FALLING);
}

void HoldJumpPlayer::OnFallingEnter(FSMState*) { SetAnimatorTrigger("Falling"); }

void HoldJumpPlayer::OnFallingUpdate()
{
    if (Velocity().y <= 0 && (m_GroundCheckAnim || GroundCheck))
        ChangeState(LANDING);
}

void HoldJumpPlayer::OnLandingEnter(FSMState*)
{
    PutFeetOnGround();
    m_LandedAt = Time::game;
    Landed = true;
    Play(Rules()->LandSound);
    PlayEffect(EPlayerEffect::LAND);
    Play(Rules()->RididiLandParticle, MovableRoot()->Position(), Up);
    SetAnimatorTrigger("Landing");
    Puppet->Squash(.25f);
}

// Moves the feet onto the ground. A runner that falls fast is a hand's breadth above the ground in one physics step, and as deep inside it
// in the next.
void HoldJumpPlayer::PutFeetOnGround()
{
    constexpr float around = .5f; // metres
    RayHit ground;
    const Vector3 feet = MovableRoot()->Position();
    if (!Physics::CastRay(feet + Up * around, -Up, ground, 2 * around, Puppet->PuppetSetup()->GroundLayerMask, Triggers::Ignore))
        return;
    MovableRoot()->SetPosition({feet.x, ground.point.y, feet.z});
    MovableRoot()->SetVelocity({Velocity().x, 0, Velocity().z});
}

void HoldJumpPlayer::OnLandingUpdate() { ChangeState(GroundCheck || Velocity().y == 0 ? RUN : FALLING); }

// Held, stunned and respawning

void HoldJumpPlayer::OnInModifierEnter(FSMState*)
{
    IsInModifier = true;
    MovableRoot()->SetVelocity({Velocity().x, 0, Velocity().z});
}

void HoldJumpPlayer::OnInModifierUpdate()
{
    if (!IsInModifier)
        ChangeState(JUMP);
}

void HoldJumpPlayer::InitiateFreeze()
{
    ServerPlayer::InitiateFreeze();
    ChangeState(STUNNED);
}

Routine HoldJumpPlayer::OnStunnedEnter(FSMState*)
{
    constexpr float braking = 2; // share of its speed that it loses per second
    JumpCounter = 0;
    PlayerInputEnabled = ShouldCheckCollisions = false;
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_FROZEN);
    SetAnimatorTrigger("Frozen");
    Puppet->StopRigidbodies();
    for (const double until = Time::game + Rules()->FreezeDisableDuration; Time::game < until; co_await NextFrame())
        MovableRoot()->SetVelocity(Velocity() * (1 - braking * Time::delta));
    ChangeState(RUN);
}

void HoldJumpPlayer::OnStunnedExit(FSMState*) { PlayerInputEnabled = ShouldCheckCollisions = true; }

Routine HoldJumpPlayer::OnRespawnEnterCR(FSMState*)
{
    constexpr float unseen = .15f, waits = .15f; // seconds
    AvatarView->EnableAllRenderers(false);
    sceneContext->PlayerManager()->ResetPlayer(Guid());
    RunTowardsMiddle();
    Puppet->Respawn();
    ResetAllAnimationTriggers();
    PlayRespawnEffect();
    co_await Seconds(unseen);
    AvatarView->EnableAllRenderers(true);
    co_await Seconds(waits);
    ChangeToDefaultState();
}

void HoldJumpPlayer::OnRespawnExit(FSMState*) { AvatarView->EnableAllRenderers(true); }

void HoldJumpPlayer::OnResultEnter(FSMState* from)
{
    ServerPlayer::OnResultEnter(from);
    PlayerInputEnabled = false;
    MovableRoot()->SetVelocity({0, std::min(Velocity().y, 0.f), 0});
    FaceCamera();
    SetAnimatorTrigger("Idle");
}

// Effects and sounds

void HoldJumpPlayer::Play(AudioList::Sounds sound) { AudioHelper::PlayAudio(HelperPlayConfig{.sound = sound}); }

void HoldJumpPlayer::Play(ParticleList::ParticleSystems effect, Vector3 where, Vector3 normal)
{
    if (effect != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(effect, where, normal);
}

void HoldJumpPlayer::PlayTowardsCamera(ParticleList::ParticleSystems effect) const
{
    const Vector3 middle = PlayerTrigger->WorldBounds().center;
    Play(effect, middle, ParticleHelper::ToCamera(middle));
}

void HoldJumpPlayer::ResetAllAnimationTriggers()
{
    for (const char* name : {"Jump", "Landing", "Falling", "Running"})
        ResetAnimationTrigger(name);
}

void HoldJumpPlayer::SetAnimatorTrigger(const std::string& name)
{
    ResetAllAnimationTriggers();
    SetAnimationTrigger(name);
}

void HoldJumpPlayer::JumpParticles() { Play(Rules()->RididiJumpParticle, MovableRoot()->Position(), Up); }
void HoldJumpPlayer::DoubleJumpParticles() { Play(Rules()->RididiDoubleJumpParticle, MovableRoot()->Position(), Forward); }
