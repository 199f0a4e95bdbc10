#include "ResultsScreen.h"
#include "engine/animation/Tween.h"
#include "engine/data/Resources.h"
#include "engine/ui/Fades.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/CustomEases.h"
#include "game/foundation/D.h"
#include "game/framework/level/GameRules.h"
#include "game/session/FlowManager.h"
#include "UIServerGeneric.h"
#include "UISubtitles.h"
#include <numeric>
#include <ranges>

REGISTER(UIMinigamePlayerScoreScreen)

using Sounds = AudioList::Sounds;
using PlayerRow = Ref<UIMinigamePlayerScoreWidget>;

void UIMinigamePlayerScoreScreen::OnCreate()
{
    Inject(sceneContext, *object);
    m_CanvasGroup->alpha = 0;
    m_WaitForPress->SetActive(false);
}

void UIMinigamePlayerScoreScreen::OnDestroy()
{
    if (m_Stage)
        Destroy(m_Stage->object);
    BRGameObject::OnDestroy();
}

// The whole sequence

// Keeps the subtitles at the top during its lifetime, because the players' faces cover the usual position of subtitles.
struct SubtitlesAbove {
    SubtitlesAbove() { Put(UISubtitles::SubtitlePosition::UP); }
    ~SubtitlesAbove() { Put(UISubtitles::SubtitlePosition::DOWN); }

private:
    void Put(UISubtitles::SubtitlePosition place)
    {
        if (m_Subtitles)
            m_Subtitles->SetSubtitlePos(place);
    }
    Ref<UISubtitles> m_Subtitles = Find<UISubtitles>();
};

Routine UIMinigamePlayerScoreScreen::AnimateGameEnded(bool showLeaderboard, bool waitForInput)
{
    const SubtitlesAbove subtitles;
    m_NumberOfGames->SetText(FlowManager::Instance()->GamesPlayedInSessionString().value_or(""));
    sceneContext->ServerUI()->ToggleFloatingTexts(false);
    InitWidgetsAndAvatars();
    InitLabels();
    StartRoutine(Fade(true));
    co_await EndOfFrame();
    co_await AnimateMovePlayerWidgets();
    FadeTo(*m_Heading, 1, .3f);
    co_await WaitForZorvikRealtime(.4f);
    co_await AnimateScoring();
    co_await WaitForZorvikRealtime(1);

    FadeTo(*m_Marks, 0, .3f);
    AnimateWinners();
    co_await WaitForZorvikRealtime(.9f);
    for (const PlayerRow& row : m_ScoreWidgetList)
        row->AnimateScoreLabelDisappear();
    AudioHelper::PlayAudio(Sounds::GEN_ROUNDSCORESCREEN_STAR_REACHED);
    co_await WaitForZorvikRealtime(.7f);
    for (const PlayerRow& row : m_ScoreWidgetList)
        row->AnimateWinnerDissapear();
    co_await WaitForZorvikRealtime(.3f);

    for (const PlayerRow& row : m_ScoreWidgetList)
        co_await row->AnimateStackingCoro();
    if (showLeaderboard)
        co_await AnimateLeaderboard();
    else
        for (const PlayerRow& row : m_ScoreWidgetList)
            row->StartRoutine(row->AnimateStarToAvatarCoro());
    co_await WaitForZorvikRealtime(1.2f);
    if (waitForInput) {
        m_TitleLabel->object->SetActive(false);
        m_WaitForPress->SetActive(true);
    }
}

Routine UIMinigamePlayerScoreScreen::Fade(bool fadeIn)
{
    const float goal = fadeIn ? 1 : 0;
    for (m_CanvasGroup->alpha = 1 - goal; m_CanvasGroup->alpha != goal; co_await NextFrame())
        m_CanvasGroup->alpha = MoveTowards(m_CanvasGroup->alpha, goal, m_FadeSpeed * Time::realDelta);
}

// Columns and faces

