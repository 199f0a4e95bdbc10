#pragma once
#include "GameStateBase.h"

// Game state for minigames in which two teams play with a ball. The ball in play when the time runs out is the last one: the game ends when
// that ball is decided.
class TeamBallGameState : public GameStateBase {
public:
    // Gives the points to each player of the team. Positive points count as a goal. Returns false if the time is up and nobody got points.
    bool ScoreForTeam(EPlayerTeam team, int32_t points);

protected:
    void CelebrateGoal(EPlayerTeam team, Vector3 where);          // a shout, confetti, one team that cheers and one that suffers
    void ShowClosely(EPlayerTeam team, float takes = .25f) const; // `takes`: seconds until the team is close; lasts until ShowAllAgain()

    void OnGameTimerFinished() override;
    void FinishGameTimer() override;
    bool CanFinishTheGame() override { return m_IsDecided; }
    bool EndLastBall(); // true: it was the last ball, so spawn no other; the winner is announced

    bool m_HasTimeRunOut = false; // the ball in play is the last one

private:
    bool m_IsDecided = false;

    CLASS(TeamBallGameState, GameStateBase)
};
