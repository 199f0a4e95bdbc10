#pragma once
#include "game/framework/players/ServerPlayer.h"
#include "GameStateBase.h"

class SpawnManager;
struct TutorialAnimationSetup;

// Game state for the tutorial of a control mechanic: every player completes a short course, and nobody wins. It ends when all players with
// a connected phone have reached the end. Their phones then show the stars that they collected on the way.
class TutorialGameStateBase : public GameStateBase {
public:
    int StarsGained(const ServerPlayer& player) const; // since the tutorial began

protected:
    void OnStartLevel() override;
    Routine OnEnterGameplayStateCR(FSMState* fromState) override;

    virtual void StartTutorial(); // only the first call has an effect
    virtual void EndTutorialForPlayer(Ref<ServerPlayer> player);
    virtual void SetBlur(bool enabled);
    virtual void SetActionButtonEnable(bool enabled);
    void DisplayTutorialAnimation(const TutorialAnimationSetup* setup); // replaces the current animation; null only hides it
    void HideAnyTutorialAnimation(bool destroyImmediately);

    void SpawnStars();
    void CheckForFinishingTutorial();

private:
    void OnTutorialFinished(const TutorialFinishedEvent& event);
    void OnPlayerAIToggled(const PlayerAIToggledEvent& event);
    bool WaitsForAIPlayers() const;
    bool MustFinish(const ServerPlayer& player) const;
    bool HasFinished(const Ref<ServerPlayer>& player) const;
    Routine EndTutorialCR();

    Ref<SpawnManager> m_StarSpawnManager; // null: there are no stars
    int32_t m_StarSpawnCount = 1;
    Ref<Animator> m_ComingGoal; // moves the goal to players who don't reach it, so that the others don't wait for ever
    Sounds m_PlayerEndTutorialSound = Sounds::NONE;

    bool m_StartedTutorial = false, m_EndCoroutineStarted = false;
    std::vector<Ref<ServerPlayer>> m_PlayersFinishedTuturial; // in the order in which they finished
    std::map<std::string, int> m_preTutorialStars;            // by player GUID

    CLASS(TutorialGameStateBase, GameStateBase, m_StarSpawnManager, m_StarSpawnCount, m_ComingGoal, m_PlayerEndTutorialSound)
};

// Base class for explanations in a level that is played for practice. Disables itself in all other modes.
class TutorialBase : public BRFiniteStateMachine, public ISceneContextInjector {
public:
    void OnCreate() override;

protected:
    virtual void StartGame() {}
    void SetBlur(bool enabled);
    void StartSlowMo(float duration, float timeFactor, bool blurEnabled); // duration in real seconds
    void StopSlowMo(bool blurDisable);

private:
    void OnStartGame(const SceneLoader::StartGameEvent& event);

    CLASS(TutorialBase, BRFiniteStateMachine)
};
