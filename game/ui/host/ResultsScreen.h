#pragma once
#include "ResultsRow.h"
#include "ResultsStage.h"
#include "ScoreTables.h"

// The results after each game: the players' apes stand on a stage, points become columns and stars, the best ape cheers, and the players
// are reordered by their stars in the session. It runs in real time, because game time is stopped behind it.
class UIMinigamePlayerScoreScreen : public BRGameObject, public ISceneContextInjector {
public:
    Ref<UIServerScoreTable> ScoreTableWidget; // the results take the players' widgets out of it

    void UpdatePlayers(std::vector<Ref<PlayerData>> players) { m_Players = std::move(players); }
    Routine AnimateGameEnded(bool showLeaderboard, bool waitForInput); // no leaderboard in the board game, which has its own

    void OnCreate() override;
    void OnDestroy() override;

private:
    void InitWidgetsAndAvatars();
    void TakeAvatar(UIMinigamePlayerScoreWidget& row);
    void InitLabels();
    Routine Fade(bool fadeIn);
    Routine AnimateMovePlayerWidgets();
    Routine AnimateScoring();
    // Compares the players by `count`, their points or stars: the best ape cheers in a spotlight, the last one sulks, the others applaud.
    void ShowFeelings(size_t ape, int32_t (PlayerData::*count)() const);
    void AnimateWinners();
    Routine AnimateLeaderboard();
    float CheckAndAnimateLeaderboardChange(); // returns seconds; 0 if the order stays the same
    float ReorderLeaderboard(const std::vector<size_t>& newIndexOrder);

    Ref<WidgetGroup> m_CanvasGroup;
    Ref<UIMinigamePlayerScoreWidget> ScoreWidgetPrefab;
    Ref<Rectangle> WidgetHolder;
    Ref<ResultsStage> m_StagePrefab;
    Ref<Rectangle> m_Places;                            // contains the four positions; moved to centre fewer players
    Ref<SceneObject> m_WaitForPress;                    // replaces the title
    Ref<WidgetGroup> m_Marks;                           // how many points earn stars; fades out when all players have theirs
    Ref<SceneObject> m_Confetti;                        // shown when the winner is announced
    Ref<WidgetGroup> m_Heading;                         // fades in once the faces have moved out of its way
    std::vector<Ref<Transform>> m_ScoreWidgetPositions; // of the rows, from first to last place
    float m_FadeSpeed = 4;                              // alpha per second
    std::vector<Ref<BriLocTextLocalizer>> m_StarLabels; // points for one, two and three stars
    Ref<BriLocTextLocalizer> m_TitleLabel, m_NumberOfGames;

    Ref<ResultsStage> m_Stage;
    std::vector<Ref<PlayerData>> m_Players;                          // sorted by the game's points, the best first
    std::vector<Ref<UIMinigamePlayerScoreWidget>> m_ScoreWidgetList; // in the order of m_Players, even after the rows have moved

    CLASS(UIMinigamePlayerScoreScreen, BRGameObject, m_CanvasGroup, ScoreWidgetPrefab, WidgetHolder, m_StagePrefab, m_Places,
          m_WaitForPress, m_Marks, m_Confetti, m_Heading, m_ScoreWidgetPositions, m_FadeSpeed, m_StarLabels, m_TitleLabel, m_NumberOfGames)
};
