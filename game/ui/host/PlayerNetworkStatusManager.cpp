#include "PlayerNetworkStatusManager.h"
#include "engine/ui/Canvas.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/D.h"
#include "game/session/FlowManager.h"
#include "game/ui/host/menus/DialogManager.h"
#include "game/ui/shared/QZ5ControllerMap.h"

REGISTER(PlayerNetworkStatusManager, ShowHelp, AskToRestart)

static constexpr const char* nobodyThere = "GEN_NOPLAYERS_CONNECTION";
static constexpr int duringCelebration = -2; // value of RemainingPlayerCountToPause: never pause, and no game is running

static int ConnectedPlayers() { return static_cast<int>(MyNetworkManager::Instance()->GetPlayers(false, false).size()); }

static void Colour(const std::vector<Ref<PlayerColoredGraphic>>& graphics, Ref<PlayerData> player)
{
    for (const Ref<PlayerColoredGraphic>& graphic : graphics)
        graphic->SetPlayer(player);
}

static std::string ColorName(const PlayerData& player) { return player.Avatar() ? player.Avatar()->LocalizedPlayerName() : ""; }

void PlayerNetworkStatusManager::OnCreate()
{
    m_Animator = object->Get<Animator>();
    for (const Ref<SceneObject>& panel : {PlayerAddedPanel, PlayerAITakeoverPanel, NoPlayersConnectedPanel})
        panel->SetActive(false); // their animation clips show them again
    NoPlayersConnectedPanel->Get<WidgetGroup>()->interactable = false;
    BREvents::AddListener(this, &PlayerNetworkStatusManager::OnGameRestarted);
    BREvents::AddListener(this, &PlayerNetworkStatusManager::OnPhoneAsksToJoin);
}

void PlayerNetworkStatusManager::OnFirstFrame()
{
    MyNetworkManager::Instance()->OnPlayerAdded.Add({this, &PlayerNetworkStatusManager::OnPlayerWasAdded});
    MyNetworkManager::Instance()->OnPlayerDisconnected.Add({this, &PlayerNetworkStatusManager::OnPlayerWasDisconnected});
    BRTimeManager::Instance()->IgnorePauseForObject(object);
}

void PlayerNetworkStatusManager::OnDestroy()
{
    if (const Ref<MyNetworkManager> network = MyNetworkManager::Instance()) {
        network->OnPlayerAdded.Remove({this, &PlayerNetworkStatusManager::OnPlayerWasAdded});
        network->OnPlayerDisconnected.Remove({this, &PlayerNetworkStatusManager::OnPlayerWasDisconnected});
    }
    FocusableUI::OnDestroy();
}

// Joining and leaving

void PlayerNetworkStatusManager::OnPlayerWasAdded(const std::string& guid)
{
    D::UILogFormat("DEBUG : PLayer added ui : guid = {0}", guid);
    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    const Ref<PlayerData> player = network->GetPlayerData(guid, true);
    if (player->IsControlledByAI()) // also true for a place that is reserved for a disconnected phone
        return;
    if (ConnectedPlayers() > network->RemainingPlayerCountToPause)
        ToggleNoPlayersConnectedPanel(false, true, nobodyThere);
    if (network->SignInPlayersEnabled())
        return;
    m_PlayerJoinedLabel->SetText(BriLocalized("GEN_PLAYER_JOINED", ColorName(*player)));
    Colour(m_PlayerJoinGraphicArray, player);
    m_Animator->SetTrigger("PlayerJoined");
}

void PlayerNetworkStatusManager::OnPlayerWasDisconnected(const std::string& guid)
{
    D::UILogFormat("DEBUG : PLayer disconnected ui : guid = {0}", guid);
    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    const int needed = network->RemainingPlayerCountToPause;
    m_LastLoss = Time::real;
    if (network->SignInPlayersEnabled())
        return;
    if (ConnectedPlayers() > needed)
        return ShowTakeover(guid);
    if (m_NoPlayersPanelToggled)
        return;
    D::UILog("Pausing the game!");
    m_RestartButton->SetActive(!FlowManager::Instance()->IsInLobby());
    ToggleNoPlayersConnectedPanel(true, true, needed <= 0 ? nobodyThere : "GEN_GAMEMODE_BOARDGAME_PLAYER_COUNT_ERROR");
}

