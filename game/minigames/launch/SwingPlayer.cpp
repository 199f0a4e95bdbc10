#include "SwingPlayer.h"
#include "game/audio/AudioHelper.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/fx/ParticleHelper.h"
#include "game/session/TarvoxenSettings.h"
#include "SwingRope.h"
#include "SwingRules.h"
#include "SwingVisuals.h"

REGISTER(SwingRules)
REGISTER(SwingPlayer)

static const MechanicsTweakables& Tuning() { return *TarvoxenSettings::MechanicsTweakables(); }

Ref<SwingRules> SwingPlayer::Rules() const { return sceneContext->GameRules().As<SwingRules>(); }
Ref<RigidBody> SwingPlayer::SpineBody() const { return Puppet->GetMuscleBodies(RagdollMuscleGroup::Spine).at(0); }

void SwingPlayer::OnCreate()
{
    ServerPlayer::OnCreate();
    m_Slings = sceneContext->object->AllInChildren<SwingSling>();
    using P = SwingPlayer;
    CreateCoroutineState(EPlayerState::IDLE, {}, {this, &P::IdleOnEnterCR}, {this, &P::IdleOnExit});
    CreateCoroutineState(EPlayerState::IN_AIR, {}, {this, &P::InAirOnEnterCR}, {this, &P::InAirOnExit}, {this, &P::InAirFixedUpdate});
    CreateCoroutineState(EPlayerState::ATTACHED, {}, {this, &P::AttachedOnEnterCR}, {this, &P::AttachedOnExit});
}

void SwingPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    SpineBody()->object->GetOrAdd<CollisionEventSender>()->CollisionEnterEvent.Add(this, &SwingPlayer::ProcessCollisionEnter);
    object->Add<SwingAimingArm>();
    object->Add<SwingVisualOffset>();
    AddSlingArrow();
    ShowAssignedIntro();
    Puppet->SetRagdollLayer(Layer("NoCollision"));
    Puppet->SetRagdollRigMode(RagdollRigMode::Kinematic);
    Puppet->EnablePlayerCapsule(false); // with its capsule, the ape would fall during the introduction
}

void SwingPlayer::AddSlingArrow()
{
    const Ref<SceneObject> prefab = Rules()->SlingArrowPrefab;
    if (!prefab)
        return;
    m_SlingArrow = Instantiate(prefab, Puppet->GetBoneTransform(BasePuppetBehaviour::Bone::PELVIS)->transform())->Get<SwingSlingArrow>();
    m_SlingArrow->Init(this);
    m_SlingArrow->object->SetActive(false);
}

void SwingPlayer::Reset()
{
    ServerPlayer::Reset();
    RemoveAllItems();
    SetCanScore(true);
}

// Waiting at the sling

Routine SwingPlayer::IdleOnEnterCR(FSMState*)
{
    const SwingRules& rules = *Rules();
    if (rules.FakeAttachOnIdle && (m_CurrentSling = GetNearestSling(rules.MaxArmLenght)))
        m_CurrentSling->AttachPlayer(*this, true, false);
    if (rules.CollideWhenIdle)
        Puppet->SetPlayersCollision(true, true, false);
    else
        Puppet->SetRagdollLayer(Layer("NoCollision"));
    if (rules.ReleaseSlingOnStart)
        Puppet->SetRagdollRigMode(RagdollRigMode::Kinematic);
    co_await NextFrame();
}

void SwingPlayer::IdleOnExit(FSMState* to)
{
    if (!to || *to != EState::RESULT)
        ReleaseFromAll();
}

void SwingPlayer::StartGameplay()
{
    if (Rules()->ReleaseSlingOnStart)
        ReleaseFromSling();
}

Routine SwingPlayer::OnRespawnEnterCR(FSMState* from)
{
    ReleaseFromAll();
    m_FirstAttachAfterRespawn = true;
    co_await ServerPlayer::OnRespawnEnterCR(from);
    co_await Seconds(.15f);
    ChangeState(EPlayerState::IDLE);
}

void SwingPlayer::OnResultEnter(FSMState* from)
{
    PlayerInputEnabled = false;
    ServerPlayer::OnResultEnter(from);
}

// The button

