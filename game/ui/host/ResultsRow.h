#pragma once
#include "engine/animation/Tween.h"
#include "game/audio/AudioHelper.h"
#include "game/ui/shared/Followers.h"
#include "PlayerAvatarWidget.h"

// One player on the results screen. Points raise the player's column, each mark that the column reaches earns a star, and the stars are
// added to those of the session.
class UIMinigamePlayerScoreWidget : public BRGameObject, public ISceneContextInjector {
public:
    Ref<PlayerAvatarWidget> AvatarWidget; // the player's face, below the column
    Ref<PlayerData> Player() const { return m_PlayerData; }
    Ref<Rectangle> AvatarPosition() const { return m_AvatarPosition; }
    Ref<Rectangle> Top() const { return m_Top; } // of its column
    void SetPlayer(Ref<PlayerData> player);

    // Steps of the results, in this order
    void AnimateScoreLabelAppear(); // also raises the column out of the floor
    void AnimateScoreLabelDisappear() { WidgetAnimator->SetTrigger("ScoreLabelDisappear"); }
    float AnimateBarFill(); // returns its duration in seconds
    Routine AnimateWinCoro(bool isDraw);
    void AnimateWinnerDissapear();
    Routine AnimateStackingCoro();
    void AnimateTotalScorePanel() { WidgetAnimator->SetTrigger("TotalStarsAppear"); }
    Routine AnimateStarToScoreCoro();
    void MoveToStanding(int32_t mostStars); // from now on, the column's height shows the session's stars
    Routine AnimateStarToAvatarCoro();      // in the board game, which shows the totals itself

    void OnAnimationEvent(const std::string& eventName); // called by its clips; "star": a star has reached the total

    void OnCreate() override;

private:
    enum class Star { Winner, First, Second, Third };
    void Animate(Star star, const char* what); // "Appear" sets the trigger "Star2Appear" or "StarWinnerAppear"
    Tween MoveTop(float height, float seconds);
    float HeightAt(float fill) const { return Lerp(m_Heights.x, m_Heights.y, fill); }
    void BarFillUpdated();
    void BarFillComplete();

    Ref<Animator> WidgetAnimator;
    Ref<Rectangle> m_Top;
    Vector2 m_Heights{90, 390};   // the column's height without points, and with all stars
    float m_GaugeFillTime = 1.5f; // seconds to fill the whole column
    Ref<Rectangle> m_AvatarPosition;
    Ref<Rectangle> m_Stars; // parent of the stars; moved in the board game to centre their row
    Ref<Label> m_StarsText, m_RoundScoreText;
    Ref<BriLocTextLocalizer> m_WinnerText;
    std::vector<float> m_StarTriggers{.333f, .666f, .999f}; // how full the column must be for each star, from 0 to 1
    float m_StarAppearingPreTime = .1f;                     // share of the column by which a star appears before its mark is reached

    Ref<PlayerData> m_PlayerData;
    bool IsWinner = false;                   // of the round
    int m_StarsWon = 0, m_TotalStarsWon = 0; // in this game; in the session, as displayed
    float m_Fill = 0, m_TotalGaugeFill = 0, m_OldFillRatio = 0;
    AudioClipHandle m_FillSound;

    CLASS(UIMinigamePlayerScoreWidget, BRGameObject, WidgetAnimator, m_Top, m_Heights, m_GaugeFillTime, m_AvatarPosition, m_Stars,
          m_StarsText, m_RoundScoreText, m_WinnerText, m_StarTriggers, m_StarAppearingPreTime)
};

// A medal over a player in the level. It never covers the scores.
class UIMedalWidget : public Component {
public:
    static constexpr int order = UIFollower::order + 1; // after UIFollower has positioned it

    void SetPlace(int place); // 1 to 4
    void HideAll();

    void OnAfterFrame() override;

private:
    std::vector<Ref<SceneObject>> m_Medals; // from first to last place
    Ref<BriLocTextLocalizer> m_PlaceText;

    CLASS(UIMedalWidget, Component, m_Medals, m_PlaceText)
};
