#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TeamBallGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/minigames/tug/TugNTugAI.h"
#include "game/ui/host/UIServerGeneric.h"

class PongGameState;

// The values to tune are in `content/settings/Rules/Pong.yaml`.
class PongRules : public TugNTugRules {
public:
    static constexpr const char* LevelName = "Pong";
    static Ref<PongRules> Instance() { return RulesOfLevel<PongRules>(); }

    int MaxAngleDeviationOnLaunch = 30; // degrees to either side of the direction to the goal

    CLASS(PongRules, TugNTugRules, MaxAngleDeviationOnLaunch)
};

class PongServerSceneContext : public MinigameSceneContext<PongRules, PongGameState, ServerTeamPlayerManager, UIServerGameSpecific,
                                                           MinigameCameraBase, TugNTugServerSceneContext> {
public:
    Ref<::PongRules> PongRules() { return SpecificRules(); }

    CLASS(PongServerSceneContext, TugNTugServerSceneContext)
};
struct IPongSceneContextInjector {
    Ref<PongServerSceneContext> pongSceneContext;
};

// Serves one ball at a time, and gives a point for each that ends in a goal.
class PongGameState : public InLevel<TeamBallGameState, IPongSceneContextInjector> {
public:
    const std::vector<Ref<SceneObject>>& Goals() const { return m_Goals; }
    Ref<SceneObject> Ball() const { return m_Ball; } // in play, or null

    // Call this when a ball is out of play: it is in a goal, or was caught (team `None`) and is served again at once from the
    // same shield. Returns false, and does nothing, while the previous call is still being handled.
    bool GoalNotify(EPlayerTeam teamToScore, Ref<SceneObject> ball, const std::string& nextSpawner);

    void OnCreate() override;

protected:
    Routine OnEnterGameplayStateCR(FSMState* fromState) override;
    void OnGameTimerFinished() override;
    void FinishGameTimer() override { StartRoutine(FinishAfterLastGoalCR()); }

private:
    void OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event);
    Routine GoalNotifyCo(EPlayerTeam teamToScore, Ref<SceneObject> ball, std::string nextSpawner);
    void ProcessScoring(EPlayerTeam teamToScore, const SceneObject& ball);
    Routine ShowLastGoalCR(EPlayerTeam scorers);
    Routine FinishAfterLastGoalCR();
    void CallToCheer(EPlayerTeam scorers) const;
    Routine SpawnBall(std::string spawner);
    void TakeHold() const;
    static void SpawnEvent(const std::string& spawner);

    std::vector<Ref<SceneObject>> m_Goals;
    FloatingAnnouncementType m_GoalAnnouncement = FloatingAnnouncementType::TeamGoalScore;

    Ref<SceneObject> m_Ball; // in play
    RoutineHandle m_ScoringCR, m_LastGoalCR;

    CLASS(PongGameState, TeamBallGameState, m_Goals, m_GoalAnnouncement)
};

// Has two intervals between random presses: m_RandomTimePress beside a human partner, m_RandomTimePressWithHuman beside an AI partner.
class PongAI : public TugNTugAI {
protected:
    RandomSpan RandomPause() const override { return IsPairedWithHuman() ? m_RandomTimePress : m_RandomTimePressWithHuman; }

private:
    RandomSpan m_RandomTimePressWithHuman; // seconds; used beside an AI partner: the name is misleading, not the condition

    CLASS(PongAI, TugNTugAI, m_RandomTimePressWithHuman)
};
