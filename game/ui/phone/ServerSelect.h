#pragma once
#include "game/net/GubboClientSceneContext.h"
#include "game/platform/CompanionDiscovery.h"
#include "game/ui/shared/WindowFocusManager.h"

struct UserExitedIntroScreenEvent : BRBaseEvent {}; // the player has left the introduction

// Connects the phone to a television: finds one in the home network automatically, lets the player choose among several or type an address,
// and says so if there is none. One of its panels is shown at a time.
class ServerSelect : public FocusableUI, public IGubboClientSceneContextInjector {
public:
    bool ShouldSearchServersAfterConnectFail = false; // the next failure starts a search instead of showing "not found"

    void ShowFirstRun() { ShowPanel(m_FirstRunPanel); }
    void ShowStartPanel() { ShowPanel(m_StartPanel); }
    void ShowIPSetupPanel();
    void ShowServerNotFound();
    void ShowSofaFull() { ShowPanel(m_FullPanel); } // and reconnects until a place is free
    void ShowSelectionPanel(std::vector<QZ5CompanionDiscoveryManager::ServerInfo> servers);

    void SetIPToJoin(const std::string& ip);
    bool JoinIP(bool playSound);                          // false if the address is invalid
    static std::string GetIPAddress(std::string_view ip); // "192.168.1.20 x" gives "192.168.1.20"; empty if there is none

    // Buttons
    void OnFirstRunExitPressed();
    void SearchForGames() { ShowPanel(m_SearchingPanel); }
    void CustomSetupPressed();
    void CustomIPConnectPressed();
    void NotFoundRetryPressed();
    void NotFoundHelpPressed();
    void GoBackPressed(bool withSound);
    bool AsksForAddress() const { return m_CustomIPPanel->OwnActive(); }

    bool ListenToKeysUpdate() override;
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFirstFrame() override;

private:
    using Discovery = QZ5CompanionDiscoveryManager;

    void ShowPanel(const Ref<SceneObject>& panel);
    void OnDiscoveryInitalized(Discovery::InitializationResult result);
    void DiscoveryFinished(Discovery::NotificationType type, std::vector<Discovery::ServerInfo> servers);
    void StartDiscovery();
    void SaveIP(const std::string& ip);
    void Choose(const std::string& ip);
    void ExitIntro();

    Ref<SceneObject> m_FirstRunPanel, m_StartPanel, m_SearchingPanel, m_NotFoundPanel, m_CustomIPPanel, m_SelectionPanel, m_ConnectingPanel,
        m_FullPanel;
    Ref<SceneObject> m_PanelsBackButton;
    Ref<InputField> m_CustomIPInputField;
    Ref<SceneObject> m_SelectionPanelContent, buttonPrefab; // the list of televisions, and the template of its rows
    float m_ButtonPreferredHeight = 400;

    std::string m_DirectIPToJoin;
    bool m_DiscoveryInitialized = false;

    CLASS(ServerSelect, FocusableUI, m_FirstRunPanel, m_StartPanel, m_SearchingPanel, m_NotFoundPanel, m_CustomIPPanel, m_SelectionPanel,
          m_ConnectingPanel, m_FullPanel, m_PanelsBackButton, m_CustomIPInputField, m_SelectionPanelContent, buttonPrefab,
          m_ButtonPreferredHeight)
};
