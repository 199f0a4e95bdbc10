#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "GameStateBase.h"

class SpawnManager;
struct TutorialAnimationSetup;

// Leads the tutorial of a control mechanic: everybody goes through a short course, and nobody wins. It ends when all who hold a phone have
// reached the end, and gives them the stars that they picked up on the way.
class TutorialGameStateBase : public GameStateBase {
public:
    int StarsGained(const ServerPlayer& player) const; // since it began

protected:
    void OnStartLevel() override;
    Routine OnEnterGameplayStateCR(FSMState* fromState) override;

    virtual void StartTutorial(); // only the first call counts
    virtual void EndTutorialForPlayer(Ref<ServerPlayer> player);
    virtual void SetBlur(bool enabled);
    virtual void SetActionButtonEnable(bool enabled);
    void DisplayTutorialAnimation(const TutorialAnimationSetup* setup); // in place of the one that is shown; none: only that goes
    void HideAnyTutorialAnimation(bool destroyImmediately);

    void SpawnStars();
    void CheckForFinishingTutorial();

private:
    void OnTutorialFinished(const TutorialFinishedEvent& event);
    void OnPlayerAIToggled(const PlayerAIToggledEvent& event);
    bool CountComputerPlayers() const;
    bool MustFinish(const ServerPlayer& player) const;
    bool HasFinished(const Ref<ServerPlayer>& player) const;
    Routine EndTutorialCR();

    Ref<SpawnManager> m_StarSpawnManager; // none: there are no stars
    int32_t m_StarSpawnCount = 1;
    Ref<Animator> m_ComingGoal; // moves the goal to those who do not get there: nobody keeps the others waiting for ever
    Sounds m_PlayerEndTutorialSound = Sounds::NONE;

    bool m_StartedTutorial = false, m_EndCoroutineStarted = false;
    std::vector<Ref<ServerPlayer>> m_PlayersFinishedTuturial; // in that order
    std::map<std::string, int> m_preTutorialStars;            // by player

    CLASS(TutorialGameStateBase, GameStateBase, m_StarSpawnManager, m_StarSpawnCount, m_ComingGoal, m_PlayerEndTutorialSound)
};

// Explains something in a level that is played for practice; switches itself off in all others.
class TutorialBase : public BRFiniteStateMachine, public ISceneContextInjector {
public:
    void OnCreate() override;

protected:
    virtual void StartGame() {}
    void SetBlur(bool enabled);
    void StartSlowMo(float duration, float timeFactor, bool blurEnabled); // real seconds
    void StopSlowMo(bool blurDisable);

private:
    void OnStartGame(const SceneLoader::StartGameEvent& event);

    CLASS(TutorialBase, BRFiniteStateMachine)
};
