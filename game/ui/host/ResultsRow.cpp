#include "ResultsRow.h"
#include "game/camera/AreaBelowScores.h"
#include "game/foundation/BRTimeManager.h"
#include "game/framework/level/GameRules.h"
#include "game/ui/shared/PlayerColored.h"

REGISTER(UIMinigamePlayerScoreWidget, OnAnimationEvent)
REGISTER(UIMedalWidget, HideAll)

using Sounds = AudioList::Sounds;

static constexpr float betweenStars = .2f; // seconds

void UIMinigamePlayerScoreWidget::OnCreate() { Inject(sceneContext, *object); }

void UIMinigamePlayerScoreWidget::SetPlayer(Ref<PlayerData> player)
{
    m_PlayerData = player;
    m_RoundScoreText->SetText(std::to_string(player->PointsCount()));
    ApplyPlayerColors<PlayerColoredGraphic>(player, *object);
    m_TotalStarsWon = player->StarsCount() - player->StarsInLastLevel();
    m_StarsText->SetText(std::to_string(m_TotalStarsWon));
}

// The column

Tween UIMinigamePlayerScoreWidget::MoveTop(float height, float seconds)
{
    return TweenValue<float>(
        m_Top, [this] { return m_Top->anchoredPosition.y; }, [this](float y) { m_Top->anchoredPosition.y = y; }, height, seconds);
}

void UIMinigamePlayerScoreWidget::AnimateScoreLabelAppear()
{
    WidgetAnimator->SetTrigger("ScoreLabelAppear");
    MoveTop(HeightAt(0), .6f).SetEase(Ease::Back);
}

void UIMinigamePlayerScoreWidget::MoveToStanding(int32_t mostStars)
{
    MoveTop(HeightAt(static_cast<float>(m_PlayerData->StarsCount()) / static_cast<float>(std::max(1, mostStars))), .8f);
}

float UIMinigamePlayerScoreWidget::AnimateBarFill()
{
    m_TotalGaugeFill = Clamp01(sceneContext->GameRules()->GetPercentage(m_PlayerData->PointsCount()));
    const float duration = m_GaugeFillTime * m_TotalGaugeFill;
    if (m_PlayerData->PointsCount() > 0) {
        m_FillSound = AudioHelper::PlayAudio(Sounds::UI_ROUND_SS_BARFILL);
        TweenValue<float>(
            m_Top, [this] { return m_Fill; }, [this](float fill) { m_Fill = fill; }, m_TotalGaugeFill, duration)
            .SetEase(Ease::Linear)
            .OnUpdate({this, &UIMinigamePlayerScoreWidget::BarFillUpdated})
            .OnComplete({this, &UIMinigamePlayerScoreWidget::BarFillComplete});
    }
    m_StarsWon = static_cast<int>(std::ranges::count_if(m_StarTriggers, [&](float mark) { return m_TotalGaugeFill > mark; }));
    WidgetAnimator->SetInteger("StarsWon", m_StarsWon);
    return duration;
}

void UIMinigamePlayerScoreWidget::BarFillUpdated()
{
    m_Top->anchoredPosition.y = HeightAt(m_Fill);
    const auto passes = [&](float mark) { return m_OldFillRatio < mark && m_Fill >= mark; };
    for (size_t i = 0; i < m_StarTriggers.size(); ++i)
        if (passes(m_StarTriggers[i] - m_StarAppearingPreTime) && m_StarTriggers[i] <= m_TotalGaugeFill)
            Animate(static_cast<Star>(i + 1), "Appear");
    if (std::ranges::any_of(m_StarTriggers, passes))
        AudioHelper::PlayAudio(Sounds::GEN_ROUNDSCORESCREEN_STAR_REACHED);
    m_OldFillRatio = m_Fill;
    const float left = Clamp01((m_TotalGaugeFill - m_Fill) / m_TotalGaugeFill);
    m_RoundScoreText->SetText(std::to_string(std::lround(left * static_cast<float>(m_PlayerData->PointsCount()))));
}

