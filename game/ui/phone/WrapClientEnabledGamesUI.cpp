#include "WrapClientEnabledGamesUI.h"
#include "engine/ui/Layout.h"
#include "game/audio/AudioHelper.h"
#include "game/loc/BriLoc.h"
#include "game/ui/shared/PlayerColored.h"
#include "UIClientGeneric.h"

REGISTER(WrapClientEnabledGamesUI, OnBackButtonClicked)

void WrapClientEnabledGamesUI::OnCreate() { Inject(clientSceneContext, *object); }

void WrapClientEnabledGamesUI::SetGameIds(std::vector<uint8_t> gameIds)
{
    m_GameIds = std::move(gameIds);
    std::vector<MiniGame> games;
    for (uint8_t id : m_GameIds)
        if (id < EnabledGames::Instance()->GamesToPlay().size()) // the television may know more games than this phone
            games.push_back(EnabledGames::Instance()->GetMinigame(id));
    CreateListOfEnabledGames(std::move(games));
}

void WrapClientEnabledGamesUI::CreateListOfEnabledGames(std::vector<MiniGame> miniGames)
{
    CleanListOfEnabledGames();
    std::erase_if(miniGames, [](const MiniGame& game) { return !game.VisibleOnClient; });
    std::stable_sort(miniGames.begin(), miniGames.end(),
                     [](const MiniGame& a, const MiniGame& b) { return a.OrderInGameList < b.OrderInGameList; });
    for (const MiniGame& game : miniGames)
        AddButton(BriLocalizedUpper(game.displayName), [this, id = game.Id()] { OnMinigameClicked(id); });
    m_ShowingGameList = true;
}

void WrapClientEnabledGamesUI::AddButton(const std::string& text, Callback<void()> onClick)
{
    const Ref<SceneObject> button = Instantiate(m_ButtonPrefab, m_listContainer->transform());
    button->name = text;
    button->GetOrAdd<LayoutElement>()->preferredHeight = 400;
    button->InChildren<Label>(true)->SetText(text);
    button->Get<Button>()->onClick.Add([onClick] {
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_BUTTON_PRESS);
        onClick();
    });
    if (const Ref<PlayerColoredGraphic> colored = button->InChildren<PlayerColoredGraphic>(true))
        colored->SetPlayer(PlayerData::LocalData());
    m_buttons.push_back(button);
}

void WrapClientEnabledGamesUI::CleanListOfEnabledGames()
{
    for (const Ref<SceneObject>& button : m_buttons)
        if (button)
            Destroy(button);
    m_buttons.clear();
}

void WrapClientEnabledGamesUI::OnMinigameClicked(uint8_t gameId)
{
    CleanListOfEnabledGames();
    const std::vector<ThemeSettings> themes = EnabledGames::Instance()->GetMinigame(gameId).availableThemes;
    if (themes.empty() || (themes.size() == 1 && themes[0].Theme == ETheme::UNIVERSAL))
        return OnMinigameSelected(gameId, 0, 0);
    for (const ThemeSettings& theme : themes)
        if (theme.VisibleOnClient && !theme.Disabled)
            AddButton(UpperCase(EnumName(theme.Theme)),
                      [this, gameId, id = static_cast<uint8_t>(theme.Theme)] { OnMinigameThemeClicked(gameId, id); });
    m_BackButton->SetActive(true);
    m_ShowingGameList = false;
}

void WrapClientEnabledGamesUI::OnMinigameThemeClicked(uint8_t gameId, uint8_t themeId)
{
    CleanListOfEnabledGames();
    m_ShowingGameList = false;
    OnMinigameSelected(gameId, themeId, 0);
}

void WrapClientEnabledGamesUI::OnBackButtonClicked()
{
    if (m_ShowingGameList)
        clientSceneContext->ClientUI()->ChangeState(GubboClientState::EClientUIState::CONTROL);
    else
        SetGameIds(m_GameIds);
}
