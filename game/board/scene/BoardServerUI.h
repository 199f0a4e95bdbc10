#pragma once
#include "BoardServerSceneContext.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Label.h"
#include "game/loc/Localizers.h"
#include "game/ui/host/UIServerGeneric.h"

// A game's icon in the frame of a theme.
class BoardUIGameIcon : public BRGameObject {
public:
    void SetGameIcon(const std::string& levelName, ETheme theme);

private:
    Ref<Image> m_GameIcon, m_ThemeBackIcon, m_ThemeFrontIcon;

    CLASS(BoardUIGameIcon, BRGameObject, m_GameIcon, m_ThemeBackIcon, m_ThemeFrontIcon)
};

// The board's user interface on the television: names the next game, and spins reels of games or faces until one is chosen.
class BoardServerUI : public InLevel<UIServerGameSpecific, IBoardSceneContextInjector> {
public:
    // `header` is a text key
    Routine ShowGameToPlay(std::string header, std::string levelName, ETheme theme);
    Routine ShowRandomGameSelector(std::string header, std::string levelName, ETheme theme);
    Routine ShowRandomPlayerSelector(std::string header, Ref<ServerPlayer> choosedPlayer, std::vector<Ref<ServerPlayer>> players);
    void HideRandomizer();

    void OnCreate() override;

private:
    Routine ShowRandomizer(std::string header, std::string selected, bool isPlayerRandomizer);
    void FillGames(const std::string& levelName, ETheme theme);
    void FillPlayers(Ref<ServerPlayer> chosen, std::vector<Ref<ServerPlayer>> players);

    Ref<BoardUIGameIcon> m_GameIconPrefab;

    // The reels. They stop with the fourth face or the fifth game in the middle
    Ref<SceneObject> m_RandomPanel;
    Ref<BriLocTextLocalizer> m_RPHeaderText, m_RPNameText;
    Ref<SceneObject> m_RPTextPanel; // shows the name of the chosen game or player
    Ref<Transform> m_RPGameIconsGridPanel, m_RPPlayerIconsGridPanel;
    Ref<Transform> m_RPChosenPlayerContainer; // appears with the name: the chosen face, larger

    // The next game
    Ref<BriLocTextLocalizer> m_AHeaderText, m_ANameText;
    Ref<BoardUIGameIcon> m_AIcon;

    Ref<Animator> m_Animator;

    CLASS(BoardServerUI, UIServerGameSpecific, m_GameIconPrefab, m_RandomPanel, m_RPHeaderText, m_RPNameText, m_RPTextPanel,
          m_RPGameIconsGridPanel, m_RPPlayerIconsGridPanel, m_RPChosenPlayerContainer, m_AHeaderText, m_ANameText, m_AIcon)
};
