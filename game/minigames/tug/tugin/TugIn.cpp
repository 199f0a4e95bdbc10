#include "TugIn.h"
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
    for (const Ref<ServerPlayer>& player : m_PlayerManager.As<ServerTeamPlayerManager>()->GetPlayersForTeam(teamToScore))
        player->Score({}, object, points);
    co_await EndOfFrame();
    if (banana)
        Destroy(scored);
    co_await Seconds(.15f);
    EndLastBall();
}

// Bananas come in bursts: one number for all of a burst can be read, and looks like more.
void TugInPlayer::ShowScoreAnnouncement(EnumValue, const Transform&, int32_t points, bool, bool, Color)
{
    if (!IsMainTeamPlayer)
        return;
    if (points < 0)
        return ShowPoints(points);
    m_LastCaught = Time::game;
    if (std::exchange(m_Gathered, m_Gathered + points) == 0)
        StartRoutine(ShowGatheredCR());
}

Routine TugInPlayer::ShowGatheredCR()
{
    constexpr float burst = .35f; // seconds until the next one
    while (Time::game < m_LastCaught + burst)
        co_await NextFrame();
    ShowPoints(std::exchange(m_Gathered, 0));
}

// Over the field in front of the basket: faces stay free.
void TugInPlayer::ShowPoints(int32_t points) const
{
    constexpr Vector2 inwards{230, 110}; // pixels
    const Ref<UIServerGeneric> interface = sceneContext->ServerUI();
    if (interface && IsAttached())
        interface->ShowFloatingAnnouncement(Handle()->Holder->Body()->transform(),
                                            {.type = FloatingAnnouncementType::TeamScore,
                                             .color = Color::FromHex(points > 0 ? 0xffcb3d : 0xff4a44),
                                             .score = points,
                                             .offset = {Team == EPlayerTeam::One ? inwards.x : -inwards.x, inwards.y},
                                             .team = Team});
}

void TugInPlayer::OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t points, bool playEffects)
{
    constexpr int32_t bunch = 5;
    if (points <= 0 || !playEffects)
        return;
    constexpr float higher = .07f; // with each banana of a burst
    if (IsMainTeamPlayer)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_ITEM_COLLECT).SetPitch(1 + higher * std::min(m_Gathered - points, 10));
    if (points < bunch)
        return;
    PlayEffect(EPlayerEffect::SCORE);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_BANANABUNCH);
    SetAnimationTrigger("Score");
}