void SwingPlayer::OnPlayerButtonDownEvent(uint8_t)
{
    m_ButtonPressTime = Time::game;
    if (IsInState(EPlayerState::IN_AIR))
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_ROPE_UP); // the arm shoots out
    if (IsInState(EPlayerState::ATTACHED) || IsInState(EPlayerState::IDLE))
        ReleaseFromSling();
}

void SwingPlayer::OnPlayerButtonUpEvent(float, uint8_t)
{
    if (m_CurrentSling && !IsInState(EPlayerState::IDLE)) // in IDLE, the button was pressed before the respawn
        ReleaseFromSling();
    else if (IsInState(EPlayerState::IN_AIR))
        Tuning().SwingUseAirJump ? AirJump() : AirDash();
}

void SwingPlayer::Throw(Vector3 impulse, bool stopFirst)
{
    StartRoutine(Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, impulse, stopFirst, "Flying"));
}

void SwingPlayer::AirJump()
{
    const MechanicsTweakables& tuning = Tuning();
    if (stateTime() <= tuning.SwingAirJumpFirstDelay || Time::game <= m_LastAirJumpTime + tuning.SwingAirJumpNextDelay)
        return;
    D::CoreWarningFormat("Shooting with force: {0}", m_NextAirJumpForce);
    BREvents::Raise(PlayerActionEvent{.PlayerGuid = Guid(), .ActionType = PlayerActionCondition::ActionType::AIR_JUMP});
    PlayEffect(EPlayerEffect::AIR_JUMP);
    if (MovableRoot()->Velocity().y < 0)
        Puppet->MultiplyRigidbodyVelocities({1, 0, 1});
    Throw(Up * m_NextAirJumpForce, false);
    m_LastAirJumpTime = Time::game;
    m_NextAirJumpForce *= tuning.SwingConsecutiveImpulseReduction;
}

void SwingPlayer::AirDash()
{
    const MechanicsTweakables& tuning = Tuning();
    if (!m_CanDash || Time::game - m_ButtonPressTime >= tuning.SwingAirDashButtonTimeout)
        return;
    D::GameWarningFormat("Shootin with force: {0}", tuning.SwingAirDashForceCoeff);
    m_CanDash = false;
    PlayEffect(EPlayerEffect::JUMP);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_AIR_DASH);
    ParticleHelper::PlayParticleSystem(tuning.SwingAirDashParticles, MovableRoot()->Position(), Up);
    Throw(Normalize(MovableRoot()->Velocity()) * tuning.SwingAirDashForceCoeff, false);
}

// On the sling

// Levels may remove slings, even while a player hangs there.
static bool IsThere(const Ref<SwingSling>& sling) { return sling && sling->object->IsActive(); }

Ref<SwingRope> SwingPlayer::Rope() const { return m_CurrentSling ? m_CurrentSling->RopeOf(*this) : nullptr; }

Ref<SwingSling> SwingPlayer::GetNearestSling(float maxDistance) const
{
    Ref<SwingSling> nearest;
    for (const Ref<SwingSling>& sling : m_Slings) {
        if (!IsThere(sling))
            continue;
        const float distance = glm::distance(SpineBody()->Position(), sling->transform().Position());
        if (distance >= maxDistance)
            continue;
        nearest = sling;
        maxDistance = distance;
    }
    return nearest;
}

bool SwingPlayer::CanAttach() const
{
    constexpr float settled = .25f; // seconds since the last change of state
    return !IsInState(EState::RESPAWN) && !IsInState(EState::RESULT) && !IsInState(EPlayerState::ATTACHED) && stateTime() > settled &&
           Time::game - m_ButtonPressTime > Tuning().SwingAirDashButtonTimeout;
}

// How far the arm reaches out, in metres. It has its full length at the moment when the player can catch the sling.
float SwingPlayer::Reach() const
{
    const auto passed = static_cast<float>(Time::game - m_ButtonPressTime);
    return IsButtonPressed() ? Rules()->MaxArmLenght * Clamp01(passed / Tuning().SwingAirDashButtonTimeout) : 0;
}

void SwingPlayer::OnFrame()
{
    ServerPlayer::OnFrame();
    if (IsInState(EPlayerState::ATTACHED) && !IsThere(m_CurrentSling))
        ReleaseFromSling();
    if (IsButtonPressed() && CanAttach())
        TryAttachToSling();
}

