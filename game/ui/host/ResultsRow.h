#pragma once
#include "engine/animation/Tween.h"
#include "game/audio/AudioHelper.h"
#include "game/ui/shared/Followers.h"
#include "PlayerAvatarWidget.h"

// One player on the results screen: points raise a column, its marks bring stars, and the stars fly to those of the session.
class UIMinigamePlayerScoreWidget : public BRGameObject, public ISceneContextInjector {
public:
    Ref<PlayerAvatarWidget> AvatarWidget; // stands on it
    Ref<PlayerData> Player() const { return m_PlayerData; }
    Ref<Rectangle> AvatarPosition() const { return m_AvatarPosition; }
    Ref<Rectangle> Top() const { return m_Top; } // of its column
    void SetPlayer(Ref<PlayerData> player);

    // What happens, in this order
    void AnimateScoreLabelAppear(); // and the column comes out of the floor
    void AnimateScoreLabelDisappear() { WidgetAnimator->SetTrigger("ScoreLabelDisappear"); }
    float AnimateBarFill(); // seconds that it takes
    Routine AnimateWinCoro(bool isDraw);
    void AnimateWinnerDissapear();
    Routine AnimateStackingCoro();
    void AnimateTotalScorePanel() { WidgetAnimator->SetTrigger("TotalStarsAppear"); }
    Routine AnimateStarToScoreCoro();
    void MoveToStanding(int32_t mostStars); // from now on its column shows the stars of the session
    Routine AnimateStarToAvatarCoro();      // on the board, which has its own totals

    void OnAnimationEvent(const std::string& eventName); // "star": one has landed. Called by its clips

    void OnCreate() override;

private:
    enum class Star { Winner, First, Second, Third };
    void Animate(Star star, const char* what); // "Appear": sets "Star2Appear" or "StarWinnerAppear"
    Tween MoveTop(float height, float seconds);
    float HeightAt(float fill) const { return Lerp(m_Heights.x, m_Heights.y, fill); }
    void BarFillUpdated();
    void BarFillComplete();

    Ref<Animator> WidgetAnimator;
    Ref<Rectangle> m_Top;
    Vector2 m_Heights{90, 390};   // of the column without points, and with all stars
    float m_GaugeFillTime = 1.5f; // seconds for all of it
    Ref<Rectangle> m_AvatarPosition;
    Ref<Rectangle> m_Stars; // as many as may be won, from left to right; the winner's is the first
    Ref<Label> m_StarsText, m_RoundScoreText;
    Ref<BriLocTextLocalizer> m_WinnerText;
    std::vector<float> m_StarTriggers{.333f, .666f, .999f}; // shares of the column
    float m_StarAppearingPreTime = .1f;                     // share of the column before it gets there

    Ref<PlayerData> m_PlayerData;
    bool IsWinner = false;                   // of the round
    int m_StarsWon = 0, m_TotalStarsWon = 0; // in this game; shown
    float m_Fill = 0, m_TotalGaugeFill = 0, m_OldFillRatio = 0;
    AudioClipHandle m_FillSound;

    CLASS(UIMinigamePlayerScoreWidget, BRGameObject, WidgetAnimator, m_Top, m_Heights, m_GaugeFillTime, m_AvatarPosition, m_Stars,
          m_StarsText, m_RoundScoreText, m_WinnerText, m_StarTriggers, m_StarAppearingPreTime)
};

// A medal over a player in the level, but never over the scores.
class UIMedalWidget : public Component {
public:
    static constexpr int order = UIFollower::order + 1; // after it has been put over its player

    void SetPlace(int place); // 1 to 4
    void HideAll();

    void OnAfterFrame() override;

private:
    std::vector<Ref<SceneObject>> m_Medals; // the first place first
    Ref<BriLocTextLocalizer> m_PlaceText;

    CLASS(UIMedalWidget, Component, m_Medals, m_PlaceText)
};
