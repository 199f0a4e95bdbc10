#include "FloaterPlayer.h"
#include "engine/render/Camera.h"
#include "FloaterGorilla.h"

REGISTER(FloaterPlayer)

using Sounds = AudioList::Sounds;

void FloaterPlayer::OnCreate()
{
    InLevel::OnCreate();
    CreateCoroutineState(EPlayerState::BUSTED, {}, {this, &FloaterPlayer::BustedOnEnter}, {this, &FloaterPlayer::BustedOnExit});
    cachedRigidbody()->kinematic = true; // until play begins
}

// Swimming

bool FloaterPlayer::IsAskedToPress() const { return InLevel::IsAskedToPress() && !floaterSceneContext->Gorilla()->IsAwake(); }

void FloaterPlayer::MoveOnEnter(FSMState* from)
{
    EnableFartingEffect(true);
    RotateMovePlayer::MoveOnEnter(from);
}

void FloaterPlayer::MoveOnExit(FSMState* to)
{
    RotateMovePlayer::MoveOnExit(to);
    EnableFartingEffect(false);
}

void FloaterPlayer::EnableFartingEffect(bool enabled)
{
    m_FartingAudio = AudioClipHandle::ReleaseHandle(m_FartingAudio);
    if (enabled)
        m_FartingAudio = AudioHelper::PlayAudio(Sounds::FLOATER_FARTLOOP);
}

void FloaterPlayer::OnDisable()
{
    InLevel::OnDisable();
    EnableFartingEffect(false);
}

void FloaterPlayer::OnDestroy()
{
    InLevel::OnDestroy();
    m_AudioHandle = AudioClipHandle::ReleaseHandle(m_AudioHandle);
}

// In the guard's light

void FloaterPlayer::OnFrame()
{
    InLevel::OnFrame();
    const bool isStatue = IsInState(ERotatePlayerState::ROTATE) && floaterSceneContext->Gorilla()->LooksAt(transform().Position());
    if (isStatue && !m_Facing)
        BecomeStatue();
    else if (!isStatue && m_Facing && !IsInState(EPlayerState::BUSTED)) {
        StopFacingCamera();
        if (IsInState(ERotatePlayerState::ROTATE)) {
            TriggerRotateAnimation();
            if (m_WasClose)
                SighWithRelief();
        }
    }
    if (m_Facing)
        VisualsRoot()->SetRotation(*m_Facing);
}

void FloaterPlayer::BecomeStatue()
{
    constexpr float close = 1; // seconds
    m_WasClose = stateTime() < close;
    FaceCamera();
    SetAnimatorTriggerWithReset("Stiff");
    m_HiddenDuck->SetActive(playerData->PointsCount() > 0);
    m_SafeSign->SetActive(true);
}

// At most once while the guard looks, because his light may pass several times. Not after he has caught somebody, because then everybody
// looks there.
void FloaterPlayer::SighWithRelief()
{
    if (Time::game < m_SighsFrom || floaterSceneContext->Gorilla()->HasCaughtSomebody())
        return;
    m_SighsFrom = Time::game + floaterSceneContext->FloaterRules()->DetectingDuration;
    Say("GEN_HYPE_PHEW");
}

void FloaterPlayer::FaceCamera()
{
    constexpr float mostAside = 25; // degrees, so that four statues do not look the same
    const Vector3 toCamera = Camera::Main()->transform().Position() - transform().Position();
    m_Facing = Euler({0, Random::cosmetic.Range(-mostAside, mostAside), 0}) * LookRotation({toCamera.x, 0, toCamera.z});
}

void FloaterPlayer::StopFacingCamera()
{
    m_Facing.reset();
    m_HiddenDuck->SetActive(false);
    m_SafeSign->SetActive(false);
    VisualsRoot()->SetLocalRotation(Quaternion(1, 0, 0, 0));
}

Routine FloaterPlayer::BustedOnEnter(FSMState*)
{
    StopFacingCamera(); // it may have been a statue until now
    FaceCamera();
    SetAnimatorTriggerWithReset("Panic");
    m_Movement->StopAllMovement();
    PlayEffect(EPlayerEffect::BUSTED);
    ShowActionButton(false);
    ShowArrowIndicator(false, false);
    m_BustedSign->SetActive(true);
    co_await Seconds(.25f);
    if (playerData->PointsCount() == 0) // no points are lost, so no number appears
        Say("GEN_HYPE_BUSTED");
    Score(EScoreType::BUSTED, object, -1);
    AudioHelper::PlayAudio(Sounds::FLOATER_HYPE_BOB_BUSTED);
    Log::Write(LogKind::Warning, "Busted scoring");
    GubboNetworking::Instance()->SendVibration(Guid(), {}, EVibrationDurations::DEFAULT);
}

void FloaterPlayer::BustedOnExit(FSMState*)
{
    m_BustedSign->SetActive(false);
    StopFacingCamera();
}

void FloaterPlayer::HitedByCoconut()
{
    cachedRigidbody()->kinematic = false;
    SetAnimationTrigger("Busted");
    AudioHelper::PlayAudio(Sounds::GEN_HIT);
    Score(EScoreType::BUSTED, object, -1);
    Log::Write(LogKind::Warning, "HitedByCoconut scoring");
}

// Points

int32_t FloaterPlayer::GetPointsForScoring(EnumValue scoreType, int32_t points)
{
    const FloaterRules& rules = *floaterSceneContext->FloaterRules();
    if (scoreType == EScoreType::PICKUP_DUCK)
        return rules.SmallDuckScore;
    if (scoreType == EScoreType::PICKUP_BONUS_DUCK)
        return rules.BonusDuckScore;
    return scoreType == EScoreType::BUSTED ? -std::min(rules.BustedScoreDecrase, playerData->PointsCount()) : points;
}

// Skips the usual effects, because ducks and the guard have sounds of their own.
void FloaterPlayer::OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool)
{
    if (points > 0)
        PlayEffect(EPlayerEffect::COLLECT_ITEM);
    RotateMovePlayer::OnPlayerScored(scoreType, sender, points, false);
}

FloatingAnnouncementType FloaterPlayer::NegativeScoreAnnouncementType() const { return FloatingAnnouncementType::NegativeBustedScore; }

void FloaterPlayer::PlayHappyAudio()
{
    if (!m_AudioHandle.IsPlaying())
        m_AudioHandle = AudioHelper::PlayAudio(Sounds::GEN_DUCKS);
}