void SwingPlayer::OnPhysicsStep()
{
    ServerPlayer::OnPhysicsStep();
    RigidBody& pelvis = *MovableRoot();
    const float speed = glm::length(pelvis.Velocity()), most = Rules()->MaxRididIpeed;
    if (speed > most && !pelvis.kinematic)
        pelvis.SetVelocity(pelvis.Velocity() * (most / speed));
}

void SwingPlayer::TryAttachToSling()
{
    if (GetNearestSling(Rules()->MaxArmLenght))
        ChangeState(EPlayerState::ATTACHED);
}

Routine SwingPlayer::AttachedOnEnterCR(FSMState*)
{
    m_CurrentSling = GetNearestSling(Rules()->MaxArmLenght); // get it only now, because leaving the previous state has released all slings
    m_CurrentSling->AttachPlayer(*this, false, std::exchange(m_FirstAttachAfterRespawn, false));
    m_CanDash = true;
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_UMBRELLA_GRAB);
    Puppet->Squash(-.25f);
    Puppet->SetRagdollRigMode(RagdollRigMode::Active);
    Puppet->ChangeState(SwingPuppetBehaviour::ESwingPuppetState::HangingNoStop);
    Puppet->SetPlayersCollision(Rules()->CollideWhenAttached, true, false);
    co_await NextFrame();
}

void SwingPlayer::AttachedOnExit(FSMState* to)
{
    Puppet->ChangeState(EBasePuppetState::Unpinned);
    if (!to || *to != EState::RESULT)
        ReleaseFromAll();
}

void SwingPlayer::ProcessCollisionEnter(const Contact& contact, Ref<SceneObject>)
{
    if (contact.collider->object->tag == "Ground" && IsButtonPressed() && IsInState(EPlayerState::ATTACHED) && m_CurrentSling)
        m_CurrentSling->ReattachPlayer(*this);
}

// Letting go

void SwingPlayer::ReleaseFromAll()
{
    for (const Ref<SwingSling>& sling : m_Slings)
        if (sling)
            sling->ReleasePlayer(*this);
    m_CurrentSling = nullptr;
}

// Points between the ape's direction of movement and the direction away from the sling.
Vector3 SwingPlayer::ReleaseImpulse() const
{
    if (!m_CurrentSling || IsInState(EPlayerState::IDLE)) // an ape that hangs still just drops: a throw would push it down
        return Vector3(0);
    const SwingRules& rules = *Rules();
    const Vector3 velocity = SpineBody()->Velocity(),
                  outwards = Normalize(MovableRoot()->Position() - m_CurrentSling->transform().Position());
    constexpr float fast = 10; // metres per second
    const float force = rules.ReleaseForceSpan.Lerp(glm::length(velocity) / fast) * rules.ReleaseSpeedModifierCurve.Evaluate(stateTime());
    return Normalize(Lerp(Normalize(velocity), outwards, Tuning().SwingPeckReleaseLerp)) * force;
}

void SwingPlayer::OnFreezeDisabled()
{
    if (IsInState(EPlayerState::ATTACHED))
        ReleaseFromSling();
}

void SwingPlayer::ReleaseFromSling()
{
    if (m_CurrentSling)
        ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_OMNI_SINGLE_DETACHGENERIC,
                                           m_CurrentSling->transform().Position(), Up);
    Throw(ReleaseImpulse(), true);
    m_NextAirJumpForce = Tuning().SwingAirJumpForceCoeff;
    Puppet->Squash(-.35f);
    PlayEffect(EPlayerEffect::JUMP);
    ChangeState(EPlayerState::IN_AIR);
}

Routine SwingPlayer::InAirOnEnterCR(FSMState*)
{
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_SWISH);
    ReleaseFromAll();
    Puppet->SetRagdollRigMode(RagdollRigMode::Active);
    Puppet->TriggerAnimation("Flying");
    Puppet->SetPlayersCollision(Rules()->CollideWhenInAir, true, false);
    co_await NextFrame();
}

void SwingPlayer::InAirOnExit(FSMState*)
{
    if (m_SlingArrow)
        m_SlingArrow->object->SetActive(false);
}

void SwingPlayer::InAirFixedUpdate()
{
    if (!CanAttach())
        return;
    if (const Ref<SwingSling> sling = GetNearestSling(Rules()->MaxArmLenght))
        sling->PlayPlayerParticles(*this);
}
