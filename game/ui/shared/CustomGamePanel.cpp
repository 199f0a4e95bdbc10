#include "CustomGamePanel.h"
#include "ControlUI.h"
#include "game/foundation/D.h"
#include "game/net/NetworkTypeHandler.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(ControlUIGameGroupButton)
REGISTER(ControlUIGameButton)
REGISTER(ControlUICustomGamePanel, HandleCancel)
REGISTER(CustomGameScrollItem)

// A game to pick

void ControlUIGameGroupButton::OnCreate()
{
    BRGameObject::OnCreate();
    m_GameButton->onClick.Add(this, &ControlUIGameGroupButton::OnClicked);
    if (NetworkTypeHandler::IsClient())
        UIExtensions::NormalizeHighlight(*m_GameButton);
}

void ControlUIGameGroupButton::SetGame(const MiniGame& game)
{
    if (game.levelName.empty())
        return;
    m_LevelName = game.levelName;
    m_LevelIcon->picture = game.GameIcon;
    m_Card->color = game.UIColor;
    m_GameTitle->SetText(game.displayName);
}

// A slot in the queue

void ControlUIGameButton::ToggleVisibility(bool visible)
{
    if (m_FullContent && m_EmptyContent) {
        m_FullContent->SetActive(visible);
        m_EmptyContent->SetActive(!visible);
    }
    SetControlInteractable(visible);
}

bool ControlUIGameButton::IsVisible() const { return m_FullContent && m_EmptyContent ? m_FullContent->OwnActive() : object->OwnActive(); }

void ControlUIGameButton::SetGame(ETheme theme, const std::string& level)
{
    const auto icons = TarvoxenSettings::ThemeIconSettings();
    const MiniGame game = EnabledGames::Instance()->GetGameByLevelName(level);
    if (m_ThemeRingImage)
        m_ThemeRingImage->picture = icons->GetBackgroundIconForTheme(theme);
    if (m_ThemeDecalImage)
        m_ThemeDecalImage->picture = icons->GetDecalIconForTheme(theme);
    if (m_LevelIconImage)
        m_LevelIconImage->picture = game.GameIcon;
    Tint(game.UIColor);
}

// The panel

void ControlUICustomGamePanel::InitIfNot()
{
    if (std::exchange(m_Initialized, true))
        return;
    m_ControlUI = object->InParents<ControlUI>(true);
    MakeGames();
    MakeQueue();
    SetupInitialNavigation();
    m_ThemeSelectPanel->HideAtOnce();
    m_ThemeSelectPanel->ThemeClicked.Add(this, &ControlUICustomGamePanel::OnThemeAdded);
    if (NetworkTypeHandler::IsServer())
        for (const Ref<ScrollBar>& bar : m_ScrollBars) {
            bar->interactable = false;
            bar->navigation = {Navigation::Mode::None};
        }
    if (m_QueueFullLowerLabel)
        m_QueueFullLowerLabel->SetActive(NetworkTypeHandler::IsClient());
}

void ControlUICustomGamePanel::MakeGames()
{
    const SceneObject& original = *m_AddCustomGameButtonTemplate->object;
    m_AddCustomGameButtonTemplate->object->SetActive(false);
    std::vector<MiniGame> games = EnabledGames::Instance()->GetAllMiniGames(EXCLUDE_DISABLED | EXCLUDE_NON_A_GAME | EXCLUDE_TUTORIAL);
    std::stable_sort(games.begin(), games.end(),
                     [](const MiniGame& one, const MiniGame& other) { return one.coreMechanic < other.coreMechanic; });
    for (const MiniGame& game : games) {
        const Ref<SceneObject> made = Instantiate(m_AddCustomGameButtonTemplate->object, original.transform().Parent());
        const auto button = made->Get<ControlUIGameGroupButton>();
        made->SetActive(true);
        button->OnButtonClicked.Add(this, &ControlUICustomGamePanel::OnGameGroupClicked);
        button->SetGame(game);
        m_AddedCustomGameButtons.push_back(button);
    }
}

void ControlUICustomGamePanel::MakeQueue()
{
    constexpr int atOnce = 4; // slots that fit on a phone: the list scrolls only beyond them
    const SceneObject& original = *m_RemoveCustomGameButtonTemplate->object;
    m_RemoveCustomGameButtonTemplate->object->SetActive(false);
    for (size_t i = 0; i < ControlUI::k_MaxGameCount; ++i) {
        const Ref<SceneObject> made = Instantiate(m_RemoveCustomGameButtonTemplate->object, original.transform().Parent());
        const auto slot = made->Get<ControlUIGameButton>();
        slot->SetItemId("Remove_" + std::to_string(i));
        made->SetActive(true);
        if (NetworkTypeHandler::IsClient())
            UIExtensions::NormalizeHighlight(*slot);
        made->Get<FocusingSelectable>()->Initialize(std::max<int>(0, i + 1 - atOnce), ControlUI::k_MaxGameCount - atOnce, false);
        slot->ToggleVisibility(false);
        m_ControlUI->AddItem(slot);
        m_RemoveCustomGameButtons.push_back(slot);
    }
}

void ControlUICustomGamePanel::OnCreate()
{
    BRGameObject::OnCreate();
    m_ThemeSelectPanel->OnClosed.Add(this, &ControlUICustomGamePanel::OnThemeClosed);
    if (m_QueueDragger && NetworkTypeHandler::IsClient())
        m_QueueDragger->OnDragStarted.Add(this, &ControlUICustomGamePanel::OnClientQueueScrolled);
    InitIfNot();
}

