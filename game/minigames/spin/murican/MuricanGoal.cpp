#include "MuricanGoal.h"
#include "MuricanGameState.h"
#include "MuricanPlayer.h"

REGISTER(MuricanGoal)

void MuricanGoal::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &MuricanGoal::OnRoundResultsStarted);
}

void MuricanGoal::SetOpen(bool open) { object->Get<Collider>()->SetEnabled(open); }

void MuricanGoal::OnTriggerEnter(Collider& other)
{
    if (const auto player = other.object->Get<MuricanPlayer>())
        m_PlayersInsideGoal.push_back(player);
    else if (other.object->tag == "VolleyBall" && muricanSceneContext->MuricanRules()->GameType != eMuricanGameType::Football)
        Score({}, other.object);
}

void MuricanGoal::OnTriggerExit(Collider& other) { std::erase(m_PlayersInsideGoal, other.object->Get<MuricanPlayer>()); }

// Who stands in it and then gets the ball has scored too.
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
    BREvents::Raise(OnTeamScoredEvent{.Team = Opponent(m_Team)});
}
