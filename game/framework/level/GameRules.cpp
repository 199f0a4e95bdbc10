#include "GameRules.h"
#include "MechanicsTweakables.h"

REGISTER(GameRules)
REGISTER(MechanicsTweakables)

std::string GameRules::WinningCondition::ToString() const
{
    return Format("[GameMode: {0}] FixedRoundsCount = {1}, RoundCount = {2}, PointsToWin = {3}, TimeLimitForGame = {4}, "
                  "TimeLimitForRound: {5}",
                  EnumValue(GameMode).Name(), FixedRoundsCount, RoundCount, PointsToWin, TimeLimitForGame, TimeLimitForRound);
}

GameRules::WinningCondition GameRules::GetWinningCondition(EGameMode gameMode) const
{
    for (const EGameMode wanted : {gameMode, EGameMode::NONE})
        for (const WinningCondition& condition : WinningConditions)
            if (condition.GameMode == wanted)
                return condition;
    WinningCondition oneRound;
    oneRound.RoundCount = 1;
    return oneRound;
}

bool GameRules::IsLastRound(EGameMode gameMode, int round, float timeLeft) const
{
    constexpr float tooShortForAnother = 5; // seconds
    const WinningCondition condition = GetWinningCondition(gameMode);
    if (condition.IsTimeLimitGame() && round >= condition.RoundCount)
        return timeLeft <= tooShortForAnother;
    if (round == condition.RoundCount)
        return true;
    return !condition.FixedRoundsCount && ScoringManager::Instance()->ReachSomePlayerPoints(condition.PointsToWin);
}

int GameRules::GetStarForPoints(int points) const
{
    const std::vector<int32_t>& thresholds = PointsPerStarsClass.GetList();
    for (int star = static_cast<int>(thresholds.size()); star > 0; --star)
        if (points >= thresholds[star - 1])
            return star;
    return 0;
}

float GameRules::GetPercentage(int points) const
{
    const std::vector<int32_t>& thresholds = PointsPerStarsClass.GetList();
    const int stars = GetStarForPoints(points), all = static_cast<int>(thresholds.size());
    if (stars == all)
        return 1;
    const float last = stars > 0 ? thresholds[stars - 1] : 0;
    return (stars + (points - last) / (thresholds[stars] - last)) / all;
}
