#pragma once
#include "game/audio/AudioHelper.h"
#include "game/ui/shared/Followers.h"
#include "PlayerAvatarWidget.h"

// One player on the results screen: points fill a gauge, the gauge brings stars, and the stars fly to those of the session.
class UIMinigamePlayerScoreWidget : public BRGameObject, public ISceneContextInjector {
public:
    Ref<PlayerAvatarWidget> AvatarWidget; // stands on it
    Ref<PlayerData> Player() const { return m_PlayerData; }
    Ref<Rectangle> AvatarPosition() const { return m_AvatarPosition; }
    void SetPlayer(Ref<PlayerData> player);

    // What happens, in this order
    void AnimateScoreLabelAppear() { WidgetAnimator->SetTrigger("ScoreLabelAppear"); }
    void AnimateScoreLabelDisappear() { WidgetAnimator->SetTrigger("ScoreLabelDisappear"); }
    float AnimateBarFill(); // seconds that it takes
    Routine AnimateWinCoro();
    void AnimateWinnerDissapear();
    Routine AnimateStackingCoro();
    void AnimateTotalScorePanel() { WidgetAnimator->SetTrigger("TotalStarsAppear"); }
    Routine AnimateStarToScoreCoro();
    void ToggleBarisibility(bool shown) { FillBarImage->transform().Parent()->object->SetActive(shown); } // with its marks
    Routine AnimateStarToAvatarCoro(); // on the board, which has its own totals

    void OnAnimationEvent(const std::string& eventName); // "star": one has landed. Called by its clips

    void OnCreate() override;

private:
    enum class Star { Winner, First, Second, Third };
    void Animate(Star star, const char* what); // "Appear": sets "Star2Appear" or "StarWinnerAppear"
    void BarFillUpdated();
    void BarFillComplete();

    Ref<Animator> WidgetAnimator;
    Ref<Image> FillBarImage;
    float m_GaugeFillTime = 1.5f; // seconds for all of it
    Ref<Rectangle> m_AvatarPosition;
    Ref<Label> m_StarsText, m_RoundScoreText;
    std::vector<float> m_StarTriggers{.333f, .666f, .999f}; // shares of the gauge
    float m_StarAppearingPreTime = .1f;                     // share of the gauge before it gets there

    Ref<PlayerData> m_PlayerData;
    bool IsWinner = false;                   // of the round
    int m_StarsWon = 0, m_TotalStarsWon = 0; // in this game; shown
    float m_TotalGaugeFill = 0, m_OldFillRatio = 0;
    AudioClipHandle m_FillSound;

    CLASS(UIMinigamePlayerScoreWidget, BRGameObject, WidgetAnimator, FillBarImage, m_GaugeFillTime, m_AvatarPosition, m_StarsText,
          m_RoundScoreText, m_StarTriggers, m_StarAppearingPreTime)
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
