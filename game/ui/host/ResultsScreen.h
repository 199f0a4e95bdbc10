#pragma once
#include "ResultsRow.h"
#include "ResultsStage.h"
#include "ScoreTables.h"

// After each game: everybody stands on a stage, points become columns and stars, the best one cheers, and all change places by the stars of
// the session. Runs in real time, since the game stands still behind it.
class UIMinigamePlayerScoreScreen : public BRGameObject, public ISceneContextInjector {
public:
    Ref<UIServerScoreTable> ScoreTableWidget; // whose faces it takes

    void UpdatePlayers(std::vector<Ref<PlayerData>> players) { m_Players = std::move(players); }
    Routine AnimateGameEnded(bool showLeaderboard, bool waitForInput); // the board has its own totals

    void OnCreate() override;
    void OnDestroy() override;

private:
    void InitWidgetsAndAvatars();
    void TakeAvatar(UIMinigamePlayerScoreWidget& row);
    void InitLabels();
    Routine Fade(bool fadeIn);
    Routine AnimateMovePlayerWidgets();
    Routine AnimateScoring();
    void ShowFeelings(size_t ape, int32_t (PlayerData::*count)() const); // the best one cheers in the light, the last one sulks
    void AnimateWinners();
    Routine AnimateLeaderboard();
    float CheckAndAnimateLeaderboardChange(); // seconds; 0 when all keep their places
    float ReorderLeaderboard(const std::vector<size_t>& newIndexOrder);

    Ref<Group> m_CanvasGroup;
    Ref<UIMinigamePlayerScoreWidget> ScoreWidgetPrefab;
    Ref<Rectangle> WidgetHolder;
    Ref<ResultsStage> m_StagePrefab;
    Ref<Rectangle> m_Places;                            // of four; fewer stand in the middle
    Ref<SceneObject> m_WaitForPress;                    // in the title's place
    Ref<Group> m_Marks;                                 // how many points bring stars: until all have theirs
    Ref<SceneObject> m_Confetti;                        // over the first place
    Ref<Group> m_Heading;                               // once the faces have left its place
    std::vector<Ref<Transform>> m_ScoreWidgetPositions; // of the rows, from the first place down
    float m_FadeSpeed = 4;                              // alpha a second
    std::vector<Ref<BriLocTextLocalizer>> m_StarLabels; // points for one, two and three stars
    Ref<BriLocTextLocalizer> m_TitleLabel, m_NumberOfGames;

    Ref<ResultsStage> m_Stage;
    std::vector<Ref<PlayerData>> m_Players;                          // the best first
    std::vector<Ref<UIMinigamePlayerScoreWidget>> m_ScoreWidgetList; // in the same order, also when rows have changed places

    CLASS(UIMinigamePlayerScoreScreen, BRGameObject, m_CanvasGroup, ScoreWidgetPrefab, WidgetHolder, m_StagePrefab, m_Places,
          m_WaitForPress, m_Marks, m_Confetti, m_Heading, m_ScoreWidgetPositions, m_FadeSpeed, m_StarLabels, m_TitleLabel, m_NumberOfGames)
};
