#pragma once
#include "BoardServerSceneContext.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Label.h"
#include "game/loc/Localizers.h"
#include "game/ui/host/UIServerGeneric.h"

// A game's picture in the frame of its theme.
class BoardUIGameIcon : public BRGameObject {
public:
    void SetGameIcon(const std::string& levelName, ETheme theme);

private:
    Ref<Image> m_GameIcon, m_ThemeBackIcon, m_ThemeFrontIcon;

    CLASS(BoardUIGameIcon, BRGameObject, m_GameIcon, m_ThemeBackIcon, m_ThemeFrontIcon)
};

// The board's part of the television's interface: names the game that comes, and lets games and faces whirl by until one stays.
class BoardServerUI : public InLevel<UIServerGameSpecific, IBoardSceneContextInjector> {
public:
    // Texts are keys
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

    // What whirls: rows in which the fourth face and the fifth game come to rest in the middle
    Ref<SceneObject> m_RandomPanel;
    Ref<BriLocTextLocalizer> m_RPHeaderText, m_RPNameText;
    Ref<SceneObject> m_RPTextPanel; // with the name of what has stayed
    Ref<Transform> m_RPGameIconsGridPanel, m_RPPlayerIconsGridPanel;
    Ref<Transform> m_RPChosenPlayerContainer; // comes with the name: the face that has stayed, larger

    // The game that comes
    Ref<BriLocTextLocalizer> m_AHeaderText, m_ANameText;
    Ref<BoardUIGameIcon> m_AIcon;

    Ref<Animator> m_Animator;

    CLASS(BoardServerUI, UIServerGameSpecific, m_GameIconPrefab, m_RandomPanel, m_RPHeaderText, m_RPNameText, m_RPTextPanel,
          m_RPGameIconsGridPanel, m_RPPlayerIconsGridPanel, m_RPChosenPlayerContainer, m_AHeaderText, m_ANameText, m_AIcon)
};
