#pragma once
#include "game/foundation/ETheme.h"
#include "game/net/NetworkEvent.h"
#include "game/session/SessionEvents.h"
#include "game/ui/shared/UIConfirmationWindow.h"

class ServerOptionsUI;
class UIHelpIntroduction;

// "New in Survival: Tricky!"
class UISurvivalDifficultyUnlock : public Component {
public:
    void ShowUnlock(EDifficultyMode difficulty);
    void Hide();

private:
    Ref<SceneObject> m_NormalModeSection, m_HardModeSection;

    CLASS(UISurvivalDifficultyUnlock, Component, m_NormalModeSection, m_HardModeSection)
};

// The way to the television's own windows: options, help and questions. Players open them with the pad, the keyboard or a phone.
class DialogManager : public BRGameObject {
public:
    using Answer = UIConfirmationWindow::Answer;

    static Ref<DialogManager> Instance() { return s_Instance; }

    // Options, help and credits. Whatever opens by itself opens below them.
    static std::vector<Ref<ISelectableNavigation>> NavigationWindows();
    Ref<ISelectableNavigation> OptionsNavigationWindow() const;
    Ref<ISelectableNavigation> HelpNavigationWindow() const;

    // Whoever asks closes the window.
    Ref<UIConfirmationWindow> ShowConfirmation(const std::string& titleKey, const std::string& messageKey,
                                               const std::string& positiveBtnKey, const std::string& negativeBtnKey, Answer callback);
    Ref<UIConfirmationWindow> AskToRestart(Answer callback); // stop here, and back to the living room?
    Ref<UIConfirmationWindow> AskForHotspot(Answer callback);
    static bool ToggleHotspot(); // true: it runs now

    void ShowHelpIntro(bool withMusic);
    void ToggleDifficultyUnlock(bool toggled, Ref<Transform> parent = {}, EDifficultyMode difficulty = EDifficultyMode::NONE);

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool CanOpenOptions() const;
    void OnControl(const GubboControlEvent& event);
    void Open(const std::string& wish);
    void OnGameRestarted(const RestartFullGameStartedEvent&);

    static inline Ref<DialogManager> s_Instance;

    Ref<UIConfirmationWindow> m_ConfirmationPrefab;
    Ref<UISurvivalDifficultyUnlock> m_DifficultyUnlockPrefab;

    Ref<ServerOptionsUI> m_OptionsUI; // beside it, as the help
    Ref<UIHelpIntroduction> m_HelpIntroUI;
    Ref<UISurvivalDifficultyUnlock> m_DifficultyUnlockWidget; // while it shows
    std::string m_Wish;                                       // what a phone wants to open, as soon as that is possible
    double m_WishEnd = 0;                                     // real time

    CLASS(DialogManager, BRGameObject, m_ConfirmationPrefab, m_DifficultyUnlockPrefab)
};
