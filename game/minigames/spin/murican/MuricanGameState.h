#pragma once
#include "game/framework/level/TeamBallGameState.h"
#include "game/level/spawns/SpawnManager.h"
#include "Murican.h"

class MuricanGoal;
class MuricanPlayer;

struct MuricanTeamIntroStarted : BRBaseEvent {}; // raised when the teams stand on the field

// Spawns the balls, counts the goals, and resets the field when the last ball has been scored.
class MuricanGameState : public InLevel<TeamBallGameState, IMuricanSceneContextInjector> {
public:
    Ref<MuricanGoal> GetGoal(EPlayerTeam team) const { return team == EPlayerTeam::One ? m_Team1Goal : m_Team2Goal; }
    const std::vector<Ref<Transform>>& AILookoutPoints(EPlayerTeam team) const; // where AI players wait in front of their own goal
    const std::vector<Ref<SceneObject>>& Balls() const { return m_Balls; }      // those out of play are inactive

    bool IsInSavingZone(SceneObject& ball) const; // in front of a goal, where the defending team may clear it
    bool IsInResult() const { return IsInState(EGenericGameStates::GAME_RESULT) || IsInState(EGenericGameStates::ROUND_RESULT); }
    // Pass either the player who carried the ball into the goal, or a ball that got there alone. The other one is null.
    void ScoreTeam(const MuricanGoal& goal, Ref<MuricanPlayer> player, Ref<SceneObject> ball);

    void OnFirstFrame() override;

protected:
    Routine OnGameIntroFinishedCR() override;
    Routine OnEnterGameplayStateCR(FSMState* fromState) override;
    void FinishGameTimer() override;

private:
    void SpawnAllBalls();
    Routine SpawnBallCoroutine(Ref<SceneObject> ball, Vector3 position);
    void TakeOffField(SceneObject& ball);
    void TakeFromWhirlpools(const SceneObject& caught);
    Routine ScoringRoutine(EPlayerTeam scorers, Vector3 place);
    void PutEverybodyBack();
    void PutObjectsBack();
    Routine ResetFieldCR();
    void PlayTeamScoringAnimations(EPlayerTeam winners);

    Ref<SceneObject> m_Ball;                    // template: all balls are copies of it
    std::vector<Ref<Material>> m_BallMaterials; // assigned to the balls in turn; empty: all balls look alike
    Ref<SpawnManager> m_BallSpawner;
    Ref<MuricanGoal> m_Team1Goal, m_Team2Goal;
    std::vector<Ref<Transform>> m_Team1AILookoutPoints, m_Team2AILookoutPoints;
    std::vector<Ref<SceneObject>> m_RespawnObjects; // movable objects that return to their original positions when the field is reset
    ParticleList::ParticleSystems m_RespawnObjectsParticle = ParticleList::ParticleSystems::NONE;

    std::vector<Vector3> m_RespawnObjectOriginalPositions;
    std::vector<Ref<SceneObject>> m_Balls;
    size_t m_BallsScoredCount = 0; // since all balls were last spawned

    CLASS(MuricanGameState, TeamBallGameState, m_Ball, m_BallMaterials, m_BallSpawner, m_Team1Goal, m_Team2Goal, m_Team1AILookoutPoints,
          m_Team2AILookoutPoints, m_RespawnObjects, m_RespawnObjectsParticle)
};
