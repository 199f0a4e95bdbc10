#pragma once
#include "game/framework/level/SceneContext.h"
#include "game/session/EnabledGames.h"

// For developers: starts any game in any theme from the phone. Lists the games first, then the themes of the chosen game.
class WrapClientEnabledGamesUI : public BRMonoBehaviour, public IClientSceneContextInjector {
public:
    Delegate<uint8_t, uint8_t, uint8_t> OnMinigameSelected; // game, theme, mode

    void SetGameIds(std::vector<uint8_t> gameIds);
    void CreateListOfEnabledGames(std::vector<MiniGame> miniGames);
    void CleanListOfEnabledGames();
    void OnMinigameClicked(uint8_t gameId);
    void OnMinigameThemeClicked(uint8_t gameId, uint8_t themeId);
    void OnBackButtonClicked();

    void OnCreate() override;

private:
    void AddButton(const std::string& text, Callback<void()> onClick);

    Ref<SceneObject> m_listContainer, m_ButtonPrefab, m_BackButton;

    std::vector<uint8_t> m_GameIds;
    std::vector<Ref<SceneObject>> m_buttons;
    bool m_ShowingGameList = false; // false: showing the themes of a game

    CLASS(WrapClientEnabledGamesUI, BRMonoBehaviour, m_listContainer, m_ButtonPrefab, m_BackButton)
};
