#include "MuricanGoal.h"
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

void MuricanGoal::OnDistributedTeam(const DistributedTeamEvent& event) { SetTeamColors(m_Posts, event.Players, m_Team); }

void MuricanGoal::SetOpen(bool open) { object->Get<Collider>()->SetEnabled(open); }

void MuricanGoal::OnTriggerEnter(Collider& other)
{
    if (const auto player = other.object->Get<MuricanPlayer>())
        m_PlayersInsideGoal.push_back(player);
    else if (other.object->tag == "VolleyBall" && muricanSceneContext->MuricanRules()->GameType != eMuricanGameType::Football)
        Score({}, other.object);
}

void MuricanGoal::OnTriggerExit(Collider& other) { std::erase(m_PlayersInsideGoal, other.object->Get<MuricanPlayer>()); }

// A player who gets the ball while standing in the goal scores, too.
void MuricanGoal::OnFrame()
{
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
}

// Balls in front of the goal

void MuricanGoal::OnBallEnteredGoalLine(Collider& ball, Ref<SceneObject>)
{
    if (muricanSceneContext->MuricanRules()->GameType == eMuricanGameType::Football)
        return; // nobody clears balls in football
    m_BallsInSavingZone.insert(ball.object);
    UpdateBallSaving();
}

void MuricanGoal::ForgetBall(SceneObject& ball)
{
    m_BallsInSavingZone.erase(&ball);
    UpdateBallSaving();
}

void MuricanGoal::UpdateBallSaving()
{
    const bool isInDanger = !m_BallsInSavingZone.empty();
    for (const Ref<ServerPlayer>& player : muricanSceneContext->SpecificPlayerManager()->GetPlayersForTeam(m_Team))
        player.As<MuricanPlayer>()->SetBallSavingMode(isInDanger);
}
