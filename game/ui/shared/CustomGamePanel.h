#pragma once
#include "ControlUIItem.h"
#include "engine/ui/Fades.h"
#include "game/session/EnabledGames.h"
#include "PadNavigation.h"
#include "ScrollWidgets.h"

// A button for one of the games to choose from.
class ControlUIGameGroupButton : public BRGameObject {
public:
    Delegate<Ref<ControlUIGameGroupButton>> OnButtonClicked;

    void SetGame(const MiniGame& game);
    const std::string& LevelName() const { return m_LevelName; }
    Ref<Button> GameButton() const { return m_GameButton; }
    Ref<::FocusingSelectable> FocusingSelectable() const { return m_FocusingSelectable; }

    void OnCreate() override;

private:
    void OnClicked() { OnButtonClicked(this); }

    Ref<::FocusingSelectable> m_FocusingSelectable;
    Ref<Button> m_GameButton;
    Ref<Image> m_LevelIcon, m_Card;
    Ref<BriLocTextLocalizer> m_GameTitle;

    std::string m_LevelName;

    CLASS(ControlUIGameGroupButton, BRGameObject, m_FocusingSelectable, m_GameButton, m_LevelIcon, m_Card, m_GameTitle)
};

// A slot in the queue. Holding it removes its game.
class ControlUIGameButton : public ControlUIButton {
public:
    void SetGame(ETheme theme, const std::string& level);
    void ToggleVisibility(bool visible); // true: filled, false: empty
    bool IsVisible() const;

protected:
    void AdjustInteractivity(bool) override {} // it looks filled or empty, never disabled

private:
    Ref<SceneObject> m_EmptyContent, m_FullContent;
    Ref<Image> m_ThemeRingImage, m_ThemeDecalImage, m_LevelIconImage;

    CLASS(ControlUIGameButton, ControlUIButton, m_EmptyContent, m_FullContent, m_ThemeRingImage, m_ThemeDecalImage, m_LevelIconImage)
};

// Asks for the theme of the chosen game. Stays open after a choice, so that players can queue the game in several themes.
class ControlUICustomThemeSelectPanel : public BRGameObject {
public:
    struct ThemeButton {
        ETheme Theme = ETheme::UNIVERSAL;
        Ref<Button> Button;
        RECORD(Theme, Button)
    };

    Delegate<std::string> ThemeClicked; // item ID, such as "Add_JUNGLE_Pong"
    Delegate<> OnClosed;

    void Show(const MiniGame& game);
    void Hide();
    void HideAtOnce();
    void HandleCancel(); // closes the help if it is open, otherwise the panel
    void ToggleHelp();
    void AddTheme(ETheme theme);
    Ref<Selectable> LowestButton() const { return m_LowestButton; } // the visible button directly above the queue

    void OnCreate() override;

private:
    void SetUsable(bool usable);

    Ref<WidgetGroup> m_Canvas;
    Ref<Image> m_LevelIcon;
    Ref<BriLocTextLocalizer> m_GameTitle, m_LevelDescriptionLabel;
    Ref<SceneObject> m_HelpContent;
    Ref<Button> m_BackgroundButton, m_HelpButton;
    Ref<Button> m_CloseButton, m_GameIconButton; // for touch; m_GameIconButton also toggles the help
    std::vector<ThemeButton> m_ThemeButtons;

    std::string m_LevelName;
    Ref<Button> m_LowestButton;
    Tween m_FadeTween;
    bool m_IsFadingOut = false;
    Navigation m_HelpNavigation; // links of m_HelpButton, restored when the help closes

    CLASS(ControlUICustomThemeSelectPanel, BRGameObject, m_Canvas, m_LevelIcon, m_GameTitle, m_LevelDescriptionLabel, m_HelpContent,
          m_BackgroundButton, m_HelpButton, m_CloseButton, m_GameIconButton, m_ThemeButtons)
};

