#pragma once
#include "game/foundation/ETheme.h"
#include "game/net/NetworkEvent.h"
#include "game/session/SessionEvents.h"
#include "game/ui/shared/UIConfirmationWindow.h"

class ServerOptionsUI;
class UIHelpIntroduction;

// Announces a new difficulty of the survival mode: "New in Survival: Tricky!"
class UISurvivalDifficultyUnlock : public Component {
public:
    void ShowUnlock(EDifficultyMode difficulty);
    void Hide();

private:
    Ref<SceneObject> m_NormalModeSection, m_HardModeSection;

    CLASS(UISurvivalDifficultyUnlock, Component, m_NormalModeSection, m_HardModeSection)
};

// Opens the television's own windows: options, help and questions. Players request them with the gamepad, the keyboard or a phone.
class DialogManager : public BRGameObject {
public:
    using Answer = UIConfirmationWindow::Answer;

    static Ref<DialogManager> Instance() { return s_Instance; }

    // Options, help and credits. Windows that open by themselves must open below these, so as not to take their focus.
    static std::vector<Ref<ISelectableNavigation>> NavigationWindows();
    Ref<ISelectableNavigation> OptionsNavigationWindow() const;
    Ref<ISelectableNavigation> HelpNavigationWindow() const;

    // The caller must close the returned window.
    Ref<UIConfirmationWindow> ShowConfirmation(const std::string& titleKey, const std::string& messageKey,
                                               const std::string& positiveBtnKey, const std::string& negativeBtnKey, Answer callback);
    Ref<UIConfirmationWindow> AskToRestart(Answer callback); // asks whether to end the session and return to the living room
    Ref<UIConfirmationWindow> AskForHotspot(Answer callback);
    static bool ToggleHotspot(); // returns whether it runs now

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

    Ref<ServerOptionsUI> m_OptionsUI; // the options and the help are siblings of this object
    Ref<UIHelpIntroduction> m_HelpIntroUI;
    Ref<UISurvivalDifficultyUnlock> m_DifficultyUnlockWidget; // null while hidden
    std::string m_RequestedWindow;                            // requested by a phone; opens as soon as possible
    double m_RequestEnd = 0;                                  // real time at which the request expires

    CLASS(DialogManager, BRGameObject, m_ConfirmationPrefab, m_DifficultyUnlockPrefab)
};
