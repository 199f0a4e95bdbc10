#include "ServerControlUI.h"
#include "CustomGamePanel.h"
#include "game/foundation/D.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "game/net/ServersideClientStateManager.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/host/menus/DialogManager.h"

REGISTER(ServerControlUI)

void ServerControlUI::OnCreate()
{
    FocusableUI::OnCreate();
    const Ref<SceneObject> panels = Instantiate(m_ControlUIPrefab, m_UIControlParent);
    m_ControlUI = panels->Get<ControlUI>();
    m_ControlUI->OnButtonPressed.Add(this, &ServerControlUI::OnButtonPressed);
    for (const Ref<ControlUIItem>& item : std::vector(m_ControlUI->Items()))
        OnItemAdded(item);
    m_ControlUI->OnControlItemAdded.Add(this, &ServerControlUI::OnItemAdded);
    BREvents::AddListener(this, &ServerControlUI::OnControl);
    BREvents::AddListener(this, &ServerControlUI::OnCustomGameAdded);
    s_Instance = this;
    m_CanvasGroup->interactable = false; // until it has the focus: it may open behind another window
    object->SetActive(false);
    if (const auto network = MyNetworkManager::Instance()) {
        network->OnPlayerAdded.Add(this, &ServerControlUI::OnPlayersChanged);
        network->OnPlayerDisconnected.Add(this, &ServerControlUI::OnPlayersChanged);
    }
}

void ServerControlUI::OnEnable()
{
    FocusableUI::OnEnable();
    m_ControlUI->CleanAllProgress();
}

// Players

void ServerControlUI::OnPlayersChanged(const std::string& guid)
{
    m_ControlUI->EndHold(guid); // a player who has left cannot release the button
    RefreshPlayers();
}

void ServerControlUI::RefreshPlayers()
{
    std::vector<PlayerInfo> players;
    for (const Ref<PlayerData>& player : MyNetworkManager::Instance()->GetIngamePlayers())
        players.push_back({player->Guid, ColorOf(player, PlayerColorType::UIPrimaryColor).value_or(Color())});
    players.push_back({ControlUI::CONTROLLER_GUID, {0, 0, 0, 1}});
    m_ControlUI->RefreshPlayers(players, false);
}

void ServerControlUI::RefreshPlayersAndSetState()
{
    RefreshPlayers();
    UpdateControlState();
}

// Panels

void ServerControlUI::SetVisible(bool visible, const std::string& panelName)
{
    if (!visible)
        RestoreQZ5PressedNavigation();
    else if (!panelName.empty())
        ShowPanel(panelName);

    if (visible != object->OwnActive()) {
        object->SetActive(visible);
        if (visible)
            WindowFocusManager::Instance().PushFocusBelow(this, DialogManager::NavigationWindows());
        else
            WindowFocusManager::Instance().PopFocus(this);
    }
    if (visible)
        return RefreshPlayersAndSetState();
    m_LastQz5SelectedGO = nullptr;
    m_ControlUI->CleanAllProgress();
    UpdateControlState();
}

void ServerControlUI::ShowPanel(const std::string& panelName)
{
    m_CurrentPanelName = panelName;
    RestoreQZ5PressedNavigation();
    D::UILog("Showing panel " + panelName);
    m_ControlUI->ShowPanel(panelName);
    if (panelName == m_ControlUI->CustomGamePanelName()) {
        const auto& games = m_SelectedCustomGames.Keys();
        m_ControlUI->SetControlItemInteractable(panelName, "PlayCustomGame", !games.empty());
        m_ControlUI->CustomGamePanel()->UpdateCustomGames(games, true);
    } else if (panelName == m_ControlUI->SurvivalDifficultyPanelName())
        for (int strength = 1; strength <= 3; ++strength)
            m_ControlUI->SetControlItemInteractable(panelName, "Survival_" + std::to_string(strength),
                                                    strength <= static_cast<int>(ServerPrefs::Instance().LastUnlockedDifficulty));
    UpdateControlState();
}

void ServerControlUI::SetControlItemInteractable(const std::string& panelName, const std::string& itemId, bool interactable)
{
    m_ControlUI->SetControlItemInteractable(panelName, itemId, interactable);
    if (object->OwnActive())
        UpdateControlState();
}

void ServerControlUI::UpdateControlState()
{
    const bool isVisible = object->OwnActive();
    const auto isOn = [](const GubboClientState& state, EnumValue screen) { return state.UIState.Number() == screen.Number(); };
    GubboNetworking::Instance()->ClientStatesManager()->UpdateAllClients<GubboClientState>([&](GubboClientState& state) {
        using Screen = GubboClientState::EClientUIState;
        if (isVisible) {
            state.SetControlState(m_CurrentPanelName, m_SelectedCustomGames.Keys(), m_ControlUI->GetDisabledControlIds());
            if (!isOn(state, Screen::TAKE_PHOTO)) // players may take their time for the photo
                state.UIState = Screen::CONTROL;
        } else if (isOn(state, Screen::CONTROL))
            state.UIState = UIClientStates::LOOK_AT_TV;
    });
}

// From phones

void ServerControlUI::OnControl(const GubboControlEvent& event)
{
    const ControlMessage& message = *event.Message;
    if (object->OwnActive() && m_ControlUI->PanelId() == message.PanelId) // a slow phone may still show another panel
        m_ControlUI->SetControlValue(event.PlayerGuid, message.ItemId, message.Value, message.Instant);
}

void ServerControlUI::OnCustomGameAdded(const GubboCustomGameAddedEvent& event)
{
    const CustomGameMessage& message = *event.Message;
    const auto theme = static_cast<ETheme>(message.ThemeId);
    if (object->OwnActive() && m_ControlUI->PanelId() == m_ControlUI->CustomGamePanelName() &&
        EnabledGames::Instance()->GetGameByLevelName(message.Level).IsOffered(theme))
        AddCustomGame(std::string(EnumName(theme)) + "_" + message.Level);
}

// The queue of custom games

void ServerControlUI::AddCustomGame(const std::string& gameKey)
{
    if (m_SelectedCustomGames.Add(gameKey))
        ShowCustomGames();
}

void ServerControlUI::RemoveCustomGame(const std::string& gameId)
{
    if (m_SelectedCustomGames.Remove(gameId))
        ShowCustomGames();
}

void ServerControlUI::ClearCustomGames()
{
    m_SelectedCustomGames.Clear();
    ShowCustomGames();
}

void ServerControlUI::ShowCustomGames()
{
    const auto& games = m_SelectedCustomGames.Keys();
    m_ControlUI->CustomGamePanel()->UpdateCustomGames(games, false);
    m_ControlUI->SetControlItemInteractable(m_ControlUI->CustomGamePanelName(), "PlayCustomGame", !games.empty());
    UpdateControlState();
}