void UIMinigamePlayerScoreScreen::InitWidgetsAndAvatars()
{
    const size_t faces = ScoreTableWidget ? ScoreTableWidget->AvatarWidgets().size() : 0;
    if (faces != m_Players.size())
        return D::UIError("InitPlayerWidgets - ScoreTable does not have correct amount of widgets! Have " + std::to_string(faces) +
                          ", but playerCount was: " + std::to_string(m_Players.size()));
    m_ScoreWidgetList.clear();
    std::ranges::stable_sort(m_Players, std::greater(), [](const Ref<PlayerData>& player) { return player->PointsCount(); });
    const float between = m_ScoreWidgetPositions[1]->Position().x - m_ScoreWidgetPositions[0]->Position().x;
    m_Places->anchoredPosition.x += between * static_cast<float>(m_ScoreWidgetPositions.size() - m_Players.size()) / 2;
    m_Stage = Instantiate(m_StagePrefab->object)->Get<ResultsStage>();
    m_Stage->HideLevel(sceneContext->Config()->Theme);
    for (size_t i = 0; i < m_Players.size(); ++i) {
        const Ref<SceneObject> made =
            Instantiate(ScoreWidgetPrefab->object, m_ScoreWidgetPositions.at(i)->Position(), Quaternion(1, 0, 0, 0), WidgetHolder);
        m_ScoreWidgetList.push_back(made->Get<UIMinigamePlayerScoreWidget>());
        m_ScoreWidgetList.back()->SetPlayer(m_Players[i]);
        TakeAvatar(*m_ScoreWidgetList.back());
        m_Stage->Add(m_Players[i], m_ScoreWidgetList.back()->Top());
    }
}

void UIMinigamePlayerScoreScreen::TakeAvatar(UIMinigamePlayerScoreWidget& row)
{
    for (const Ref<PlayerAvatarWidget>& avatar : ScoreTableWidget->AvatarWidgets())
        if (avatar->Player() && avatar->Player()->Guid == row.Player()->Guid) {
            avatar->transform().SetParent(&transform());
            avatar->SetWidgetScale(avatar->WidgetScale()); // apply its own size: during the level it is smaller
            avatar->SetIsAnimated(false);
            avatar->SetMode(PlayerAvatarWidget::DisplayMode::None);
            avatar->SetShouldUpdateScoreVisual(false);
            avatar->SetPlayer(row.Player());
            row.AvatarWidget = avatar;
        }
}

void UIMinigamePlayerScoreScreen::InitLabels()
{
    const std::vector<int32_t>& points = sceneContext->GameRules()->PointsPerStarsClass.GetList();
    for (size_t i = 0; i < m_StarLabels.size(); ++i)
        m_StarLabels[i]->SetText(std::to_string(points.at(i)));
    const Shared<MinigameConfig> config = sceneContext->Config();
    m_TitleLabel->SetText(config->Minigame().GetThemedName(config->Theme));
}

// The steps

Routine UIMinigamePlayerScoreScreen::AnimateMovePlayerWidgets()
{
    constexpr float lead = .15f, stagger = .1f, moving = 1; // seconds
    for (size_t i = 0; i < m_ScoreWidgetList.size(); ++i) {
        const PlayerRow row = m_ScoreWidgetList[i];
        if (!row->AvatarWidget)
            continue;
        Sequence drop(row);
        drop.Wait(lead + stagger * static_cast<float>(i)).Call({row.Get(), &UIMinigamePlayerScoreWidget::AnimateScoreLabelAppear});
        drop.Append(MoveTo(row->AvatarWidget->transform(), row->AvatarPosition()->Position(), moving).SetEase(OutBouncySmall025));
    }
    AudioHelper::PlayAudio(Sounds::UI_ROUND_SS_MOVE_AVATARS);
    for (size_t i = 0; i < m_ScoreWidgetList.size(); ++i) {
        m_Stage->Arrive(i);
        co_await WaitForZorvikRealtime(lead + stagger);
    }
    co_await WaitForZorvikRealtime(moving);
    for (size_t i = 0; i < m_ScoreWidgetList.size(); ++i)
        m_Stage->Act(i, i % 2 ? "Scratch" : "LookAround"); // the apes wonder who has won
}

