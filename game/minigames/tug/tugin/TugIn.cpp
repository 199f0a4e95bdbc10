#include "TugIn.h"
#include "game/fx/ParticleHelper.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "TugInBananas.h"
#include "TugInBeehive.h"

REGISTER(TugInRules)
REGISTER(TugInServerSceneContext)
REGISTER(TugInGameState)
REGISTER(TugInPlayer)

void TugInGameState::GoalNotify(EPlayerTeam teamToScore, Ref<SceneObject> scored) { StartRoutine(GoalNotifyCo(teamToScore, scored)); }

Routine TugInGameState::GoalNotifyCo(EPlayerTeam teamToScore, Ref<SceneObject> scored)
{
    const auto banana = scored->Get<TugInBananaForce>();
    const auto hive = scored->Get<TugInBalloon>();
    if (!banana && !hive) {
        D::GameWarning("trying to score without a banana or hive (or duck)");
        co_return;
    }
    const int32_t points = hive ? hive->PointsToScore() : banana->Points();
    if (hive && m_CameraController)
        m_CameraController->ShakeSmall();
    ScoreForTeam(teamToScore, points);
    co_await EndOfFrame();
    if (banana)
        Destroy(scored);
    co_await Seconds(.15f);
    EndLastBall();
}

void TugInPlayer::OnCreate()
{
    TugNTugPlayer::OnCreate();
    BREvents::AddListener(this, &TugInPlayer::OnBothPull);
}

void TugInPlayer::ChangeToDefaultState()
{
    TugNTugPlayer::ChangeToDefaultState();
    AskForPulls();
}

void TugInPlayer::OnFreezeDisabled()
{
    TugNTugPlayer::OnFreezeDisabled();
    AskForPulls();
}

// Replaces the text on the phone that promises a smash if both players tap. Here, the basket only stops, and the beehive lands in it.
void TugInPlayer::AskForPulls() const
{
    if (ClientState)
        ClientState->ActionButtonText = "CLIENT_CONTROLS_TUG";
}

// The basket stops, and stars in both players' colours fly in front of it.
void TugInPlayer::OnBothPull(const TugNTugCoopDisputedStart& event)
{
    constexpr float inFront = 1.5f; // metres from the handle
    if (event.Team != Team || !IsAttached())
        return;
    const Transform& basket = Handle()->Holder->Body()->transform();
    ParticleHelper::PlayParticleSystemColored(ParticleList::ParticleSystems::PRT_BALL_EXPLODETUG,
                                              Handle()->transform().Position() - basket.Forward() * inFront + Up * 1.1f, Up,
                                              avatarInfo->AvatarColor());
}

void TugInPlayer::OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t points, bool playEffects)
{
    constexpr int32_t bunch = 5;
    if (points <= 0 || !playEffects)
        return;
    constexpr float soon = .7f, higher = .07f; // seconds between bananas of one burst; pitch added per banana
    m_InBurst = Time::game < m_LastCaught + soon ? m_InBurst + 1 : 0;
    m_LastCaught = Time::game;
    if (IsMainTeamPlayer)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_ITEM_COLLECT).SetPitch(1 + higher * std::min(m_InBurst, 10));
    if (points < bunch)
        return;
    PlayEffect(EPlayerEffect::SCORE);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_BANANABUNCH);
    if (!IsFrozen()) // a frozen ape would leap out of its ice
        SetAnimationTrigger("Score");
}
