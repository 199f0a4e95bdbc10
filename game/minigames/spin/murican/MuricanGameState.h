#pragma once
#include "game/framework/level/TeamBallGameState.h"
#include "game/level/spawns/SpawnManager.h"
#include "Murican.h"

class MuricanGoal;
class MuricanPlayer;

struct MuricanTeamIntroStarted : BRBaseEvent {}; // the teams stand on the field

// Brings the balls, counts the goals, and lets everybody begin anew when the last ball is in.
class MuricanGameState : public InLevel<TeamBallGameState, IMuricanSceneContextInjector> {
public:
    Ref<MuricanGoal> GetGoal(EPlayerTeam team) const { return team == EPlayerTeam::One ? m_Team1Goal : m_Team2Goal; }
    const std::vector<Ref<Transform>>& AILookoutPoints(EPlayerTeam team) const; // where one waits before the own goal
    const std::vector<Ref<SceneObject>>& Balls() const { return m_Balls; }      // those out of play are inactive

    bool IsInSavingZone(SceneObject& ball) const; // before a goal, whose team may clear it
    bool IsInResult() const { return IsInState(EGenericGameStates::GAME_RESULT) || IsInState(EGenericGameStates::ROUND_RESULT); }
    void ScoreTeam(const MuricanGoal& goal, Ref<MuricanPlayer> player, Ref<SceneObject> ball); // by a player who carries it, or the ball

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

    Ref<SceneObject> m_Ball;                    // each is a copy of it
    std::vector<Ref<Material>> m_BallMaterials; // dealt out to them in turn; none: they look alike
    Ref<SpawnManager> m_BallSpawner;
    Ref<MuricanGoal> m_Team1Goal, m_Team2Goal;
    std::vector<Ref<Transform>> m_Team1AILookoutPoints, m_Team2AILookoutPoints;
    std::vector<Ref<SceneObject>> m_RespawnObjects; // what can be pushed about: it is back in its place whenever all begin anew
    ParticleList::ParticleSystems m_RespawnObjectsParticle = ParticleList::ParticleSystems::NONE;

    std::vector<Vector3> m_RespawnObjectOriginalPositions;
    std::vector<Ref<SceneObject>> m_Balls;
    size_t m_BallsScoredCount = 0; // since all of them came

    CLASS(MuricanGameState, TeamBallGameState, m_Ball, m_BallMaterials, m_BallSpawner, m_Team1Goal, m_Team2Goal, m_Team1AILookoutPoints,
          m_Team2AILookoutPoints, m_RespawnObjects, m_RespawnObjectsParticle)
};
