#pragma once
#include "GameStateBase.h"

// Leads a game in which two teams play with a ball. The ball that is in play when the time runs out is the last one: what becomes of it
// ends the game.
class TeamBallGameState : public GameStateBase {
public:
    // For each of its players; whoever wins some has scored a goal. False: the time is up, and nobody gets any.
    bool ScoreForTeam(EPlayerTeam team, int32_t points);

protected:
    void CelebrateGoal(EPlayerTeam team, Vector3 where);          // a shout, confetti, one team that cheers and one that suffers
    void ShowClosely(EPlayerTeam team, float takes = .25f) const; // seconds; until the camera is called back

    void OnGameTimerFinished() override;
    void FinishGameTimer() override;
    bool CanFinishTheGame() override { return m_IsDecided; }
    bool EndLastBall(); // true: it was the last one, so none follows, and the winner is told

    bool m_HasTimeRunOut = false; // the ball in play is the last one

private:
    bool m_IsDecided = false;

    CLASS(TeamBallGameState, GameStateBase)
};
