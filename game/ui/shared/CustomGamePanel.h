#pragma once
#include "ControlUIItem.h"
#include "engine/ui/Fades.h"
#include "game/session/EnabledGames.h"
#include "PadNavigation.h"
#include "ScrollWidgets.h"

// A game to pick from.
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

// A place in the queue. Held, it gives its game back.
class ControlUIGameButton : public ControlUIButton {
public:
    void SetGame(ETheme theme, const std::string& level);
    void ToggleVisibility(bool visible); // filled or empty
    bool IsVisible() const;

protected:
    void AdjustInteractivity(bool) override {} // it looks filled or empty, not locked

private:
    Ref<SceneObject> m_EmptyContent, m_FullContent;
    Ref<Image> m_ThemeRingImage, m_ThemeDecalImage, m_LevelIconImage;

    CLASS(ControlUIGameButton, ControlUIButton, m_EmptyContent, m_FullContent, m_ThemeRingImage, m_ThemeDecalImage, m_LevelIconImage)
};

// Asks in which theme the picked game shall be played. It stays open, so one game can be queued in several.
class ControlUICustomThemeSelectPanel : public BRGameObject {
public:
    struct ThemeButton {
        ETheme Theme = ETheme::UNIVERSAL;
        Ref<Button> Button;
        RECORD(Theme, Button)
    };

    Delegate<std::string> ThemeClicked; // "Add_JUNGLE_Pong"
    Delegate<> OnClosed;

    void Show(const MiniGame& game);
    void Hide();
    void HideAtOnce();
    void HandleCancel(); // closes its help first
    void ToggleHelp();
    void AddTheme(ETheme theme);
    Ref<Selectable> LowestButton() const { return m_LowestButton; } // of those that are offered; above the queue

    void OnCreate() override;

private:
    void SetUsable(bool usable);

    Ref<Group> m_Canvas;
    Ref<Image> m_LevelIcon;
    Ref<BriLocTextLocalizer> m_GameTitle, m_LevelDescriptionLabel;
    Ref<SceneObject> m_HelpContent;
    Ref<Button> m_BackgroundButton, m_HelpButton;
    Ref<Button> m_CloseButton, m_GameIconButton; // for fingers; the second one helps too
    std::vector<ThemeButton> m_ThemeButtons;

    std::string m_LevelName;
    Ref<Button> m_LowestButton;
    Tween m_FadeTween;
    bool m_IsFadingOut = false;
    Navigation m_HelpNavigation; // given back when the help closes

    CLASS(ControlUICustomThemeSelectPanel, BRGameObject, m_Canvas, m_LevelIcon, m_GameTitle, m_LevelDescriptionLabel, m_HelpContent,
          m_BackgroundButton, m_HelpButton, m_CloseButton, m_GameIconButton, m_ThemeButtons)
};

// The panel on which players put their own list of games together: all games above, the queue below. It only shows the queue; the host has
// it.
class ControlUICustomGamePanel : public BRGameObject {
public:
    void InitIfNot();
    void UpdateCustomGames(const std::vector<std::string>& gameKeys, bool forceRefresh); // "JUNGLE_Pong"
    void HandleCancel() { m_ThemeSelectPanel->HandleCancel(); }
    bool IsAsking() const { return m_ThemeSelectPanel->object->IsActive(); } // for a theme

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

    // Where the pad goes
    Ref<Selectable> Game(size_t index) const; // none when there are fewer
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
    Ref<SceneObject> m_QueueFullOverlay, m_QueueFullLowerLabel; // the second one only on phones
    Ref<BriLocTextLocalizer> m_Note;                            // what to do with the queue
    std::vector<Ref<ScrollBar>> m_ScrollBars;
    Ref<UIDragHandler> m_QueueDragger;
    int m_GameRows = 2;

    bool m_Initialized = false;
    Ref<ControlUI> m_ControlUI;
    std::vector<Ref<ControlUIGameGroupButton>> m_AddedCustomGameButtons;
    std::vector<Ref<ControlUIGameButton>> m_RemoveCustomGameButtons;
    Ref<Selectable> m_BackButton, m_PlayButton;
    Ref<SceneObject> m_selectedObject; // when the theme chooser was opened
    bool m_hasMaxGamesSelected = false;
    bool m_UserHasScrolled = false; // the queue; until the next pick it stays where the player wants it

    CLASS(ControlUICustomGamePanel, BRGameObject, m_BackButtonHolder, m_PlayButtonHolder, m_AddCustomGameButtonTemplate,
          m_RemoveCustomGameButtonTemplate, m_ThemeSelectPanel, m_QueueFullOverlay, m_QueueFullLowerLabel, m_Note, m_ScrollBars,
          m_QueueDragger, m_GameRows)
};

// An entry of a snapping list whose buttons can be used while it is in focus.
class CustomGameScrollItem : public ScrollSnapItem {
public:
    Delegate<bool> OnFocusChanged;

    void ItemFocused(bool instant) override { SetButtons(true, instant); }
    void ItemDefocused(bool instant) override { SetButtons(false, instant); }
    void ToggleContentVisibility(bool toggled) override { m_ContentPanel->SetActive(toggled); }

private:
    void SetButtons(bool usable, bool instant);

    std::vector<Ref<Group>> m_ThemeButtons;
    Ref<SceneObject> m_ContentPanel;

    std::vector<Tween> m_TweenAnimations;

    CLASS(CustomGameScrollItem, ScrollSnapItem, m_ThemeButtons, m_ContentPanel)
};
