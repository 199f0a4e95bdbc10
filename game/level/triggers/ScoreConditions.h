#pragma once
#include "BaseCondition.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/session/ScoringManager.h"

// Conditions for scores and results.

// A team leads by at least `scoreDifference` points.
class TeamScoreDifferenceCondition : public BaseCondition {
public:
    void OnCreate() override;

private:
    void OnPointsChanged(const OnPlayerPointsChangedEvent& event);

    int scoreDifference = 0;
    EPlayerTeam leadingTeam = EPlayerTeam::One; // None: either team, and once fulfilled, the condition stays fulfilled
    CLASS(TeamScoreDifferenceCondition, BaseCondition, scoreDifference, leadingTeam)
};

// A player has gained or lost points.
class PlayerScoredCondition : public BaseCondition {
public:
    void OnCreate() override;

private:
    void OnPlayerGainedPoints(const OnPlayerGainedPointsEvent&) { SetConditionFulfilled(true, nullptr); }
    CLASS(PlayerScoredCondition, BaseCondition)
};

class TeamScoreCondition : public BaseCondition {
public:
    void OnCreate() override;

private:
    void OnTeamScored(const OnTeamScoredEvent& event);

    EPlayerTeam team = EPlayerTeam::One;
    CLASS(TeamScoreCondition, BaseCondition, team)
};

class TeamHasWonCondition : public BaseCondition {
public:
    void OnCreate() override;

private:
    void OnTeamWon(const OnTeamWonEvent& event);

    EPlayerTeam TriggeringTeam = EPlayerTeam::One;
    CLASS(TeamHasWonCondition, BaseCondition, TriggeringTeam)
};

class RoundResultEnteredCondition : public BaseCondition {
public:
    void OnCreate() override;

private:
    void OnRoundResult(const RoundResultEnter&) { SetConditionFulfilled(false, object); }
    CLASS(RoundResultEnteredCondition, BaseCondition)
};
