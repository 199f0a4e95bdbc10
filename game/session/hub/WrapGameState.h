#pragma once
#include "game/framework/level/GameStateBase.h"
#include "game/session/FlowManager.h"
#include "game/session/GamePackMessage.h"
#include "game/ui/host/menus/UIHelpIntroduction.h"
#include "game/ui/shared/MenuEvents.h"
#include "game/ui/shared/WindowFocusManager.h"
#include "WrapServerSceneContext.h"

class AvatarItemAttacher;
class WrapOrangutan;

struct WrapPlayerDataPhotoUpdate : BRBaseEvent {}; // a phone has sent its photo

// Runs the living room: lets players join, starts what they choose as soon as everybody has a photo, and celebrates them afterwards.
class WrapGameState : public InLevel<GameStateBase, IWrapSceneContextInjector>, public ISelectableNavigation {
public:
    enum class EWrapGameState : uint8_t {
        WAITING_FOR_PLAYERS = static_cast<int>(HIGHEST) + 1,
        LOADING_SESSION, // players jump off the couch, then the first game loads
        CELEBRATION      // players enter one after the other, the winner last
    };
    using EPlayMode = FlowManager::EPlayMode;

    bool CanFinishRound() const override { return false; } // there are no rounds here

    bool ShouldHideAddedPlayers() const { return m_ShouldHideAddedPlayers; } // in survival mode, AI players get no seat
    bool CanStartGame() const;
    void StartGamePack(Ref<GamePack> pack);
    Routine StartMode(FlowManager::PlayModeSetup setup); // if a photo is missing, queues the request until everybody has one
    void ClearQueuedGame() { m_QueuedMode.reset(); }

    // For developers
    void StartAutoplay(); // plays every game, with AI players on all free seats
    void StartQuickplayMode();

    // Receives keyboard and gamepad input while no menu is open
    void EnableNavigation() override {}
    void DisableNavigation() override {}
    bool ListenToKeysUpdate() override;
    bool IsVisible() const override { return object->IsActive(); }

    void OnCreate() override;
    void OnDestroy() override;

protected:
    void OnStartLevel() override;

private:
    // Requests from players
    void OnGameSelected(const GubboGameSelectedEvent& event);
    void OnPackSelected(const GubboGamePackSelectedEvent& event);
    void OnBlitzSelected(const GubboRandomGamePackSelectedEvent&) { Begin({.Mode = EPlayMode::BLITZ}); }
    void OnBoardGame(const StartBoardGameEvent& event);
    void OnSurvival(const StartSurvivalModeEvent& event);
    void OnCustomGames(const StartCustomGameModeEvent& event);
    void Begin(FlowManager::PlayModeSetup setup) { StartRoutine(StartMode(std::move(setup))); }
    void ListenToShortcuts();

    // Events that may start or cancel a queued request
    void OnPhoto(const WrapPlayerDataPhotoUpdate&);
    void OnClearQueue(const WrapClearQueuedGameEvent&) { ClearQueuedGame(); }
    void OnSomebodyLeft();
    void BeginQueuedGame(); // does nothing while a player still has to take a photo
    void OnPhoneLost(const std::string& guid);
    void EndCelebrationWithoutPhones();

    // States
    Routine OnEnterWaitingForPlayer(FSMState* from);
    Routine ShowMenuWithoutCoverCR();
    void OnExitWaitingForPlayer(FSMState* to);
    void OnIntroFinished(const UIHelpIntroduction::FinishedHelpAndIntroEvent&);
    Routine OnEnterLoading(FSMState* from);
    Routine OnCelebrationEnter(FSMState* from);

    Routine TopupAIPlayers(int max);
    void FillEmptyPlayerData();
    Routine JumpOffCouchCR();

    Routine EnterByPlaceCR();
    Routine PlayDiscoMusicInCelebration(float delay);
    void OnCelebrationContinue(const CelebrationContinueEvent&) { EndCelebration(); }
    void EndCelebration();
    void ShowAfterSessionSlide();
    void OnAfterSessionSlideContinue(const AfterSessionSlideContinueEvent&);
    void OnSessionRestarts(const RestartFullGameStartedEvent&) { StopRoutines(); }

    Ref<Animator> m_Celebration; // animates the stage set; triggers: "Party" and "NoParty"
    Ref<WrapOrangutan> m_Orangutan;
    Ref<AvatarItemAttacher> m_TrophyPrefab; // for the winner of a board game

    std::optional<FlowManager::PlayModeSetup> m_QueuedMode; // waits until everybody has a photo
    bool m_IsOutroFinished = false;                         // everybody has jumped off the couch
    bool m_QuickMode = false;                               // the session starts without the jump off the couch
    bool m_ShouldHideAddedPlayers = false;

    CLASS(WrapGameState, GameStateBase, m_Celebration, m_Orangutan, m_TrophyPrefab)
};
