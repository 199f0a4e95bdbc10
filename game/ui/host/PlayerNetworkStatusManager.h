#pragma once
#include "engine/animation/Animator.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/SessionEvents.h"
#include "game/ui/shared/PlayerColored.h"
#include "game/ui/shared/UIConfirmationWindow.h"

// Shows on the television whose phone has connected or disconnected, and pauses the game while too few players are left.
class PlayerNetworkStatusManager : public FocusableUI {
public:
    bool ListenToKeysUpdate() override;
    void EnableNavigation() override;
    void DisableNavigation() override;

    // Called by its buttons
    void ShowHelp();
    void AskToRestart();

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnDestroy() override;

private:
    void OnPlayerWasAdded(const std::string& guid);
    void OnPlayerWasDisconnected(const std::string& guid);
    void OnPhoneAsksToJoin(const MyNetworkManager::PlayerIntroductionEvent& event);
    void ShowTakeover(const std::string& guid);
    void ToggleNoPlayersConnectedPanel(bool toggled, bool withPauseHandling, const std::string& textKey);
    void CloseRestartDialog();
    void RestartDialogDoneCallback(Ref<UIConfirmationWindow> window, bool confirm);
    void OnGameRestarted(const RestartFullGameStartedEvent&);

    Ref<SceneObject> PlayerAddedPanel, PlayerAITakeoverPanel, NoPlayersConnectedPanel;
    Ref<BriLocTextLocalizer> m_PlayerJoinedLabel, m_PlayerAITookOverLabel, m_NotEnoughPlayersLabel;
    std::vector<Ref<PlayerColoredGraphic>> m_PlayerJoinGraphicArray, m_PlayerDisconnectedGraphicArray;
    Ref<SceneObject> m_RestartButton, m_HelpButton; // the first returns to the living room, and is hidden there
    // Seconds for which a game without any connected phone is kept for its players, although others want to join. Then it ends.
    float m_AbandonedGameTimeout = 300;

    Ref<Animator> m_Animator;
    bool m_NoPlayersPanelToggled = false;
    double m_LastLoss = 0;                     // real time at which a phone was last disconnected
    Ref<UIConfirmationWindow> m_RestartDialog; // null while closed

    CLASS(PlayerNetworkStatusManager, FocusableUI, PlayerAddedPanel, PlayerAITakeoverPanel, NoPlayersConnectedPanel, m_PlayerJoinedLabel,
          m_PlayerAITookOverLabel, m_NotEnoughPlayersLabel, m_PlayerJoinGraphicArray, m_PlayerDisconnectedGraphicArray, m_RestartButton,
          m_HelpButton, m_AbandonedGameTimeout)
};
