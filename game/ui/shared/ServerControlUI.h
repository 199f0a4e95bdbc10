#pragma once
#include "ControlUI.h"
#include "CustomGameQueue.h"
#include "engine/ui/Canvas.h"
#include "game/audio/AudioHelper.h"
#include "game/net/NetworkEvent.h"
#include "WindowFocusManager.h"

// The television's menu. What players hold here or on their phones acts here and nowhere else, and all phones show what it shows.
class ServerControlUI : public FocusableUI {
public:
    static Ref<ServerControlUI> Instance() { return s_Instance; }

    void SetVisible(bool visible, const std::string& panelName = ""); // with a name: on that panel
    void ShowPanel(const std::string& panelName);
    const std::string& CurrentPanelName() const { return m_CurrentPanelName; }
    void SetControlItemInteractable(const std::string& panelName, const std::string& itemId, bool interactable);
    void RefreshPlayers();
    void RefreshPlayersAndSetState();
    void UpdateControlState(); // tells the phones

    void AddCustomGame(const std::string& gameKey);
    void RemoveCustomGame(const std::string& gameId);
    void ClearCustomGames();

    void EnableNavigation() override;
    void DisableNavigation() override;
    bool ListenToKeysUpdate() override;
    bool ListensToCancel() const; // the pad's way back, within a panel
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

    // The pad, and a mouse
    void OnItemAdded(Ref<ControlUIItem> item);
    void RaiseQZ5ControllerSubmitEvent(const Ref<SceneObject>& selected, bool keyDown);
    void RaiseQZ5ControllerCancelEvent();
    void SaveQZ5PressedNavigation(const Ref<Selectable>& pressed);
    void RestoreQZ5PressedNavigation();

    static inline Ref<ServerControlUI> s_Instance;

    Ref<SceneObject> m_ControlUIPrefab;
    Ref<Transform> m_UIControlParent;
    Ref<Group> m_CanvasGroup;

    Ref<ControlUI> m_ControlUI;
    std::string m_CurrentPanelName;
    CustomGameQueue m_SelectedCustomGames;
    AudioClipHandle m_FillSound;                // of the pad
    Ref<SceneObject> m_LastQz5SelectedGO;       // where the pad was when the focus went elsewhere
    Ref<Selectable> m_LastQz5PressedSelectable; // is held: the pad cannot move away meanwhile
    Navigation m_PressedBtnNavigation;

    CLASS(ServerControlUI, FocusableUI, m_ControlUIPrefab, m_UIControlParent, m_CanvasGroup)
};
