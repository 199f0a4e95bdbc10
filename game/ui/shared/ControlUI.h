#pragma once
#include "ControlUIItem.h"
#include "CustomGameQueue.h"

class ControlUICustomGamePanel;

// Marks the panel for choosing the survival difficulty. Shows how to unlock the next difficulty while one is locked.
class SurvivalDifficultyPanel : public BRGameObject {
public:
    void OnFrame() override;

private:
    Ref<SceneObject> m_HowToUnlock;

    CLASS(SurvivalDifficultyPanel, BRGameObject, m_HowToUnlock)
};

// The menu on the television and on every phone: a set of panels, one of which is shown, and the button that each player is holding.
// Contains no network code. The host and the phones call the same functions: the host for every player, a phone for its own player.
class ControlUI : public BRGameObject {
public:
    static constexpr const char* CONTROLLER_GUID = "-1"; // player GUID of the console's gamepad
    static constexpr size_t k_MaxGameCount = CustomGameQueue::most;

    Delegate<std::string, std::string, bool> OnButtonPressed; // item ID, player GUID, whether it was pressed without a hold
    Delegate<> OnAllButtonProgressCleared;
    Delegate<Ref<ControlUIItem>> OnControlItemAdded;

    // Panels
    void ShowPanel(const std::string& panelName); // changing the panel ends all holds; an unknown name hides all panels
    const std::string& PanelId() const { return m_CurrentPanelId; }
    Ref<ControlUICustomGamePanel> CustomGamePanel() const { return m_CustomGamePanel; }
    std::string CustomGamePanelName() const;
    std::string SurvivalDifficultyPanelName() const;

    // Items
    void AddItem(Ref<ControlUIItem> item);
    const std::vector<Ref<ControlUIItem>>& Items() const { return m_Items; }
    void DisableEnableControlItems(const std::vector<std::string>& itemIdsToDisable); // on the current panel; enables all others
    std::vector<std::string> GetDisabledControlIds() const;                           // on the current panel, except queued games
    bool HasSomethingToPress() const;                                                 // on the current panel
    void SetControlItemInteractable(const std::string& panelName, const std::string& itemId, bool interactable);

    // Players and their holds
    void RefreshPlayers(const std::vector<PlayerInfo>& players, bool forceRebuild);
    void SetControlValue(const std::string& playerGuid, const std::string& itemId, float value, bool instant); // 1 pressed, 0 released
    void PressControl(const std::string& itemId, const std::string& playerGuid) { OnButtonPressed(itemId, playerGuid, false); }
    bool IsHolding(const std::string& playerGuid) const { return m_Presses.contains(playerGuid); }
    void EndHold(const std::string& playerGuid); // resets its progress too
    void EndHoldsOn(const ControlUIItem& item);
    void CleanAllProgress();

    void OnCreate() override;

private:
    struct PressProgress {
        Ref<ControlUIButton> ActiveButton;
        RoutineHandle Coroutine; // fills the progress, or runs it back
    };
    void SetButtonDown(const std::string& playerGuid, const Ref<ControlUIButton>& button);
    void SetButtonUp(const std::string& playerGuid, const std::string& itemId);
    Routine AnimateButtonProgress(std::string playerGuid, Ref<ControlUIButton> button);
    Routine AnimateButtonProgressBack(std::string playerGuid, Ref<ControlUIButton> button);

    friend class ControlUIButtonContainer;
    Ref<SceneObject> m_ButtonPrefab, m_BackButtonPrefab, m_PlayButtonPrefab, m_BreathingButtonPrefab;
    Ref<ControlUICustomGamePanel> m_CustomGamePanel;
    Ref<SurvivalDifficultyPanel> m_SurvivalDifficultyPanel;

    std::map<std::string, Ref<SceneObject>> m_PanelDict;
    std::string m_CurrentPanelId;
    Ref<SceneObject> m_CurrentPanel;
    std::vector<Ref<ControlUIItem>> m_Items; // in the order in which they were added
    std::vector<PlayerInfo> m_CurrentPlayerInfos;
    std::map<std::string, PressProgress> m_Presses; // by player: each holds one button at most

    CLASS(ControlUI, BRGameObject, m_ButtonPrefab, m_BackButtonPrefab, m_PlayButtonPrefab, m_BreathingButtonPrefab, m_CustomGamePanel,
          m_SurvivalDifficultyPanel)
};

// Placeholder for a button in a panel's file. When the panel is first shown, the placeholder creates the button at its own position, moves
// its children to the button, and destroys itself.
class ControlUIButtonContainer : public BRGameObject {
public:
    enum class Type { Normal, Back, Play, NormalWithBreathing };

    bool InteractableAtStart = true;

    const std::string& ControlId() const { return m_ControlId; }

    void OnCreate() override;

private:
    Ref<ControlUIButton> MakeButton(const ControlUI& menu) const;

    std::string m_ControlId;
    std::string m_TitleKey, m_TextKey; // m_TextKey is shown below the title, on buttons that have room for it
    Ref<Sprite> m_Icon, m_IconDisabled;
    Color m_Tint, m_ImageTint; // colours of the title and of the button
    Type m_ButtonType = Type::Normal;
    bool m_HideForE3 = false;
    float m_CustomPressTime = 0; // seconds; 0: default of the button type

    CLASS(ControlUIButtonContainer, BRGameObject, m_ControlId, m_TitleKey, m_TextKey, m_Icon, m_IconDisabled, m_Tint, m_ImageTint,
          m_ButtonType, m_HideForE3, m_CustomPressTime, InteractableAtStart)
};
