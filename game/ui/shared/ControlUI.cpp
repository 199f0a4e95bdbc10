#include "ControlUI.h"
#include "CustomGamePanel.h"
#include "game/foundation/D.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(SurvivalDifficultyPanel)
REGISTER(ControlUI)

void SurvivalDifficultyPanel::OnFrame() { m_HowToUnlock->SetActive(!object->InParents<ControlUI>()->GetDisabledControlIds().empty()); }

void ControlUI::OnCreate()
{
    BRGameObject::OnCreate();
    for (SceneObject* panel : object->Children())
        m_PanelDict[panel->name] = panel;
    if (m_CustomGamePanel) // its queue must work even while the panel is hidden
        m_CustomGamePanel->InitIfNot();
}

// Panels

std::string ControlUI::CustomGamePanelName() const { return m_CustomGamePanel ? m_CustomGamePanel->object->name : ""; }
std::string ControlUI::SurvivalDifficultyPanelName() const
{
    return m_SurvivalDifficultyPanel ? m_SurvivalDifficultyPanel->object->name : "";
}

void ControlUI::ShowPanel(const std::string& panelName)
{
    if (panelName == m_CurrentPanelId)
        return;
    m_CurrentPanelId = panelName;
    m_CurrentPanel = nullptr;
    for (const auto& [name, panel] : m_PanelDict) {
        if (name == panelName)
            m_CurrentPanel = panel;
        panel->SetActive(name == panelName);
    }
    CleanAllProgress();
}

// Items

void ControlUI::AddItem(Ref<ControlUIItem> item)
{
    if (Contains(m_Items, item))
        return;
    m_Items.push_back(item);
    item->m_ControlUI = this;
    item->SetPlayers(m_CurrentPlayerInfos, false);
    OnControlItemAdded(item);
}

static bool IsInside(const ControlUIItem& item, const Ref<SceneObject>& panel)
{
    for (const SceneObject* at = item.object; at; at = at->Parent())
        if (panel == at)
            return true;
    return false;
}

static Ref<ControlUIItem> FindItem(const std::vector<Ref<ControlUIItem>>& items, const Ref<SceneObject>& panel, const std::string& itemId)
{
    for (const Ref<ControlUIItem>& item : items)
        if (item && item->ItemId() == itemId && IsInside(*item, panel))
            return item;
    return {};
}

void ControlUI::DisableEnableControlItems(const std::vector<std::string>& itemIdsToDisable)
{
    if (!m_CurrentPanel)
        return;
    for (const auto& item : m_CurrentPanel->AllInChildren<ControlUIItem>(true))
        item->SetControlInteractable(!Contains(itemIdsToDisable, item->ItemId()));
}

std::vector<std::string> ControlUI::GetDisabledControlIds() const
{
    std::vector<std::string> ids;
    if (m_CurrentPanel)
        for (const auto& item : m_CurrentPanel->AllInChildren<ControlUIItem>(true))
            if (!item->ControlInteractable() && !item.As<ControlUIGameButton>())
                ids.push_back(item->ItemId());
    return ids;
}

bool ControlUI::HasSomethingToPress() const
{
    return m_CurrentPanel && std::ranges::any_of(m_CurrentPanel->AllInChildren<ControlUIItem>(true),
                                                 [](const Ref<ControlUIItem>& item) { return item->ControlInteractable(); });
}

void ControlUI::SetControlItemInteractable(const std::string& panelName, const std::string& itemId, bool interactable)
{
    D::UILogFormat("Setting control {0} on panel {1} interactable to {2}", itemId, panelName, interactable);
    const auto panel = m_PanelDict.find(panelName);
    if (panel == m_PanelDict.end()) {
        D::UIErrorFormat("Can't find panel {0}", panelName);
        return;
    }
    if (const auto item = FindItem(m_Items, panel->second, itemId))
        return item->SetControlInteractable(interactable);
    for (const auto& container : panel->second->AllInChildren<ControlUIButtonContainer>(true))
        if (container->ControlId() == itemId) {
            container->InteractableAtStart = interactable;
            return;
        }
    D::UIErrorFormat("Can't find item container {0} on panel {1}", itemId, panelName);
}

// Players

