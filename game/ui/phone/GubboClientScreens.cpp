// Screens that the phone shows at the television's request.
#include "game/foundation/Extensions.h"
#include "game/net/GubboClientManager.h"
#include "game/net/MyNetworkManager.h"
#include "game/platform/Vibration.h"
#include "GubboClientUI.h"

using Screens = GubboClientState::EClientUIState;

static std::string NameOrNone(FSMState* state) { return state ? state->ToString() : "NONE"; }

void GubboClientUI::CreateScreens()
{
    CreateState(
        Screens::SHOW_GAMELIST, {},
        [this](FSMState*) {
            m_GameListUI->object->SetActive(true);
            m_GameListUI->SetGameIds(m_ClientState ? *m_ClientState->EnabledGamesIds : std::vector<uint8_t>());
            m_TakePhotoScreen->EnableScreen(false);
        },
        [this](FSMState*) { m_GameListUI->object->SetActive(false); });
    CreateState(
        Screens::TAKE_PHOTO, {},
        [this](FSMState* from) {
            D::CoreLog("OnTakePictureEnter - fromState: " + NameOrNone(from));
            Vibration::Instance()->VibrateDefault();
            CloseWardrobe();
            m_TakePhotoScreen->EnableScreen(true);
        },
        [this](FSMState*) { m_TakePhotoScreen->EnableScreen(false); });
    CreateState(
        Screens::CONTROL, {},
        [this](FSMState* from) {
            D::CoreLog("OnControlEnter - fromState: " + NameOrNone(from));
            m_MenuBackdrop->SetActive(true);
            UpdateControlState();
            m_ClientControl->CleanAllProgress();
        },
        [this](FSMState*) {
            m_MenuBackdrop->SetActive(false);
            m_ClientControl->object->SetActive(false);
        });
}

void GubboClientUI::SetClientState(Shared<GubboClientState> clientState)
{
    UIClientGeneric::SetClientState(clientState);
    if (IsInState(UIClientStates::ACTION_BUTTON))
        UpdateGameSpecificItems();
    else if (!IsInState(UIClientStates::EMPTY))
        ResetGameSpecificItems();
    if (IsInState(Screens::CONTROL))
        UpdateControlState();
    else if (IsInState(Screens::TAKE_PHOTO)) {
        const auto menu = clientState->GetControlState(); // what the other phones show meanwhile
        m_TakePhotoScreen->SetAwaited(menu && menu->PanelName == "PlayersNotReadyPanel");
    }
    UpdatePauseState();
}

void GubboClientUI::SetConnectionOverlayVisible(bool visible)
{
    if (visible)
        m_ExitConfirmation->SetVisibility(false);
    UIClientGeneric::SetConnectionOverlayVisible(visible);
    BringToFront(m_NoWiFiPanel); // in front of the overlay, because it says why the connection is lost
}

void GubboClientUI::OnEnterServerSelectState(FSMState* fromState)
{
    m_PausePanel->SetActive(false);
    m_ExitConfirmation->SetVisibility(false);
    ResetGameSpecificItems(); // the television that would remove them is disconnected
    UIClientGeneric::OnEnterServerSelectState(fromState);
}

// The wardrobe would hide what the television asks for.
void GubboClientUI::CloseWardrobe()
{
    if (m_PropsPanel->object->IsActive())
        m_PropsPanel->SetPanelVisible(false);
}

void GubboClientUI::OnEnterActionButton(FSMState* fromState)
{
    CloseWardrobe();
    UIClientGeneric::OnEnterActionButton(fromState);
}

void GubboClientUI::UpdatePlayerColors()
{
    if (!PlayerData::LocalData())
        return D::CoreWarning("No player data! Cannot update colors.");
    clientSceneContext->ClientUI()->TintPlayerColoredElements();
    m_ClientControl->RefreshPlayers(true);
}

void GubboClientUI::UpdateControlState()
{
    const std::optional<GubboClientState::ControlState> state = m_ClientState ? m_ClientState->GetControlState() : std::nullopt;
    if (!state)
        return;
    m_ClientControl->object->SetActive(true);
    m_ClientControl->RefreshPlayers(false);
    m_ClientControl->UpdateControlState(*state);
}

// What happens to the player's ape

void GubboClientUI::AnnounceItem(const std::string& item, bool got)
{
    const std::string trigger = (got ? "Got" : "Lost") + item;
    m_GameFeedbackAnimator->ResetTrigger((got ? "Lost" : "Got") + item);
    m_GameFeedbackAnimator->SetTrigger(trigger);
    D::UIWarningFormat("DEBUG : " + trigger);
}

static constexpr const char* items[] = {"", "Bucket", "Beehive", "Pineapple"}; // indexed by their number in the client state

void GubboClientUI::UpdateGameSpecificItems()
{
    const GubboClientState& state = *m_ClientState;
    if (state.IsInBongoTime && !m_PrevBongoTimeActive)
        Vibration::Instance()->VibrateDefault();
    m_BongoTimeSection->SetActive(state.IsInBongoTime);
    m_PrevBongoTimeActive = state.IsInBongoTime;

    if (state.IsOwningCoconut != m_PrevOwningCoconut)
        AnnounceItem("Coconut", state.IsOwningCoconut);
    m_PrevOwningCoconut = state.IsOwningCoconut;

    // Announce getting and losing an item, but not a direct swap.
    const uint8_t item = state.GameSpecificParam, before = std::exchange(m_PrevGameSpecficParam, item);
    if (before == 0 && item > 0 && item < std::size(items)) {
        AnnounceItem(items[item], true);
        if (item == 2) // bees
            Vibration::Instance()->VibrateDefault();
    } else if (item == 0 && before > 0 && before < std::size(items))
        AnnounceItem(items[before], false);
}

void GubboClientUI::ResetGameSpecificItems()
{
    m_BongoTimeSection->SetActive(false);
    m_PrevBongoTimeActive = false;
    const bool isBusy = !m_GameFeedbackAnimator->Current().Is("Idle");
    D::UIWarningFormat("DEBUG : ResetGameSpecificItems with [{0}]", isBusy);
    if (!isBusy)
        return;
    m_PrevOwningCoconut = false;
    m_PrevGameSpecficParam = 0;
    for (const char* item : {"Coconut", "Beehive", "Pineapple", "Bucket"})
        for (const char* change : {"Got", "Lost"})
            m_GameFeedbackAnimator->ResetTrigger(std::string(change) + item);
    m_GameFeedbackAnimator->Play("Idle");
}

void GubboClientUI::UpdatePauseState()
{
    const bool isPaused = m_ClientState->IsServerPaused, wasPaused = m_PausePanel->OwnActive();
    D::UIWarningFormat("DEBUG : Update pause state = [{0}], old = [{1}]", isPaused, wasPaused);
    if (isPaused == wasPaused)
        return;
    m_PausePanel->SetActive(isPaused);
    BringToFront(m_PausePanel);
}

// Warns players within two seconds. Some devices report no network during a game, so ignore that while the phone hears from the television:
// it has a network or runs on the same machine.
Routine GubboClientUI::CheckWifiCR()
{
    while (true) {
        co_await Seconds(.5f);
        const Device::Reachability reach =
            MyNetworkManager::Instance()->IsHostResponding() ? Device::Reachability::Local : Device::reachability;
        const Device::Reachability before = std::exchange(m_PrevNetReachability, reach);
        if ((reach == Device::Reachability::None) == (before == Device::Reachability::None))
            continue;
        m_NoWiFiPanel->SetActive(reach == Device::Reachability::None);
        BringToFront(m_NoWiFiPanel);
    }
}
