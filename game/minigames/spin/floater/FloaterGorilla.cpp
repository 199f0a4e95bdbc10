#include "FloaterGorilla.h"
#include "FloaterPlayer.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/minigames/spin/FloaterObjectLauncher.h"

REGISTER(FloaterGorilla)

using Sounds = AudioList::Sounds;
using ConeState = FloaterVisionCone::eVisionConeState;

constexpr float Rumbles = 2, GetsUp = .25f, LooksRound = 1.5f; // seconds of each phase before the guard's light appears

void FloaterGorilla::OnCreate()
{
    InLevel::OnCreate();
    using G = FloaterGorilla;
    m_Animator = object->InChildren<Animator>();
    CreateCoroutineState(FALLING_ASLEEP, {}, {this, &G::FallingAsleepOnEnter});
    CreateCoroutineState(SLEEP, {this, &G::StopAudioAfterPlay}, {this, &G::SleepOnEnter}, {this, &G::SleepOnExit});
    CreateCoroutineState(ANTICIPATION, {this, &G::StopAudioAfterPlay}, {this, &G::AnticipationOnEnter});
    CreateState(DETECT, {this, &G::DetectOnUpdate}, {this, &G::DetectOnEnter}, {this, &G::DetectOnExit});
    BREvents::AddListener(this, &G::OnRestart);
}

// When the time is up, the guard falls asleep again, and all his effects and sounds stop.
void FloaterGorilla::OnDisable()
{
    InLevel::OnDisable();
    BRFiniteStateMachine::ChangeState(nullptr);
    SetAnimatorTrigger("Sleep");
    ShowGiantFart(false);
    StopAndReleaseAllAudio();
}

void FloaterGorilla::SetAnimatorTrigger(const std::string& name)
{
    for (const char* other : {"TummyRumbling", "GetUp", "Pointing"})
        m_Animator->ResetTrigger(other);
    m_Animator->SetTrigger(name);
}

// Asleep

Routine FloaterGorilla::FallingAsleepOnEnter(FSMState* from)
{
    constexpr float takes = 2.5f; // seconds
    floaterSceneContext->SpecificCameraController()->SwitchToGameplayCamera(
        floaterSceneContext->FloaterRules()->BackToGameplayCameraDuration);
    const bool hasFoundNobody = from && *from == DETECT && m_StartedPointingTime == 0;
    SetAnimatorTrigger(hasFoundNobody ? "Annoyed" : "Sleep");
    AudioHelper::PlayAudio(hasFoundNobody ? Sounds::CHS_ORAN_DISTURBED : Sounds::CHS_ORAN_GOTOSLEEP);
    ShowGiantFart(false);
    m_IsAwake = false;
    LetPlayersGo();
    co_await Seconds(takes);
    ChangeState(SLEEP);
}

void FloaterGorilla::LetPlayersGo()
{
    floaterSceneContext->PlayerManager()->ForEach([](ServerPlayer& player) {
        if (player.IsInState(FloaterPlayer::EPlayerState::BUSTED))
            player.ChangeToDefaultState();
    });
}

Routine FloaterGorilla::SleepOnEnter(FSMState*)
{
    m_ShakeCorotine = StartRoutine(ShakeCR());
    m_SnoringSFX = AudioHelper::PlayAudio(Sounds::CHS_ORAN_SNORING);
    const float duration = floaterSceneContext->FloaterRules()->SleepingTimeRange.RandomValue();
    Log::Write(LogKind::Log, Format("Gorillaz sleeping duration : {0}", duration));
    co_await Seconds(duration);
    ChangeState(ANTICIPATION);
}

Routine FloaterGorilla::ShakeCR()
{
    for (;;) {
        BREvents::Raise(BaseModularCameraController::ShakeCamera{.intensity = m_ShakeIntensity, .duration = m_ShakeDuration});
        co_await Seconds(2 * m_ShakeDuration);
    }
}

void FloaterGorilla::SleepOnExit(FSMState*)
{
    m_ShakeCorotine.Stop();
    m_SnoringSFX = AudioClipHandle::ReleaseHandle(m_SnoringSFX);
}

