// Gamepad navigation on the custom games panel: back button, two rows of games, queue, play button.
#include "ControlUI.h"
#include "CustomGamePanel.h"
#include "game/foundation/D.h"

using UIExtensions::LinkNavigationOnwards;
using UIExtensions::LinkNavigationToDown;

Ref<Selectable> ControlUICustomGamePanel::Game(size_t index) const
{
    return index < m_AddedCustomGameButtons.size() ? m_AddedCustomGameButtons[index]->GameButton() : Ref<Selectable>();
}

void ControlUICustomGamePanel::SetupInitialNavigation()
{
    D::UILog("DEBUG : Setup initial btn navigation");
    SetupNavigationForAvailableGamesList();
    SetupLinksForAvailableAndAddedGames(true);
}

void ControlUICustomGamePanel::SetupNavigationForAvailableGamesList()
{
    const int count = m_AddedCustomGameButtons.size(), rows = std::max(1, m_GameRows), columns = (count + rows - 1) / rows;
    for (int i = 0; i < count; ++i) {
        if (i % rows != rows - 1 && i + 1 < count)
            LinkNavigationToDown(Game(i), Game(i + 1), true, true);
        m_AddedCustomGameButtons[i]->FocusingSelectable()->Initialize(i / rows, columns - 1, false);
    }
}

// The reading direction depends on the language.
void ControlUICustomGamePanel::SetupReadingOrder()
{
    const size_t rows = std::max(1, m_GameRows);
    for (size_t i = 0; i < m_AddedCustomGameButtons.size() + rows; ++i)
        LinkNavigationOnwards(i < rows ? Ref<Selectable>() : Game(i - rows), Game(i));
    Ref<Selectable> last;
    for (const auto& slot : m_RemoveCustomGameButtons)
        LinkNavigationOnwards(std::exchange(last, slot), slot);
    LinkNavigationOnwards(last, {});
}

void ControlUICustomGamePanel::LeadUpFromQueue(const Ref<Selectable>& to)
{
    for (const auto& slot : m_RemoveCustomGameButtons)
        LinkNavigationToDown(to, slot, false, true);
}

void ControlUICustomGamePanel::SetupLinksForAvailableAndAddedGames(bool toggled)
{
    for (size_t i = 0; i < m_AddedCustomGameButtons.size(); ++i)
        if (const size_t rows = std::max(1, m_GameRows); i % rows == rows - 1)
            LinkNavigationToDown(Game(i), toggled ? m_RemoveCustomGameButtons[0] : Ref<ControlUIGameButton>(), true, false);
    LeadUpFromQueue(toggled ? Game(1) : Ref<Selectable>());
}

void ControlUICustomGamePanel::SetupContainerNavigation()
{
    const auto buttonIn = [](const Ref<SceneObject>& holder) {
        return holder ? holder->InChildren<ControlUIButton>(true) : Ref<ControlUIButton>();
    };
    m_PlayButton = buttonIn(m_PlayButtonHolder);
    m_BackButton = buttonIn(m_BackButtonHolder);
    D::UILogFormat("DEBUG : Setup navigation play=[{0}] back=[{1}]", bool(m_PlayButton), bool(m_BackButton));
    for (size_t i = 0; i < m_AddedCustomGameButtons.size(); i += std::max(1, m_GameRows))
        LinkNavigationToDown(m_BackButton, Game(i), false, true);
    if (m_PlayButton)
        m_PlayButton->navigation = {Navigation::Mode::Explicit, m_RemoveCustomGameButtons[0]};
    if (m_BackButton)
        m_BackButton->navigation = {Navigation::Mode::Explicit, {}, Game(0)};
    SetupMaxGamesReached(m_hasMaxGamesSelected);
}

void ControlUICustomGamePanel::SetupMaxGamesReached(bool hasMaxGames)
{
    SetupLinksForAvailableAndAddedGames(!hasMaxGames);
    LinkNavigationToDown(m_BackButton, hasMaxGames ? Ref<Selectable>(m_RemoveCustomGameButtons[0]) : Game(0), true, false);
    LeadUpFromQueue(hasMaxGames ? m_BackButton : Game(1));
}

void ControlUICustomGamePanel::SetupPlayButtonNavigation(bool toggled)
{
    for (const auto& slot : m_RemoveCustomGameButtons)
        LinkNavigationToDown(slot, toggled ? m_PlayButton : Ref<Selectable>(), true, false);
    if (!toggled && m_PlayButton && m_PlayButton->IsSelected())
        m_RemoveCustomGameButtons[0]->Select();
}
