#include "MuricanGoal.h"
#include "engine/animation/Tween.h"
#include "game/fx/SceneEffects.h"
#include "MuricanGameState.h"
#include "MuricanPlayer.h"

REGISTER(MuricanGoal)

void MuricanGoal::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &MuricanGoal::OnRoundResultsStarted);
    BREvents::AddListener(this, &MuricanGoal::OnDistributedTeam);
    if (m_BallSavingZone) {
        m_BallSavingZone->TriggerEnterEvent.Add(this, &MuricanGoal::OnBallEnteredGoalLine);
        m_BallSavingZone->TriggerExitEvent.Add(this, &MuricanGoal::OnBallExitedGoalLine);
    }
}

void MuricanGoal::OnDistributedTeam(const DistributedTeamEvent& event) { PaintForTeam(m_Cushions, event.Players, m_Team); }

void MuricanGoal::SetOpen(bool open) { object->Get<Collider>()->SetEnabled(open); }

void MuricanGoal::OnTriggerEnter(Collider& other)
{
    if (const auto player = other.object->Get<MuricanPlayer>())
        m_PlayersInsideGoal.push_back(player);
    else if (other.object->tag == "VolleyBall" && muricanSceneContext->MuricanRules()->GameType != eMuricanGameType::Football)
        Score({}, other.object);
}

void MuricanGoal::OnTriggerExit(Collider& other) { std::erase(m_PlayersInsideGoal, other.object->Get<MuricanPlayer>()); }

void MuricanGoal::Widen()
{
    const float waited = muricanSceneContext->SpecificGameState()->SecondsWithoutGoal();
    const size_t width = std::min(static_cast<size_t>(waited / m_WidensEvery), m_Widths.size() - 1);
    if (width == m_Width)
        return;
    const auto stretch = [](Transform& part, float times) {
        constexpr float quick = .4f; // seconds
        ScaleTo(part, part.LocalScale() * Vector3(times, 1, 1), quick).SetEase(Ease::Back).SetClock(Clock::Game);
    };
    const float times = m_Widths[width] / m_Widths[m_Width];
    stretch(transform(), times);
    for (const Ref<SceneObject>& area : {m_Area, m_Danger})
        stretch(area->transform(), 1 / times); // wider, it would not fit on the pitch
    if (width > m_Width)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_SWISH);
    m_Width = width;
}

// Who stands in it and then gets the ball has scored too.
void MuricanGoal::OnFrame()
{
    Widen();
    for (const Ref<MuricanPlayer>& player : std::vector(m_PlayersInsideGoal))
        if (player && player->Team != m_Team && player->IsHoldingItem())
            Score(player, {});
}

void MuricanGoal::Score(Ref<MuricanPlayer> player, Ref<SceneObject> ball)
{
    const Ref<MuricanGameState> game = muricanSceneContext->SpecificGameState();
    if (game->IsInResult() || m_RoundEnded || !object->Get<Collider>()->IsEnabled())
        return;
    game->ScoreTeam(*this, player, ball);
    BREvents::Raise(OnTeamScoredEvent{.Team = Opponent(m_Team)});
}

// A ball before it

void MuricanGoal::OnBallEnteredGoalLine(Collider& ball, Ref<SceneObject>)
{
    if (muricanSceneContext->MuricanRules()->GameType == eMuricanGameType::Football)
        return; // there nobody clears balls
    m_BallsInSavingZone.insert(ball.object);
    ShowDanger();
}

void MuricanGoal::ForgetBall(SceneObject& ball)
{
    m_BallsInSavingZone.erase(&ball);
    ShowDanger();
}

void MuricanGoal::ShowDanger()
{
    const bool isInDanger = !m_BallsInSavingZone.empty();
    m_Danger->SetActive(isInDanger);
    for (const Ref<ServerPlayer>& player : muricanSceneContext->SpecificPlayerManager()->GetPlayersForTeam(m_Team))
        player.As<MuricanPlayer>()->SetBallSavingMode(isInDanger);
}
