#pragma once
#include "engine/ui/Canvas.h"
#include "game/session/ScoringManager.h"
#include "PlayerAvatarWidget.h"

// Positions of the players' scores. Each kind of game has its own layout.
class UIWidgetPositioning : public Component {
public:
    std::vector<Ref<Transform>> WidgetOriginalPositions; // in the order in which players joined

    CLASS(UIWidgetPositioning, Component, WidgetOriginalPositions)
};

// Shows all players' faces and scores during a game.
class UIServerScoreTable : public BRGameObject, public ISceneContextInjector {
public:
    virtual void CreateScoreTables(const std::vector<Ref<PlayerData>>& players); // replaces the previous ones
    virtual void ClearScoreTables();
    void SetWidgetPositions(Ref<UIWidgetPositioning> positions) { m_widgetPositioning = positions; }
    const std::vector<Ref<PlayerAvatarWidget>>& AvatarWidgets() const { return m_AvatarWidgets; }

    void OnFirstFrame() override;

protected:
    Ref<PlayerAvatarWidget> CreateWidget(const Transform& place, Ref<Transform> parent, Ref<PlayerData> player,
                                         PlayerAvatarWidget::DisplayMode mode);

    std::vector<Ref<PlayerAvatarWidget>> m_AvatarWidgets;

private:
    Ref<PlayerAvatarWidget> m_AvatarWidgetPrefab;

    Ref<UIWidgetPositioning> m_widgetPositioning;

    CLASS(UIServerScoreTable, BRGameObject, m_AvatarWidgetPrefab)
};

// A team's total score, framed in its players' colours.
class UITeamScore : public BRGameObject {
public:
    using Colors = std::array<Color, 2>;

    void SetPlayerColors(const Colors& colors);
    void SetPoints(int32_t points);

private:
    std::vector<Ref<Image>> m_FirstHalf, m_SecondHalf; // in one player's colour, and in the other's
    Ref<Label> m_PointsLabel;

    int32_t m_Points = 0;
    Tween m_Bounce;

    CLASS(UITeamScore, BRGameObject, m_FirstHalf, m_SecondHalf, m_PointsLabel)
};

// Shows two teams on opposite sides, each with one score.
class UIServerScoreTeamTable : public UIServerScoreTable {
public:
    void CreateScoreTables(const std::vector<Ref<PlayerData>>& players) override;
    void ClearScoreTables() override;
    void AnimateTeamMatchup();
    void Hide();

    void OnCreate() override;

private:
    struct Team {
        Ref<WidgetGroup> ScoreCanvas;
        Ref<UITeamScore> Score;
        std::vector<Ref<Transform>> PlayerAvatarDummy; // positions of the team's players
        RECORD(ScoreCanvas, Score, PlayerAvatarDummy)

        std::vector<Ref<PlayerAvatarWidget>> widgets;
    };
    Team& TeamOf(EPlayerTeam team) { return team == EPlayerTeam::One ? m_TeamOne : m_TeamTwo; }
    EPlayerTeam TeamOfPlayer(const std::string& guid);
    void OnPlayerPointsChanged(const OnPlayerPointsChangedEvent& event);

    Team m_TeamOne, m_TeamTwo;

    Ref<Animator> m_Animator;

    CLASS(UIServerScoreTeamTable, UIServerScoreTable, m_TeamOne, m_TeamTwo)
};