void FloaterGorilla::StopAudioAfterPlay()
{
    if (!floaterSceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY))
        StopAndReleaseAllAudio();
}

void FloaterGorilla::StopAndReleaseAllAudio()
{
    m_SnoringSFX = AudioClipHandle::ReleaseHandle(m_SnoringSFX);
    m_DrumrollSFX = AudioClipHandle::ReleaseHandle(m_DrumrollSFX);
}

// Getting up

Routine FloaterGorilla::AnticipationOnEnter(FSMState*)
{
    constexpr std::array warnings{.55f, 1.6f, 2.65f}; // seconds: evenly spaced between the end of his snoring and "Don't move!"
    for (const float after : warnings)
        StartDelayedAction(*this, [this] { IsInState(ANTICIPATION) ? Warn("GEN_HYPE_WAKES") : void(); }, after);
    m_Animator->SetTrigger("TummyRumbling");
    AudioHelper::PlayAudio(Sounds::CHS_ORAN_STOMACHRUMBLE);
    StartDelayedAction(
        *this,
        [this] {
            if (IsInState(ANTICIPATION))
                AudioHelper::PlayAudio(Sounds::FLOATER_HYPE_BOB_WAKEUP);
        },
        1);
    co_await Seconds(Rumbles);
    m_Animator->SetTrigger("GetUp");
    AudioHelper::PlayAudio(Sounds::CHS_ORAN_WAKEUP);
    m_DrumrollSFX = AudioHelper::PlayAudio({.sound = Sounds::GEN_OVERTIMEDRUMROLL, .volume = .5f}); // plays until his eye is open
    if (!m_SpawnsWhenAwake.empty())
        BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = m_SpawnsWhenAwake});
    m_IsAwake = true;
    co_await Seconds(GetsUp);
    ShowGiantFart(true);
    floaterSceneContext->SpecificCameraController()->SwitchToDetectCamera(
        floaterSceneContext->FloaterRules()->SwitchToDetectCameraDuration);
    co_await Seconds(LooksRound);
    ChangeState(DETECT);
}

float FloaterGorilla::SecondsUntilCone() const
{
    if (IsInState(DETECT))
        return std::max(0.f, m_LookCone->InactiveTime() - stateTime());
    return IsInState(ANTICIPATION) ? Rumbles + GetsUp + LooksRound + m_LookCone->InactiveTime() - stateTime() : Infinity;
}

void FloaterGorilla::ShowGiantFart(bool show)
{
    if (m_GiantFartParticle)
        ParticleHelper::StopParticleSystem(std::exchange(m_GiantFartParticle, nullptr), false);
    if (show)
        m_GiantFartParticle =
            ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_BOBFARTEFFECT_GST, transform().Position(), Up, -1, true);
}

// Looking

void FloaterGorilla::DetectOnEnter(FSMState*)
{
    ChooseLookPattern();
    m_StartedPointingTime = 0;
    m_DetectionEnterTime = Time::game;
    StopAndReleaseAllAudio();
    m_LooksTo = m_CurrentLookPattern->LookCurve.Evaluate(0) * m_HeadTurn; // the light blinks at the position where it will become active
    LookAround();
    SetAnimatorTrigger("Look");
    m_LookCone->Warn();
    Warn("GEN_HYPE_STILL");
}

void FloaterGorilla::Warn(const std::string& words)
{
    if (const auto interface = floaterSceneContext->ServerUI())
        interface->ShowFloatingAnnouncement(
            transform(), {.type = FloatingAnnouncementType::JustTextBig, .color = m_LookCone->WarningColor(), .text = words});
}

void FloaterGorilla::ChooseLookPattern()
{
    m_CurrentLookPattern = &m_LookPatterns.at(Random::game.Range(0, static_cast<int>(m_LookPatterns.size())));
    m_CurrentLookPatternTime = 0;
    m_LookPatternIterationIdx = 0;
}

