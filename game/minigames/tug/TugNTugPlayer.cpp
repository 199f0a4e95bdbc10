#include "TugNTugPlayer.h"
#include "engine/render/HeadLookAt.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/ui/host/UIServerGeneric.h"
#include "game/ui/shared/PlayerColored.h"
#include "TugNTugCoopObject.h"
#include "TugNTugWeight.h"

REGISTER(TugNTugPlayer)
REGISTER(TugNTugPuppetBehaviour)

void TugNTugPlayer::OnCreate()
{
    ServerPlayer::OnCreate();
    CreateCoroutineState(EPlayerState::IDLE, {}, {this, &TugNTugPlayer::IdleOnEnter});
    CreateState(EPlayerState::ACTION);
    CreateState(EPlayerState::MOVE);
}

void TugNTugPlayer::ChangeToDefaultState()
{
    ServerPlayer::ChangeToDefaultState();
    ChangeState(EPlayerState::IDLE);
}

Routine TugNTugPlayer::IdleOnEnter(FSMState*)
{
    TakeHold();
    co_await NextFrame();
}

// Taking hold

void TugNTugPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    // Balls bounce off the shared object only. A ball caught between the object and an ape would throw the object off its rail.
    const int untouchable = Layer("NoCollision");
    const Ref<RigidBody> capsule = Puppet->PuppetSetup()->PlayerCapsule;
    Puppet->SetRagdollLayer(untouchable);
    Puppet->SetRagdollRigMode(RagdollRigMode::Kinematic);
    capsule->kinematic = true;
    capsule->object->layer = untouchable;
    if (const auto face = AvatarView->object->InChildren<HeadLookAt>())
        face->upwards = 45; // degrees, because the camera looks down on the ape
    StartRoutine(DelayedAttach());
    if (m_PlayerIndicatorPrefab) {
        m_PlayerIndicatorInstance = Instantiate(m_PlayerIndicatorPrefab, sceneContext->ServerUI()->WorldUICanvas()->transform());
        m_PlayerIndicatorInstance->name += "_" + object->name;
        ApplyPlayerColors(playerData, *m_PlayerIndicatorInstance);
    }
}

Routine TugNTugPlayer::DelayedAttach()
{
    co_await NextFrame();
    if (const Ref<TugNTugHandle> handle = FindHandle()) {
        m_CurrentHandle = handle;
        handle->AttachPlayer(this);
    } else
        D::CoreError("Nearest handle not found. TugNTugCoop object won't be initialized properly with players.");
    OnPlayerAttached(*this);
    ChangeState(EPlayerState::ACTION);
    PostInitialization();
}

Ref<TugNTugHandle> TugNTugPlayer::FindHandle() const
{
    const Vector3 place = VisualsCenter->Position();
    Ref<TugNTugHandle> nearest;
    float shortest = Infinity;
    for (const auto& handle : sceneContext->object->AllInChildren<TugNTugHandle>()) {
        const float distance = glm::distance(handle->transform().Position(), place);
        if (handle->Holder && handle->Holder->Team == Team && !handle->Player() && distance < shortest) {
            nearest = handle;
            shortest = distance;
        }
    }
    return nearest;
}

bool TugNTugPlayer::IsRight() const { return m_CurrentHandle && m_CurrentHandle->IsRight(); }
bool TugNTugPlayer::IsDisputed() const { return m_CurrentHandle && m_CurrentHandle->IsDisputed(); }

Routine TugNTugPlayer::OnRespawnEnterCR(FSMState* from)
{
    co_await ServerPlayer::OnRespawnEnterCR(from);
    co_await NextFrame();
    TakeHold();
}

// Moves the player to its handle, which has moved in the meantime.
void TugNTugPlayer::OnPlayerSpawned()
{
    ServerPlayer::OnPlayerSpawned();
    if (!m_CurrentHandle || m_CurrentHandle->Player() != this)
        return;
    transform().SetPosition(m_CurrentHandle->transform().Position());
    transform().SetRotation(LookRotation(-m_CurrentHandle->transform().Forward()));
}

void TugNTugPlayer::OnDespawnEnter(FSMState* from)
{
    ServerPlayer::OnDespawnEnter(from);
    if (m_PlayerIndicatorInstance)
        m_PlayerIndicatorInstance->SetActive(false);
}

// Pulling

bool TugNTugPlayer::Taps() const { return sceneContext->GameRules().As<TugNTugRules>()->Controls == TugNTugRules::ControlScheme::TAP; }

void TugNTugPlayer::OnPlayerButtonDownEvent(uint8_t)
{
    if (!m_CurrentHandle || (Taps() && Time::game <= m_TapStart + sceneContext->GameRules().As<TugNTugRules>()->TapDelay))
        return;
    m_TapStart = Time::game;
    m_CurrentHandle->Move(*this, true);
    if (const auto sway = object->Get<TugNTugSway>())
        sway->Pull();
}