void UIMinigamePlayerScoreWidget::BarFillComplete()
{
    m_RoundScoreText->SetText("0");
    m_RoundScoreText->object->SetActive(false);
    m_FillSound = AudioClipHandle::ReleaseHandle(m_FillSound);
}

// The stars

void UIMinigamePlayerScoreWidget::Animate(Star star, const char* what)
{
    WidgetAnimator->SetTrigger("Star" + (star == Star::Winner ? "Winner" : std::to_string(static_cast<int>(star))) + what);
}

Routine UIMinigamePlayerScoreWidget::AnimateWinCoro(bool isDraw)
{
    constexpr float reading = .8f; // seconds
    IsWinner = true;
    if (isDraw)
        m_WinnerText->SetText("GEN_DRAW");
    WidgetAnimator->SetTrigger("RoundWinnerTextAppear");
    co_await WaitForZorvikRealtime(reading);
    AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_ROUNDWINNER);
    AudioHelper::PlayAudio(Sounds::UI_ROUND_SS_CHEER);
    Animate(Star::Winner, "Appear");
    co_await WaitForZorvikRealtime(reading);
}

void UIMinigamePlayerScoreWidget::AnimateWinnerDissapear()
{
    if (IsWinner)
        WidgetAnimator->SetTrigger("RoundWinnerTextDisapear");
}

// Stacks the other stars onto the first one, which stays in place.
Routine UIMinigamePlayerScoreWidget::AnimateStackingCoro()
{
    for (int star = 2; star <= m_StarsWon; ++star) {
        Animate(static_cast<Star>(star), "Stack");
        co_await WaitForZorvikRealtime(betweenStars);
    }
    if (IsWinner) {
        Animate(Star::Winner, "Stack");
        co_await WaitForZorvikRealtime(betweenStars);
    }
    co_await NextFrame();
}

Routine UIMinigamePlayerScoreWidget::AnimateStarToScoreCoro()
{
    for (int star = IsWinner ? m_StarsWon + 1 : m_StarsWon; star > 0; --star) {
        Animate(star > m_StarsWon ? Star::Winner : static_cast<Star>(star), "FlyToEnd");
        co_await WaitForZorvikRealtime(betweenStars);
    }
    co_await NextFrame();
}

Routine UIMinigamePlayerScoreWidget::AnimateStarToAvatarCoro()
{
    constexpr float apart = 76; // distance between two stars in the animation clips
    const float missing = static_cast<float>(3 - m_StarsWon), first = IsWinner ? 0 : 1;
    m_Stars->anchoredPosition.x += apart / 2 * (missing - first); // centre the row
    for (int star = m_StarsWon; star >= (IsWinner ? 0 : 1); --star) {
        Animate(static_cast<Star>(star), "FlyToAvatar");
        co_await WaitForZorvikRealtime(betweenStars);
    }
    co_await NextFrame();
}

void UIMinigamePlayerScoreWidget::OnAnimationEvent(const std::string& eventName)
{
    if (eventName == "star")
        m_StarsText->SetText(std::to_string(++m_TotalStarsWon));
}

// Medals

void UIMedalWidget::SetPlace(int place)
{
    constexpr std::array names{"GEN_FIRST", "GEN_SECOND", "GEN_THIRD", "GEN_FOURTH"};
    const size_t index = static_cast<size_t>(std::clamp(place, 1, static_cast<int>(names.size())) - 1);
    HideAll();
    m_Medals.at(index)->SetActive(true);
    m_PlaceText->SetText(names[index]);
}

void UIMedalWidget::HideAll()
{
    for (const Ref<SceneObject>& medal : m_Medals)
        medal->SetActive(false);
}

void UIMedalWidget::OnAfterFrame()
{
    Rectangle& medal = static_cast<Rectangle&>(transform());
    medal.anchoredPosition.y = std::min(medal.anchoredPosition.y, AreaBelowScores::HighestText() - medal.Size().y / 2);
}