void ControlUICustomGamePanel::OnEnable()
{
    BRGameObject::OnEnable();
    SetupReadingOrder();
    for (const auto& slot : m_RemoveCustomGameButtons)
        slot->ToggleVisibility(false);
    if (!m_AddedCustomGameButtons.empty())
        m_AddedCustomGameButtons[0]->GameButton()->Select();
    for (const Ref<ScrollBar>& bar : m_ScrollBars)
        bar->value = 0;
}

void ControlUICustomGamePanel::OnFirstFrame() { SetupContainerNavigation(); }

void ControlUICustomGamePanel::OnDisable()
{
    m_ThemeSelectPanel->Hide();
    m_ThemeSelectPanel->HideAtOnce();
    BRGameObject::OnDisable();
}

// The queue

void ControlUICustomGamePanel::UpdateCustomGames(const std::vector<std::string>& gameKeys, bool forceRefresh)
{
    InitIfNot();
    std::map<std::string, int> occurrences;
    const size_t count = std::min(gameKeys.size(), m_RemoveCustomGameButtons.size());
    for (size_t i = 0; i < m_RemoveCustomGameButtons.size(); ++i) {
        ControlUIGameButton& slot = *m_RemoveCustomGameButtons[i];
        if (i < count) {
            if (!slot.IsVisible())
                slot.ResetAllProgress();
            ShowInQueue(slot, gameKeys[i], occurrences[gameKeys[i]]++);
        }
        slot.ToggleVisibility(i < count);
    }

    if (m_Note)
        m_Note->SetText(count > 0 ? "GEN_CUSTOM_REMOVE" : "GEN_CUSTOM_EMPTY");

    const bool isFull = count == ControlUI::k_MaxGameCount;
    if (std::exchange(m_hasMaxGamesSelected, isFull) != isFull || forceRefresh) {
        SetupMaxGamesReached(isFull);
        if (isFull) {
            m_ControlUI->CleanAllProgress();
            m_ThemeSelectPanel->Hide();
        }
        m_QueueFullOverlay->SetActive(isFull);
        if (isFull)
            m_RemoveCustomGameButtons[0]->Select();
    }
    SetupPlayButtonNavigation(!gameKeys.empty());
    HandleQueueUpdate(gameKeys.size());
}

void ControlUICustomGamePanel::ShowInQueue(ControlUIGameButton& slot, const std::string& gameKey, int occurrence)
{
    const size_t line = gameKey.find('_');
    const auto theme = ParseEnum<ETheme>(gameKey.substr(0, line));
    if (line == std::string::npos || !theme) {
        D::CoreError("Could not parse gameKey " + gameKey + " exception: it does not begin with a theme");
        return;
    }
    slot.SetItemId("Remove_" + gameKey + "_" + std::to_string(occurrence));
    slot.SetGame(*theme, gameKey.substr(line + 1));
}

bool ControlUICustomGamePanel::IsQueueSelected() const
{
    return std::any_of(m_RemoveCustomGameButtons.begin(), m_RemoveCustomGameButtons.end(),
                       [](const auto& slot) { return slot->IsSelected(); });
}

// Scrolls to the game that was added last, unless the player has scrolled the queue on a phone, or selected a game in it on the television.
void ControlUICustomGamePanel::HandleQueueUpdate(int gamesInQueue)
{
    if (NetworkTypeHandler::IsClient() ? m_UserHasScrolled : IsQueueSelected())
        return;
    const int last = std::clamp<int>(gamesInQueue - 1, 0, m_RemoveCustomGameButtons.size() - 1);
    m_RemoveCustomGameButtons[last]->object->Get<FocusingSelectable>()->ScrollIntoFocus();
}

// Picking

void ControlUICustomGamePanel::OnGameGroupClicked(Ref<ControlUIGameGroupButton> game)
{
    const Ref<EventSystem> events = EventSystem::Current();
    m_selectedObject = events ? events->Selected() : nullptr;
    m_ThemeSelectPanel->Show(EnabledGames::Instance()->GetGameByLevelName(game->LevelName()));
    LeadUpFromQueue(m_ThemeSelectPanel->LowestButton());
    UIExtensions::LinkNavigationToDown(m_ThemeSelectPanel->LowestButton(), m_RemoveCustomGameButtons[0], true, false);
}

void ControlUICustomGamePanel::OnThemeAdded(const std::string& buttonId)
{
    D::UILogFormat("DEBUG : PRessed button with id = [{0}]", buttonId);
    if (NetworkTypeHandler::IsServer())
        m_ControlUI->PressControl(buttonId, ControlUI::CONTROLLER_GUID);
    else
        m_UserHasScrolled = false; // the queue scrolls to the new game once the host has added it
}

void ControlUICustomGamePanel::OnThemeClosed()
{
    const Ref<EventSystem> events = EventSystem::Current();
    if (events && m_selectedObject && m_selectedObject->IsActive())
        events->Select(m_selectedObject);
    if (!m_hasMaxGamesSelected)
        LeadUpFromQueue(Game(1));
}

// An entry of a snapping list

void CustomGameScrollItem::SetButtons(bool usable, bool instant)
{
    for (Tween& fade : m_TweenAnimations)
        fade.Kill();
    m_TweenAnimations.clear();
    for (const Ref<WidgetGroup>& button : m_ThemeButtons) {
        button->interactable = button->blocksPointer = usable;
        if (instant)
            button->alpha = usable;
        else
            m_TweenAnimations.push_back(FadeTo(*button, usable, 1));
    }
    OnFocusChanged(usable);
}
