#include "ScoreConditions.h"

REGISTER(TeamScoreDifferenceCondition)
REGISTER(PlayerScoredCondition)
REGISTER(TeamScoreCondition)
REGISTER(TeamHasWonCondition)
REGISTER(RoundResultEnteredCondition)

void TeamScoreDifferenceCondition::OnCreate()
{
    BaseCondition::OnCreate();
    BREvents::AddListener(this, &TeamScoreDifferenceCondition::OnPointsChanged);
}

void TeamScoreDifferenceCondition::OnPointsChanged(const OnPlayerPointsChangedEvent&)
{
    const int one = ScoringManager::Instance()->GetPointsForTeam(EPlayerTeam::One),
              two = ScoringManager::Instance()->GetPointsForTeam(EPlayerTeam::Two);
    if (leadingTeam == EPlayerTeam::None) {
        if (std::abs(one - two) >= scoreDifference)
            SetConditionFulfilled(true, nullptr);
        return;
    }
    const int lead = std::max(0, one) - std::max(0, two); // a negative score counts as 0
    if (std::abs(lead) >= scoreDifference && leadingTeam == (lead >= 0 ? EPlayerTeam::One : EPlayerTeam::Two))
        SetConditionFulfilled(true, nullptr);
    else
        SetConditionUnfulfilled(nullptr);
}

void PlayerScoredCondition::OnCreate()
{
    BaseCondition::OnCreate();
    BREvents::AddListener(this, &PlayerScoredCondition::OnPlayerGainedPoints);
}

void TeamScoreCondition::OnCreate()
{
    BaseCondition::OnCreate();
    BREvents::AddListener(this, &TeamScoreCondition::OnTeamScored);
}

void TeamScoreCondition::OnTeamScored(const OnTeamScoredEvent& event)
{
    if (event.Team == team)
        SetConditionFulfilled(true, object);
}

void TeamHasWonCondition::OnCreate()
{
    BaseCondition::OnCreate();
    BREvents::AddListener(this, &TeamHasWonCondition::OnTeamWon);
}

void TeamHasWonCondition::OnTeamWon(const OnTeamWonEvent& event)
{
    if (event.Winner == TriggeringTeam)
        SetConditionFulfilled(true, object);
}

void RoundResultEnteredCondition::OnCreate()
{
    BaseCondition::OnCreate();
    BREvents::AddListener(this, &RoundResultEnteredCondition::OnRoundResult);
}
