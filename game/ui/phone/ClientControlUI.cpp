#include "ClientControlUI.h"
#include "game/debug/DebugConfig.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/D.h"
#include "game/net/GubboNetworking.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/shared/CustomGamePanel.h"
#include "game/ui/shared/WindowFocusManager.h"
#include "Notifications.h"
#include "UIClientGeneric.h"

REGISTER(ClientControlUI, OnClickedShowGamelist)

static std::string LocalGuid()
{
    const Ref<PlayerData> player = PlayerData::LocalData();
    return player ? player->Guid : "";
}

void ClientControlUI::OnCreate()
{
    BRGameObject::OnCreate();
    m_ControlUI = Instantiate(m_ControlUIPrefab, transform())->Get<ControlUI>();
    m_ControlUI->OnButtonPressed.Add(this, &ClientControlUI::OnButtonPressed);
    m_ControlUI->OnAllButtonProgressCleared.Add(this, &ClientControlUI::OnButtonProgressCleared);
    for (const Ref<ControlUIItem>& item : m_ControlUI->Items())
        OnControlItemAdded(item);
    m_ControlUI->OnControlItemAdded.Add(this, &ClientControlUI::OnControlItemAdded);
    if (m_GameListButton)
        m_GameListButton->object->SetActive(TarvoxenSettings::DebugConfig()->ShowLevelSelectAtClient);
}

void ClientControlUI::OnDisable()
{
    CleanAllProgress();
    m_MenuNotification->SetActive(false);
    BRGameObject::OnDisable();
}

void ClientControlUI::OnControlItemAdded(Ref<ControlUIItem> item)
{
    if (const auto button = item.As<ControlUIButton>()) {
        button->OnButtonDown.Add(this, &ClientControlUI::OnButtonDown);
        button->OnButtonUp.Add(this, &ClientControlUI::OnButtonUp);
    } else if (const auto slider = item.As<ControlUISlider>())
        slider->OnSliderChanged.Add(this, &ClientControlUI::OnSliderChanged);
}

// Presses

void ClientControlUI::Press(const std::string& itemId, float value, bool instant)
{
    ControlMessage message;
    message.PanelId = m_ControlUI->PanelId();
    message.ItemId = itemId;
    message.Value = value;
    message.Instant = instant;
    m_ControlUI->SetControlValue(LocalGuid(), itemId, value, instant);
    GubboNetworking::Instance()->SendToServer(message);
}

void ClientControlUI::OnButtonDown(const std::string& itemId, bool instant)
{
    if (IgnoresPresses())
        return;
    Press(itemId, 1, instant);
    StopFillSound();
    if (!instant)
        m_FillSound = AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_READY_FILL);
}

void ClientControlUI::OnButtonUp(const std::string& itemId)
{
    if (IgnoresPresses())
        return;
    Press(itemId, 0, false);
    StopFillSound();
}

void ClientControlUI::OnSliderChanged(const std::string& itemId, float value) { Press(itemId, value, false); }

void ClientControlUI::OnButtonPressed(const std::string&, const std::string&, bool)
{
    m_HasAnswered = true;
    StopFillSound();
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_READY_END);
}

void ClientControlUI::CleanAllProgress()
{
    StopFillSound();
    m_ControlUI->CleanAllProgress();
}

// Messages from the host

void ClientControlUI::UpdateControlState(const GubboClientState::ControlState& state)
{
    D::CoreLog("UpdateControlState - panelName: " + state.PanelName);
    if (state.PanelName != m_ControlUI->PanelId()) {
        constexpr double late = 1.2; // seconds in which a press may still be meant for the previous panel
        if (m_MenuNotification->OwnActive() && !m_HasAnswered)
            m_IgnoresPressesUntil = Time::real + late;
        m_HasAnswered = false;
    }
    m_ControlUI->ShowPanel(state.PanelName);
    m_ControlUI->DisableEnableControlItems(state.DisabledButtonsOnActivePanel);
    if (state.PanelName == m_ControlUI->CustomGamePanelName())
        m_ControlUI->CustomGamePanel()->UpdateCustomGames(state.CustomGameKeys, false);
    if (!m_ControlUI->IsHolding(LocalGuid())) // the held button has been locked
        StopFillSound();
    const bool isAsking = m_ControlUI->HasSomethingToPress();
    if (!isAsking) // so that players who have rejoined a running game are notified of their first panel, too
        m_MenuNotification->Get<NotificationSender>()->NotifyNextTime();
    m_MenuNotification->SetActive(isAsking); // stays active from panel to panel, so it notifies the player only once
}

void ClientControlUI::RefreshPlayers(bool forceRebuild)
{
    const Ref<PlayerData> player = PlayerData::LocalData();
    m_ControlUI->RefreshPlayers({{LocalGuid(), ColorOf(player, PlayerColorType::UIPrimaryColor).value_or(Color())}}, forceRebuild);
}

// Cards look locked while they ignore late presses.
void ClientControlUI::ShowIgnoredCards()
{
    const bool ignoresPresses = IgnoresPresses();
    for (const Ref<ControlUIItem>& item : m_ControlUI->Items())
        if (const auto group = item && item->ControlInteractable() ? item->object->Get<WidgetGroup>() : nullptr)
            group->alpha = ignoresPresses ? .4f : 1;
    if (!ignoresPresses)
        m_IgnoresPressesUntil = 0;
}

// The back button closes the card of a game, unless a window in front of the menu handles it first.
void ClientControlUI::OnFrame()
{
    if (m_IgnoresPressesUntil > 0)
        ShowIgnoredCards();
    const WindowFocusManager& windows = WindowFocusManager::Instance();
    if (windows.CurrentWindowRoot() || !windows.CanListenToInput() || !ShortcutController::IsKeyPressedWithoutModifiers(Key::Escape))
        return;
    if (const Ref<ControlUICustomGamePanel> panel = m_ControlUI->CustomGamePanel(); panel && panel->IsAsking())
        panel->HandleCancel();
}

void ClientControlUI::OnClickedShowGamelist()
{
    object->InParents<UIClientGeneric>(true)->ChangeState(GubboClientState::EClientUIState::SHOW_GAMELIST);
}