// A game that all players have left would reject newcomers forever. Return to the couch instead: their phones keep asking and can join
// there.
void PlayerNetworkStatusManager::OnPhoneAsksToJoin(const MyNetworkManager::PlayerIntroductionEvent& event)
{
    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    const bool mayJoin = network->SignInPlayersEnabled() || network->HasPlayer(event.Message->Guid);
    if (!mayJoin && ConnectedPlayers() == 0 && Time::real - m_LastLoss > m_AbandonedGameTimeout)
        FlowManager::Instance()->RestartGame(false);
}

void PlayerNetworkStatusManager::ShowTakeover(const std::string& guid)
{
    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    const Ref<PlayerData> player = network->GetPlayerData(guid);
    if (ConnectedPlayers() == 0 && network->RemainingPlayerCountToPause == duringCelebration)
        m_PlayerAITookOverLabel->SetText(BriLocalized(nobodyThere));
    else if (player)
        m_PlayerAITookOverLabel->SetText(BriLocalized("GEN_PLAYER_DISCONNECTED", ColorName(*player)));
    else
        return;
    if (player)
        Colour(m_PlayerDisconnectedGraphicArray, player);
    m_Animator->SetTrigger("PlayerTookOver");
}

// Too few players

void PlayerNetworkStatusManager::ToggleNoPlayersConnectedPanel(bool toggled, bool withPauseHandling, const std::string& textKey)
{
    if (m_NoPlayersPanelToggled == toggled)
        return;
    D::UILogFormat("DEBUG : No players dialog set visible to : {0}", toggled);
    m_NoPlayersPanelToggled = toggled;
    if (withPauseHandling)
        BRTimeManager::Instance()->SetPaused(toggled, true);
    m_Animator->ResetTrigger(toggled ? "NoPlayersConnectedStop" : "NoPlayersConnected");
    m_Animator->SetTrigger(toggled ? "NoPlayersConnected" : "NoPlayersConnectedStop");
    if (toggled) {
        m_NotEnoughPlayersLabel->SetText(BriLocalized(textKey));
        NoPlayersConnectedPanel->SetActive(true); // its clip activates it too, but too late for the gamepad to select a button
        WindowFocusManager::Instance().PushFocusBelow(this, DialogManager::NavigationWindows());
    } else {
        CloseRestartDialog();
        WindowFocusManager::Instance().PopFocus(this);
    }
}

void PlayerNetworkStatusManager::EnableNavigation()
{
    NoPlayersConnectedPanel->Get<WidgetGroup>()->interactable = true;
    if (const auto events = EventSystem::Current())
        events->Select(m_RestartButton->IsActive() ? m_RestartButton : m_HelpButton);
}

void PlayerNetworkStatusManager::DisableNavigation()
{
    NoPlayersConnectedPanel->Get<WidgetGroup>()->interactable = false;
    if (const auto events = EventSystem::Current())
        events->Select({});
}

// The gamepad's back button also returns to the couch, like the large button on phones. On a keyboard that would be Escape, which opens the
// options.
bool PlayerNetworkStatusManager::ListenToKeysUpdate()
{
    using Keys = ShortcutController;
    const bool isBack = Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_EAST) && !Input::Down(Key::Escape);
    if (Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_NORTH))
        ShowHelp();
    else if (m_RestartButton->IsActive() && (isBack || Keys::IsKeyPressedWithoutModifiers(QZ5ControllerMap::BUTTON_WEST)))
        AskToRestart();
    return false;
}

void PlayerNetworkStatusManager::ShowHelp() { DialogManager::Instance()->ShowHelpIntro(false); }

void PlayerNetworkStatusManager::AskToRestart()
{
    if (!m_RestartDialog)
        m_RestartDialog = DialogManager::Instance()->AskToRestart({this, &PlayerNetworkStatusManager::RestartDialogDoneCallback});
}

void PlayerNetworkStatusManager::CloseRestartDialog()
{
    if (m_RestartDialog)
        std::exchange(m_RestartDialog, nullptr)->HideAndDestroy();
}

void PlayerNetworkStatusManager::RestartDialogDoneCallback(Ref<UIConfirmationWindow>, bool confirm)
{
    CloseRestartDialog();
    if (!confirm || FlowManager::Instance()->IsInLobby())
        return;
    ToggleNoPlayersConnectedPanel(false, false, nobodyThere); // without ending the pause, because it ends with the session
    FlowManager::Instance()->RestartGame(false);
}

void PlayerNetworkStatusManager::OnGameRestarted(const RestartFullGameStartedEvent&)
{
    ToggleNoPlayersConnectedPanel(false, false, nobodyThere);
}