void ControlUI::RefreshPlayers(const std::vector<PlayerInfo>& players, bool forceRebuild)
{
    m_CurrentPlayerInfos = players;
    for (const auto& [playerGuid, press] : std::map(m_Presses))
        if (std::none_of(players.begin(), players.end(), [&](const PlayerInfo& player) { return player.Guid == playerGuid; }))
            EndHold(playerGuid);
    for (const Ref<ControlUIItem>& item : m_Items)
        item->SetPlayers(players, forceRebuild);
}

void ControlUI::SetControlValue(const std::string& playerGuid, const std::string& itemId, float value, bool instant)
{
    // A phone may request an item that is locked or no longer on the panel. Accepting it could start a game that is not loaded.
    const auto button = FindItem(m_Items, m_CurrentPanel, itemId).As<ControlUIButton>();
    if (!button || !button->ControlInteractable())
        return;
    if (value == 1) {
        D::UILog("Setting button down");
        if (instant)
            OnButtonPressed(itemId, playerGuid, true);
        else
            SetButtonDown(playerGuid, button);
    } else if (value == 0) {
        D::UILog("Setting button up");
        SetButtonUp(playerGuid, itemId);
    }
}

void ControlUI::SetButtonDown(const std::string& playerGuid, const Ref<ControlUIButton>& button)
{
    EndHold(playerGuid);
    m_Presses[playerGuid].ActiveButton = button;
    m_Presses[playerGuid].Coroutine = StartRoutine(AnimateButtonProgress(playerGuid, button));
}

void ControlUI::SetButtonUp(const std::string& playerGuid, const std::string& itemId)
{
    const auto press = m_Presses.find(playerGuid);
    if (press == m_Presses.end() || press->second.ActiveButton->ItemId() != itemId)
        return;
    press->second.Coroutine.Stop();
    press->second.Coroutine = StartRoutine(AnimateButtonProgressBack(playerGuid, press->second.ActiveButton));
}

void ControlUI::EndHold(const std::string& playerGuid)
{
    const auto press = m_Presses.find(playerGuid);
    if (press == m_Presses.end())
        return;
    const PressProgress ended = press->second;
    m_Presses.erase(press);
    if (ended.ActiveButton)
        ended.ActiveButton->SetProgress(playerGuid, 0);
    ended.Coroutine.Stop();
}

void ControlUI::EndHoldsOn(const ControlUIItem& item)
{
    for (const auto& [playerGuid, press] : std::map(m_Presses))
        if (press.ActiveButton.Get() == &item)
            EndHold(playerGuid);
}

void ControlUI::CleanAllProgress()
{
    for (const auto& [playerGuid, press] : std::map(m_Presses))
        EndHold(playerGuid);
    for (const Ref<ControlUIItem>& item : m_Items)
        if (const auto button = item.As<ControlUIButton>())
            button->ResetAllProgress();
    OnAllButtonProgressCleared();
}

Routine ControlUI::AnimateButtonProgress(std::string playerGuid, Ref<ControlUIButton> button)
{
    for (float progress = button->GetProgress(playerGuid); progress < 1; co_await NextFrame()) {
        progress = button->PressTime > 0 ? button->GetProgress(playerGuid) + Time::delta / button->PressTime : 1;
        button->SetProgress(playerGuid, progress);
    }
    const std::string itemId = button->ItemId();
    OnButtonPressed(itemId, playerGuid, false); // may show another panel or hide the menu
    EndHold(playerGuid);
}

// Even a short tap first fills part of the bar before it drains, so players see that they must hold the button.
Routine ControlUI::AnimateButtonProgressBack(std::string playerGuid, Ref<ControlUIButton> button)
{
    const float seconds = button->PressTime;
    const float least = TarvoxenSettings::FlowConfig()->ControlButtonRevertMinValue;
    const float speed = TarvoxenSettings::FlowConfig()->ControlButtonRevertSpeed;

    float progress = button->GetProgress(playerGuid);
    if (progress < least) {
        for (const double end = Time::game + seconds * (least - progress); Time::game < end; co_await NextFrame())
            button->SetProgress(playerGuid, least - (end - Time::game) / seconds);
        progress = button->GetProgress(playerGuid);
    }
    if (speed > 0)
        for (const double end = Time::game + seconds * progress / speed; Time::game < end; co_await NextFrame())
            button->SetProgress(playerGuid, (end - Time::game) * speed / seconds);
    EndHold(playerGuid);
}