void FloaterGorilla::DetectOnUpdate()
{
    LookAround();
    BustPlayers();
    const FloaterRules& rules = *floaterSceneContext->FloaterRules();
    if (Time::game >
        (HasCaughtSomebody() ? m_StartedPointingTime + rules.PointingDuration : m_DetectionEnterTime + rules.DetectingDuration))
        EndLook();
}

// The guard's turning speed is limited, because nobody could escape a light that jumps. While he points at a player, it stands still.
void FloaterGorilla::LookAround()
{
    constexpr float fastest = 120; // degrees per second
    const float before = m_LooksTo;
    float goal = m_PointingDirection;
    if (m_StartedPointingTime == 0) {
        m_CurrentLookPatternTime += Time::delta;
        if (m_CurrentLookPatternTime > m_CurrentLookPattern->Duration) {
            m_CurrentLookPatternTime = 0;
            if (++m_LookPatternIterationIdx == m_CurrentLookPattern->RepeatCount)
                ChooseLookPattern();
        }
        const bool isReversed = m_CurrentLookPattern->OddRepeatReversed && m_LookPatternIterationIdx % 2 == 1;
        const float passed = m_CurrentLookPatternTime / m_CurrentLookPattern->Duration;
        goal = m_CurrentLookPattern->LookCurve.Evaluate(isReversed ? 1 - passed : passed) * m_HeadTurn;
    }
    m_LooksTo = MoveTowards(m_LooksTo, goal, fastest * Time::delta);
    m_TurnSpeed = Time::delta > 0 ? (m_LooksTo - before) / Time::delta : 0;
    m_LookCone->LookTo(m_LooksTo);
    for (const char* direction : {"LookingDirection", "PointingDirection"})
        m_Animator->SetFloat(direction, m_LooksTo / m_HeadTurn);
}

bool FloaterGorilla::IsPlayerInCone(const ServerPlayer& player) const
{
    return m_LookCone->CatchesPlayers() && m_LookCone->Covers(player.transform().Position());
}

bool FloaterGorilla::WillLookAt(Vector3 place, float seconds, float margin) const
{
    const float angle = m_LookCone->AngleTo(place), then = m_LooksTo + m_TurnSpeed * seconds, wide = m_LookCone->HalfAngle() + margin;
    return angle > std::min(m_LooksTo, then) - wide && angle < std::max(m_LooksTo, then) + wide;
}

void FloaterGorilla::BustPlayers()
{
    std::vector<Ref<ServerPlayer>> busted = floaterSceneContext->SpecificPlayerManager()->GetPlayersPressingTheButton();
    std::erase_if(busted, [&](const Ref<ServerPlayer>& player) {
        return !IsPlayerInCone(*player) ||
               player->IsInState(FloaterPlayer::ERotatePlayerState::IN_VORTEX); // he cannot see below the surface
    });
    if (busted.empty())
        return;
    for (const Ref<ServerPlayer>& player : busted) {
        player->ChangeState(FloaterPlayer::EPlayerState::BUSTED);
        ThrowCoconutToPlayer(*player);
    }
    PointAt(*busted.front());
}

void FloaterGorilla::PointAt(const ServerPlayer& player)
{
    m_StartedPointingTime = Time::game;
    m_PointingDirection = m_LookCone->AngleTo(player.transform().Position());
    SetAnimatorTrigger("Pointing");
    m_LookCone->ChangeState(ConeState::Busted);
    floaterSceneContext->CameraController()->ShakeMedium();
}

void FloaterGorilla::EndLook()
{
    if (floaterSceneContext->FloaterRules()->AsleepAfterDetect)
        return ChangeState(FALLING_ASLEEP);
    SetAnimatorTrigger("Look");
    m_LookCone->ChangeState(ConeState::Active);
    m_StartedPointingTime = 0;
    m_DetectionEnterTime = Time::game;
    LetPlayersGo();
}

void FloaterGorilla::DetectOnExit(FSMState*) { m_LookCone->FadeOut(); }

void FloaterGorilla::ThrowCoconutToPlayer(const ServerPlayer& player)
{
    if (m_ObjectLauncher)
        m_ObjectLauncher->Launch(player.transform().Position());
}