// The panel on which players put together their own list of games: all games above, the queue below. It only shows the queue, which is
// stored on the host.
class ControlUICustomGamePanel : public BRGameObject {
public:
    void InitIfNot();
    void UpdateCustomGames(const std::vector<std::string>& gameKeys, bool forceRefresh); // keys such as "JUNGLE_Pong"
    void HandleCancel() { m_ThemeSelectPanel->HandleCancel(); }
    bool IsAsking() const { return m_ThemeSelectPanel->object->IsActive(); } // whether the theme chooser is open

    void OnCreate() override;
    void OnEnable() override;
    void OnFirstFrame() override;
    void OnDisable() override;

private:
    void MakeGames();
    void MakeQueue();
    void ShowInQueue(ControlUIGameButton& slot, const std::string& gameKey, int occurrence);
    void OnGameGroupClicked(Ref<ControlUIGameGroupButton> game);
    void OnThemeAdded(const std::string& buttonId);
    void OnThemeClosed();
    void OnClientQueueScrolled() { m_UserHasScrolled = true; }
    void HandleQueueUpdate(int gamesInQueue);
    bool IsQueueSelected() const;

    // Gamepad navigation
    Ref<Selectable> Game(size_t index) const; // null if there are fewer games
    void SetupInitialNavigation();
    void SetupNavigationForAvailableGamesList();
    void SetupReadingOrder();
    void SetupLinksForAvailableAndAddedGames(bool toggled);
    void SetupContainerNavigation();
    void SetupMaxGamesReached(bool hasMaxGames);
    void SetupPlayButtonNavigation(bool toggled);
    void LeadUpFromQueue(const Ref<Selectable>& to);

    Ref<SceneObject> m_BackButtonHolder, m_PlayButtonHolder;
    Ref<ControlUIGameGroupButton> m_AddCustomGameButtonTemplate;
    Ref<ControlUIGameButton> m_RemoveCustomGameButtonTemplate;
    Ref<ControlUICustomThemeSelectPanel> m_ThemeSelectPanel;
    Ref<SceneObject> m_QueueFullOverlay, m_QueueFullLowerLabel; // the label is shown only on phones
    Ref<BriLocTextLocalizer> m_Note;                            // explains what to do with the queue
    std::vector<Ref<ScrollBar>> m_ScrollBars;
    Ref<UIDragHandler> m_QueueDragger;
    int m_GameRows = 2;

    bool m_Initialized = false;
    Ref<ControlUI> m_ControlUI;
    std::vector<Ref<ControlUIGameGroupButton>> m_AddedCustomGameButtons;
    std::vector<Ref<ControlUIGameButton>> m_RemoveCustomGameButtons;
    Ref<Selectable> m_BackButton, m_PlayButton;
    Ref<SceneObject> m_selectedObject; // selection to restore when the theme chooser closes
    bool m_hasMaxGamesSelected = false;
    bool m_UserHasScrolled = false; // true: the queue keeps its scroll position until this player adds a game

    CLASS(ControlUICustomGamePanel, BRGameObject, m_BackButtonHolder, m_PlayButtonHolder, m_AddCustomGameButtonTemplate,
          m_RemoveCustomGameButtonTemplate, m_ThemeSelectPanel, m_QueueFullOverlay, m_QueueFullLowerLabel, m_Note, m_ScrollBars,
          m_QueueDragger, m_GameRows)
};

// An entry of a snapping list. Its buttons are enabled only while it is in focus.
class CustomGameScrollItem : public ScrollSnapItem {
public:
    Delegate<bool> OnFocusChanged;

    void ItemFocused(bool instant) override { SetButtons(true, instant); }
    void ItemDefocused(bool instant) override { SetButtons(false, instant); }
    void ToggleContentVisibility(bool toggled) override { m_ContentPanel->SetActive(toggled); }

private:
    void SetButtons(bool usable, bool instant);

    std::vector<Ref<WidgetGroup>> m_ThemeButtons;
    Ref<SceneObject> m_ContentPanel;

    std::vector<Tween> m_TweenAnimations;

    CLASS(CustomGameScrollItem, ScrollSnapItem, m_ThemeButtons, m_ContentPanel)
};