void TugNTugPlayer::OnPlayerButtonUpEvent(float, uint8_t)
{
    if (m_CurrentHandle && !Taps())
        m_CurrentHandle->Move(*this, false);
}

void TugNTugPlayer::Release()
{
    ShowActionButton(false);
    if (m_CurrentHandle)
        m_CurrentHandle->Move(*this, false);
}

void TugNTugPlayer::ShowScoreAnnouncement(EnumValue scoreType, const Transform&, int32_t points, bool bonusPeriod, bool extraMultiplier,
                                          Color)
{
    if (IsMainTeamPlayer && m_CurrentHandle)
        ServerPlayer::ShowScoreAnnouncement(scoreType, m_CurrentHandle->transform(), points, bonusPeriod, extraMultiplier, Color());
}

void TugNTugPlayer::HitFromBehind()
{
    constexpr float shove = 9; // metres per second, towards the field
    SetAnimationTrigger("pong_Hit_From_Behind");
    PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_BUSTED);
    if (const auto sway = object->Get<TugNTugSway>())
        sway->Stagger(-shove);
}

void TugNTugPlayer::InitiateFreeze()
{
    ServerPlayer::InitiateFreeze();
    OnPlayerButtonUpEvent(0, 0); // the real release would not arrive while the player is frozen
    SetAnimationTrigger("Frozen");
    if (m_PlayerFrostInstance) // around the visible ape, not around the player's position at the handle
        m_PlayerFrostInstance->transform().SetParent(VisualsRoot(), false);
}

void TugNTugPlayer::MoveInDirection()
{
    if (IsInState(EState::RESULT) || !AvatarView->RenderersEnabled()) // the game is over, or the player is respawning
        return;
    ChangeState(m_CurrentHandle->MovementSpeed() == Vector3(0) ? EPlayerState::ACTION : EPlayerState::MOVE);
}

// Animations

void TugNTugPlayer::SetAnimationState(AnimationState state)
{
    constexpr float longEnough = .5f; // seconds, so that players can read the ape's face
    m_NextAnimation = state;
    if (state >= AnimationState::Push)
        m_StrainsUntil = Time::game + longEnough;
}

bool TugNTugPlayer::Holds() const { return GetCurrentAnimatorStateInfo(0).tag == "Holds"; }

void TugNTugPlayer::ShowFeelings(const std::string& animation)
{
    m_ShowsFeelings = true;
    ServerPlayer::ShowFeelings(animation);
}

void TugNTugPlayer::TakeHold()
{
    m_ShowsFeelings = false;
    m_NextAnimation.reset();
    SetAnimationTrigger(!IsAttached() ? "idle" : IsRight() ? "idle_right" : "idle_left");
}

// An ape that has let go of its handle, for instance to cheer, goes on until the next pull, and for at least a moment. After
// `ShowFeelings`, even pulls don't end this: only `TakeHold` does.
void TugNTugPlayer::ShowNextAnimation()
{
    constexpr float moment = .5f; // seconds
    if (Holds())
        m_LastHeld = Time::game;
    static const std::map<AnimationState, const char*> triggers{
        {AnimationState::WalkRight, "walk_right"}, {AnimationState::WalkLeft, "walk_left"},   {AnimationState::Idle, "idle"},
        {AnimationState::IdleLeft, "idle_left"},   {AnimationState::IdleRight, "idle_right"}, {AnimationState::Push, "Push Left"},
        {AnimationState::PushLeft, "Push Left"},   {AnimationState::PushRight, "Push Right"},
    };
    const bool rests = m_NextAnimation >= AnimationState::Idle && m_NextAnimation <= AnimationState::IdleRight;
    if (!m_NextAnimation || m_ShowsFeelings || IsFrozen() || (rests && Time::game < m_StrainsUntil))
        return;
    const char* trigger = triggers.at(*std::exchange(m_NextAnimation, std::nullopt));
    if (Holds() || (!rests && Time::game > m_LastHeld + moment))
        SetAnimationTrigger(trigger);
}

void TugNTugPlayer::OnFrame()
{
    ServerPlayer::OnFrame();
    ShowNextAnimation();
    if (m_PlayerIndicatorInstance)
        m_PlayerIndicatorInstance->transform().SetPosition(VisualsRoot()->Position() +
                                                           Up * sceneContext->GameRules().As<TugNTugRules>()->PlayerIndicatorYOffset);
}

Routine TugNTugPuppetBehaviour::RespawnOnEnterCR(FSMState* from)
{
    SetRagdollRigMode(RagdollRigMode::Kinematic);
    EnablePlayerCapsule(false);
    TargetAnimator()->Play("Idle 0");
    SetMasterPuppetWeights(1, -1);
    SetAllMuscleWeights(1, 1);
    Root()->SetPosition(transform().Position());
    Root()->SetRotation(transform().Rotation());
    ChangeState(EBasePuppetState::Animated);
    co_await BasePuppetBehaviour::RespawnOnEnterCR(from);
}