Routine UIMinigamePlayerScoreScreen::AnimateScoring()
{
    constexpr float breath = 1.1f; // the next column starts after this multiple of the column's filling time
    for (size_t i = 0; i < m_ScoreWidgetList.size(); ++i) {
        const float duration = m_ScoreWidgetList[i]->AnimateBarFill();
        if (duration > 0) {
            m_Stage->Act(i, "ArmsUp");
            m_Stage->Watch(i);
        }
        co_await WaitForZorvikRealtime(duration * breath);
        ShowFeelings(i, &PlayerData::PointsCount);
    }
    co_await NextFrame();
}

void UIMinigamePlayerScoreScreen::ShowFeelings(size_t ape, int32_t (PlayerData::*count)() const)
{
    const auto [least, most] =
        std::ranges::minmax(m_Players | std::views::transform([&](const Ref<PlayerData>& player) { return (*player.*count)(); }));
    const int32_t own = (*m_Players[ape].*count)();
    if (own == most)
        m_Stage->Cheer(ape);
    else if (own == least)
        m_Stage->Sulk(ape);
    else
        m_Stage->Applaud(ape);
}

void UIMinigamePlayerScoreScreen::AnimateWinners()
{
    m_Confetti->SetActive(true);
    const auto hasWon = [&](const PlayerRow& row) { return row->Player()->PointsCount() == m_Players.front()->PointsCount(); };
    const bool isDraw = m_ScoreWidgetList.size() > 1 && std::ranges::all_of(m_ScoreWidgetList, hasWon);
    for (const PlayerRow& row : m_ScoreWidgetList)
        if (hasWon(row))
            row->StartRoutine(row->AnimateWinCoro(isDraw));
    AudioHelper::PlayAudio(Sounds::UI_ROUND_SS_ROUND_WINNER);
}

Routine UIMinigamePlayerScoreScreen::AnimateLeaderboard()
{
    if (m_ScoreWidgetList.empty()) // the interface has no faces
        co_return;
    for (const PlayerRow& row : m_ScoreWidgetList)
        row->AnimateTotalScorePanel();
    AudioHelper::PlayAudio(Sounds::UI_ROUND_SS_BANNERS_APPEAR);
    co_await WaitForZorvikRealtime(.6f);
    AudioHelper::PlayAudio(Sounds::UI_ROUND_SS_STAR_STACK);
    for (const PlayerRow& row : m_ScoreWidgetList)
        row->StartRoutine(row->AnimateStarToScoreCoro());
    co_await WaitForZorvikRealtime(.5f);
    const Ref<PlayerData> leader = *std::ranges::max_element(m_Players, {}, [](const auto& player) { return player->StarsCount(); });
    for (const PlayerRow& row : m_ScoreWidgetList)
        row->MoveToStanding(leader->StarsCount());
    for (size_t i = 0; i < m_Players.size(); ++i)
        ShowFeelings(i, &PlayerData::StarsCount);
    if (const float moving = CheckAndAnimateLeaderboardChange(); moving > 0)
        co_await WaitForZorvikRealtime(moving + .5f);
}

float UIMinigamePlayerScoreScreen::CheckAndAnimateLeaderboardChange()
{
    std::vector<size_t> rowAt(m_Players.size()), placeOf(m_Players.size());
    std::iota(rowAt.begin(), rowAt.end(), 0);
    std::ranges::stable_sort(rowAt, std::greater(), [&](size_t row) { return m_Players[row]->StarsCount(); });
    for (size_t place = 0; place < rowAt.size(); ++place)
        placeOf[rowAt[place]] = place;
    return ReorderLeaderboard(placeOf);
}

float UIMinigamePlayerScoreScreen::ReorderLeaderboard(const std::vector<size_t>& newIndexOrder)
{
    constexpr float moving = 1; // seconds
    std::vector<Vector3> faces;
    for (const PlayerRow& row : m_ScoreWidgetList)
        faces.push_back(row->AvatarPosition()->Position());
    float duration = 0;
    for (size_t i = 0; i < m_ScoreWidgetList.size(); ++i) {
        const size_t place = newIndexOrder[i];
        if (place == i)
            continue;
        const PlayerRow& row = m_ScoreWidgetList[i];
        MoveTo(row->transform(), m_ScoreWidgetPositions[place]->Position(), moving);
        if (row->AvatarWidget)
            MoveTo(row->AvatarWidget->transform(), faces[place], moving);
        duration = moving;
    }
    return duration;
}
