#pragma once
#include "ControlUI.h"
#include "CustomGameQueue.h"
#include "engine/ui/Canvas.h"
#include "game/audio/AudioHelper.h"
#include "game/net/NetworkEvent.h"
#include "WindowFocusManager.h"

// The television's menu. Items take effect only here, whether players hold them here or on their phones. All phones show the same panel.
class ServerControlUI : public FocusableUI {
public:
    static Ref<ServerControlUI> Instance() { return s_Instance; }

    void SetVisible(bool visible, const std::string& panelName = ""); // panelName: panel to show; empty: the current one
    void ShowPanel(const std::string& panelName);
    const std::string& CurrentPanelName() const { return m_CurrentPanelName; }
    void SetControlItemInteractable(const std::string& panelName, const std::string& itemId, bool interactable);
    void RefreshPlayers();
    void RefreshPlayersAndSetState();
    void UpdateControlState(); // sends the menu's state to the phones

    void AddCustomGame(const std::string& gameKey);
    void RemoveCustomGame(const std::string& gameId);
    void ClearCustomGames();

    void EnableNavigation() override;
    void DisableNavigation() override;
    bool ListenToKeysUpdate() override;
    bool ListensToCancel() const; // true: the gamepad's cancel button closes the theme chooser
    void OnCreate() override;
    void OnEnable() override;

private:
    void ShowCustomGames();

    // What items do
    void OnButtonPressed(const std::string& itemId, const std::string& playerGuid, bool instant);
    template<class Event>
    void HideAndRaise(const Event& event);
    void StartGame(bool isPractice);
    void StartSurvival(const std::string& strength, const std::string& playerGuid);
    void StartCustomGames();
    void StartPack(const std::string& name);

    // From phones
    void OnControl(const GubboControlEvent& event);
    void OnCustomGameAdded(const GubboCustomGameAddedEvent& event);
    void OnPlayersChanged(const std::string& guid);

    // Gamepad and mouse
    void OnItemAdded(Ref<ControlUIItem> item);
    void RaiseQZ5ControllerSubmitEvent(const Ref<SceneObject>& selected, bool keyDown);
    void RaiseQZ5ControllerCancelEvent();
    void SaveQZ5PressedNavigation(const Ref<Selectable>& pressed);
    void RestoreQZ5PressedNavigation();

    static inline Ref<ServerControlUI> s_Instance;

    Ref<SceneObject> m_ControlUIPrefab;
    Ref<Transform> m_UIControlParent;
    Ref<WidgetGroup> m_CanvasGroup;

    Ref<ControlUI> m_ControlUI;
    std::string m_CurrentPanelName;
    CustomGameQueue m_SelectedCustomGames;
    AudioClipHandle m_FillSound;                // plays while the gamepad holds an item
    Ref<SceneObject> m_LastQz5SelectedGO;       // selection to restore when the menu regains the focus
    Ref<Selectable> m_LastQz5PressedSelectable; // held now: until its release, its navigation links are disabled
    Navigation m_PressedBtnNavigation;

    CLASS(ServerControlUI, FocusableUI, m_ControlUIPrefab, m_UIControlParent, m_CanvasGroup)
};
