#pragma once
#include "ControlUIItem.h"
#include "CustomGameQueue.h"

class ControlUICustomGamePanel;

// Marks the panel on which the strength of survival is chosen, and says how the next one opens while there is one.
class SurvivalDifficultyPanel : public BRGameObject {
public:
    void OnFrame() override;

private:
    Ref<SceneObject> m_HowToOpen;

    CLASS(SurvivalDifficultyPanel, BRGameObject, m_HowToOpen)
};

// The menu that stands on the television and on every phone: a set of panels, of which one is shown, and the holds of all players on it.
// It knows no network. Both halves call the same: the host for whoever pressed, a phone for its own player.
class ControlUI : public BRGameObject {
public:
    static constexpr const char* CONTROLLER_GUID = "-1"; // the console's pad, as a player
    static constexpr size_t k_MaxGameCount = CustomGameQueue::most;

    Delegate<std::string, std::string, bool> OnButtonPressed; // item, player, instant: it acts now
    Delegate<> OnAllButtonProgressCleared;
    Delegate<Ref<ControlUIItem>> OnControlItemAdded;

    // Panels
    void ShowPanel(const std::string& panelName); // another one than now ends all holds; an unknown one shows nothing
    const std::string& PanelId() const { return m_CurrentPanelId; }
    Ref<ControlUICustomGamePanel> CustomGamePanel() const { return m_CustomGamePanel; }
    std::string CustomGamePanelName() const;
    std::string SurvivalDifficultyPanelName() const;

    // Items
    void AddItem(Ref<ControlUIItem> item);
    const std::vector<Ref<ControlUIItem>>& Items() const { return m_Items; }
    void DisableEnableControlItems(const std::vector<std::string>& itemIdsToDisable); // of this panel; all others can be used
    std::vector<std::string> GetDisabledControlIds() const;                           // of this panel, without queued games
    bool HasSomethingToPress() const;                                                 // on this panel
    void SetControlItemInteractable(const std::string& panelName, const std::string& itemId, bool interactable);

    // Players and their holds
    void RefreshPlayers(const std::vector<PlayerInfo>& players, bool forceRebuild);
    void SetControlValue(const std::string& playerGuid, const std::string& itemId, float value, bool instant); // 1 pressed, 0 let go
    void PressControl(const std::string& itemId, const std::string& playerGuid) { OnButtonPressed(itemId, playerGuid, false); }
    bool IsHolding(const std::string& playerGuid) const { return m_Presses.contains(playerGuid); }
    void EndHold(const std::string& playerGuid); // its progress is gone
    void EndHoldsOn(const ControlUIItem& item);
    void CleanAllProgress();

    void OnCreate() override;

private:
    struct PressProgress {
        Ref<ControlUIButton> ActiveButton;
        RoutineHandle Coroutine; // fills, or runs back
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
    std::vector<Ref<ControlUIItem>> m_Items; // in the order in which they came
    std::vector<PlayerInfo> m_CurrentPlayerInfos;
    std::map<std::string, PressProgress> m_Presses; // by player: each holds one button at most

    CLASS(ControlUI, BRGameObject, m_ButtonPrefab, m_BackButtonPrefab, m_PlayButtonPrefab, m_BreathingButtonPrefab, m_CustomGamePanel,
          m_SurvivalDifficultyPanel)
};

// Stands for a button in a panel's file, and puts the button in its own place when the panel is shown for the first time. What lies on it
// lies on the button then.
class ControlUIButtonContainer : public BRGameObject {
public:
    enum class Type { Normal, Back, Play, NormalWithBreathing };

    bool InteractableAtStart = true;

    const std::string& ControlId() const { return m_ControlId; }

    void OnCreate() override;

private:
    Ref<ControlUIButton> MakeButton(const ControlUI& menu) const;

    std::string m_ControlId;
    std::string m_TitleKey, m_TextKey; // the second one stands below the title, where there is room
    Ref<Sprite> m_Icon, m_IconDisabled;
    Color m_Tint, m_ImageTint; // of the title and of the button
    Type m_ButtonType = Type::Normal;
    bool m_HideForE3 = false;
    float m_CustomPressTime = 0; // seconds; 0: as usual for the type

    CLASS(ControlUIButtonContainer, BRGameObject, m_ControlId, m_TitleKey, m_TextKey, m_Icon, m_IconDisabled, m_Tint, m_ImageTint,
          m_ButtonType, m_HideForE3, m_CustomPressTime, InteractableAtStart)
};
