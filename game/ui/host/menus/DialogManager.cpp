#include "DialogManager.h"
#include "engine/data/Resources.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/D.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "game/ui/phone/TelevisionRemote.h"
#include "game/ui/shared/ServerControlUI.h"
#include "ServerOptionsUI.h"
#include "UICredits.h"
#include "UIHelpIntroduction.h"

REGISTER(DialogManager)
REGISTER(UISurvivalDifficultyUnlock)

void DialogManager::OnCreate()
{
    BRGameObject::OnCreate();
    s_Instance = this;
}

void DialogManager::OnFirstFrame()
{
    BRGameObject::OnFirstFrame();
    m_OptionsUI = transform().Parent()->object->InChildren<ServerOptionsUI>(true);
    m_HelpIntroUI = transform().Parent()->object->InChildren<UIHelpIntroduction>(true);
    BREvents::AddListener(this, &DialogManager::OnGameRestarted);
    BREvents::AddListener(this, &DialogManager::OnControl);
}

std::vector<Ref<ISelectableNavigation>> DialogManager::NavigationWindows()
{
    std::vector<Ref<ISelectableNavigation>> windows{UICredits::Instance()};
    if (s_Instance)
        windows.insert(windows.end(), {s_Instance->OptionsNavigationWindow(), s_Instance->HelpNavigationWindow()});
    return windows;
}
Ref<ISelectableNavigation> DialogManager::OptionsNavigationWindow() const { return m_OptionsUI; }
Ref<ISelectableNavigation> DialogManager::HelpNavigationWindow() const { return m_HelpIntroUI; }

// Opening

bool DialogManager::CanOpenOptions() const
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    const WindowFocusManager& windows = WindowFocusManager::Instance();
    if (!flow->LaunchDone || flow->RestartInProgress() || SceneLoader::Instance()->IsLoading() || m_OptionsUI->IsVisible() ||
        !windows.CanListenToInput())
        return false;
    const auto top = windows.CurrentWindowRoot().As<FocusableUI>();
    return !top || top->AllowsOpeningOptions();
}

// Keyboard players expect the options behind Escape. On a submenu of the main menu, Escape goes back instead.
static bool IsOptionsPressed()
{
    const Ref<ServerControlUI> menu = ServerControlUI::Instance();
    return ShortcutController::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_OPTIONS) ||
           (ShortcutController::IsKeyPressedWithoutModifiers(Key::Escape) && !(menu && menu->ListensToCancel()));
}

void DialogManager::OnFrame()
{
    if (IsOptionsPressed() && CanOpenOptions())
        m_OptionsUI->SetOptionsVisible(true);
    if (m_RequestedWindow.empty())
        return;
    // Many players want to leave between two games, so keep the request while loading.
    if (SceneLoader::Instance()->IsLoading() || FlowManager::Instance()->RestartInProgress())
        m_RequestEnd = Time::real + 1;
    if (CanOpenOptions())
        Open(std::exchange(m_RequestedWindow, {}));
    else if (Time::real > m_RequestEnd)
        m_RequestedWindow.clear();
}

// Phones can open windows from their settings. While such a window pauses the game, every phone acts as a gamepad.
void DialogManager::OnControl(const GubboControlEvent& event)
{
    const std::string& wish = event.Message->ItemId;
    if (event.Message->PanelId != TelevisionRemote::PanelId)
        return;
    if (std::ranges::find(TelevisionRemote::Buttons, wish) == std::end(TelevisionRemote::Buttons)) {
        m_RequestedWindow = wish;
        m_RequestEnd = Time::real + 1;
    } else if (BRTimeManager::Instance()->IsPaused())
        Input::Tap(wish);
}

void DialogManager::Open(const std::string& wish)
{
    if (wish == TelevisionRemote::Help)
        return ShowHelpIntro(false);
    const bool wantsSofa = wish == TelevisionRemote::Sofa;
    if (wantsSofa && FlowManager::Instance()->IsInLobby()) // the phone's settings were still open when the game returned to the couch
        return;
    m_OptionsUI->SetOptionsVisible(true);
    if (wantsSofa)
        m_OptionsUI->AskToRestart();
}

void DialogManager::ShowHelpIntro(bool withMusic)
{
    D::UILogFormat("DEBUG : Help And Intro event.");
    m_HelpIntroUI->Toggle(true, withMusic);
}

// Close all windows: phones act as gamepads only while the game is paused, so they could not close a window on the couch.
void DialogManager::OnGameRestarted(const RestartFullGameStartedEvent&)
{
    m_RequestedWindow.clear();
    m_HelpIntroUI->Toggle(false, false);
    m_OptionsUI->SetOptionsVisible(false);
}

// Confirmations

Ref<UIConfirmationWindow> DialogManager::ShowConfirmation(const std::string& titleKey, const std::string& messageKey,
                                                          const std::string& positiveBtnKey, const std::string& negativeBtnKey,
                                                          Answer callback)
{
    const auto window = Instantiate(m_ConfirmationPrefab->object)->Get<UIConfirmationWindow>();
    // The next level may be loading: if the window vanished unanswered, the menu behind it would get no input.
    window->object->SurviveScenes();
    window->ShowWithCallback(titleKey, messageKey, positiveBtnKey, negativeBtnKey, callback);
    return window;
}

Ref<UIConfirmationWindow> DialogManager::AskToRestart(Answer callback)
{
    return ShowConfirmation("GEN_GOTOLOBBY", "GEN_REALLY_RESTART", "GEN_OK", "GEN_CANCEL", callback);
}

Ref<UIConfirmationWindow> DialogManager::AskForHotspot(Answer callback)
{
    const bool isRunning = MyNetworkManager::Instance()->IsQZ5HotspotRunning();
    return ShowConfirmation("GEN_CONFIRMATION_TITLE", isRunning ? "GEN_HOTSPOT_TURN_OFF" : "GEN_HOTSPOT_TURN_ON", "GEN_OK", "GEN_CANCEL",
                            callback);
}

bool DialogManager::ToggleHotspot()
{
    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    if (!network->IsQZ5HotspotRunning())
        return network->StartQZ5Hotspot();
    network->StopQZ5Hotspot();
    return network->IsQZ5HotspotRunning();
}

// A new difficulty

void DialogManager::ToggleDifficultyUnlock(bool toggled, Ref<Transform> parent, EDifficultyMode difficulty)
{
    if (toggled && (difficulty == EDifficultyMode::NORMAL || difficulty == EDifficultyMode::HARD)) {
        m_DifficultyUnlockWidget = Instantiate(m_DifficultyUnlockPrefab->object, parent)->Get<UISurvivalDifficultyUnlock>();
        m_DifficultyUnlockWidget->ShowUnlock(difficulty);
    } else if (!toggled && m_DifficultyUnlockWidget)
        std::exchange(m_DifficultyUnlockWidget, nullptr)->Hide();
}

void UISurvivalDifficultyUnlock::ShowUnlock(EDifficultyMode difficulty)
{
    m_NormalModeSection->SetActive(difficulty == EDifficultyMode::NORMAL);
    m_HardModeSection->SetActive(difficulty == EDifficultyMode::HARD);
}

void UISurvivalDifficultyUnlock::Hide()
{
    m_NormalModeSection->SetActive(false);
    m_HardModeSection->SetActive(false);
    Destroy(object);
}
