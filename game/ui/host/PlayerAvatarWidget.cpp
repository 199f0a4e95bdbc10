#include "PlayerAvatarWidget.h"
#include "engine/animation/Controller.h"
#include "engine/data/Resources.h"
#include "game/framework/level/GameRules.h"
#include "game/session/FlowManager.h"
#include "game/ui/shared/PlayerColored.h"

REGISTER(PlayerAvatarWidget)

static constexpr float usualGathering = 2; // seconds without new points until their sum flies into the score, in levels without rules
static constexpr int additionLayer = 4;    // animator layer in which the floating number flies into the score

void PlayerAvatarWidget::OnCreate()
{
    m_Animator = object->Get<Animator>();
    SetIsAnimated(false);
}

void PlayerAvatarWidget::OnFirstFrame()
{
    Inject(sceneContext, *object);
    UpdateUI(); // again, because only now is it known whether this level takes photos
}

void PlayerAvatarWidget::OnEnable()
{
    BREvents::AddListener(this, &PlayerAvatarWidget::OnPlayerDataWasUpdated);
    if (m_Player)
        SetPlayer(m_Player);
    else
        UpdateUI();
}

void PlayerAvatarWidget::OnDisable()
{
    BREvents::RemoveListener(this, &PlayerAvatarWidget::OnPlayerDataWasUpdated);
    FinishScoreChange();
}

// Displayed player

void PlayerAvatarWidget::OnPlayerDataWasUpdated(const OnPlayerDataUpdated& event)
{
    if (!event.Guid.empty() && event.Data && event.Guid == m_PlayerGuid)
        SetPlayer(event.Data);
}

void PlayerAvatarWidget::SetPlayer(Ref<PlayerData> player)
{
    m_Player = player;
    m_PlayerGuid = player->Guid;
    m_NoConnection->SetActive(player->IsDisconnected() && !player->IsAI);
    UpdatePhoto(player->AvatarPhoto());
    if (m_ShouldUpdateScore)
        UpdateScore(player->PointsCount());
    if (const Ref<AvatarInfo> avatar = player->Avatar()) {
        for (const Ref<Image>& image : m_ImagesToTint)
            if (image)
                image->color = avatar->UIColor();
        ApplyPlayerColors<PlayerColoredImage>(player, *object, true);
    }
    if (m_StarsText)
        m_StarsText->SetText(std::to_string(player->StarsCount()));
    UpdateUI();
}

void PlayerAvatarWidget::SetShowPhoto(bool show)
{
    m_ShowPhoto = show;
    UpdateUI();
}

void PlayerAvatarWidget::SetMode(DisplayMode mode)
{
    m_DisplayMode = mode;
    UpdateUI();
}

void PlayerAvatarWidget::SetWidgetScale(float scale)
{
    m_WidgetScale = scale;
    transform().SetLocalScale(Vector3(scale));
}

void PlayerAvatarWidget::SetShouldUpdateScoreVisual(bool should)
{
    m_ShouldUpdateScore = should;
    if (should && m_Player)
        UpdateScore(m_Player->PointsCount());
}

void PlayerAvatarWidget::UpdateUI()
{
    if (m_PictureMask)
        m_PictureMask->object->SetActive(m_ShowPhoto);
    if (m_Picture && m_SelfieOverlay)
        ToggleSelfie(m_ShowPhoto && !m_Picture->texture);
    if (CanAnimate()) {
        m_Animator->SetBool("SidePanelShown", m_DisplayMode == DisplayMode::ScoreNumberSide);
        m_Animator->SetBool("Ready", m_DisplayMode == DisplayMode::Ready);
        m_Animator->SetBool("Waiting", m_DisplayMode == DisplayMode::Waiting);
    } else if (m_SidePanel)
        m_SidePanel->object->SetActive(m_DisplayMode == DisplayMode::ScoreNumberSide);
    if (m_StarsPanel)
        m_StarsPanel->SetActive(m_DisplayMode == DisplayMode::Stars);
}

void PlayerAvatarWidget::UpdatePhoto(Ref<Texture> photo)
{
    if (m_Picture)
        m_Picture->texture = photo;
}

void PlayerAvatarWidget::ToggleSelfie(bool on)
{
    const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : nullptr;
    on = on && config && config->LevelName == EssentialSceneNames::Wrap;
    SceneObject& prompt = *m_SelfieOverlay->object;
    if (on == prompt.OwnActive())
        return;
    prompt.SetActive(on);
    SetTrigger(on ? "SelfieWait" : "SelfieDone");
}

void PlayerAvatarWidget::ShowWord(const std::string& key)
{
    SceneObject& sign = *m_Word->transform().Parent()->object;
    sign.SetActive(true);
    sign.Get<Animator>()->SetTrigger(key);
    m_Word->SetText(key);
}

// Appearance

bool PlayerAvatarWidget::CanAnimate() const { return IsActiveAndEnabled() && m_Animator && m_Animator->Controller(); }

void PlayerAvatarWidget::SetTrigger(const char* name)
{
    if (m_Animator)
        m_Animator->SetTrigger(name);
}

bool PlayerAvatarWidget::IsAnimated() const { return m_Animator && !m_Animator->GetBool("NoAnims"); }

void PlayerAvatarWidget::SetIsAnimated(bool animated)
{
    if (!m_Animator)
        return;
    if (!animated) {
        m_Animator->SetTrigger("ResetPayOff");
        FinishScoreChange();
    }
    m_Animator->SetBool("NoAnims", !animated);
}

void PlayerAvatarWidget::ShowAvatarMedal(int place)
{
    constexpr int lastWithMedal = 3;
    m_Medals->SetActive(place <= lastWithMedal);
    if (place <= lastWithMedal)
        m_Medals->Get<Animator>()->SetTrigger("Place_" + std::to_string(place));
}

// Score

void PlayerAvatarWidget::UpdateScore(int32_t score)
{
    if (!sceneContext || !m_ScoreSideText || score == m_LastScore)
        return;
    const Ref<GameRules> rules = sceneContext->GameRules();
    const float gathering = rules ? rules->AvatarWidgetFinishScoreChangeDuration : usualGathering;
    if (gathering <= 0) {
        m_LastScore = score;
        m_ScoreSideText->SetText(std::to_string(score));
        return;
    }
    if (!m_CurrentNewScoreText) {
        m_NewScoreStartValue = m_LastScore;
        m_CurrentNewScoreText = Instantiate(m_NewScoreTextTemplate->object, m_NewScoreContainer)->Get<Label>();
        m_CurrentNewScoreText->object->SetActive(true);
        if (const Ref<AvatarInfo> avatar = m_Player ? m_Player->Avatar() : nullptr)
            m_CurrentNewScoreText->color = avatar->UIColor();
    }
    m_FinishScoreChangeTime = Time::game + gathering;
    m_LastScore = score;
    const int32_t change = score - m_NewScoreStartValue;
    m_CurrentNewScoreText->SetText((change > 0 ? "+" : "") + std::to_string(change));
    constexpr float growthPerStar = .1f, largest = 1.6f;
    const int stars = rules ? rules->GetStarForPoints(std::abs(change)) : 0;
    m_CurrentNewScoreText->transform().SetLocalScale(Vector3(std::min(1 + growthPerStar * static_cast<float>(stars), largest)));
    SetTrigger("NewScoreIncreased");
}

// Draws attention to a score that has changed.
void PlayerAvatarWidget::Bounce()
{
    constexpr float larger = .3f, seconds = .6f, swings = 4;
    if (!m_Bounce.IsActive())
        m_Bounce = PunchScale(m_ScoreSideText->transform(), Vector3(larger), seconds, swings).SetClock(Clock::Game);
}

void PlayerAvatarWidget::OnFrame()
{
    if (m_CurrentNewScoreText && Time::game > m_FinishScoreChangeTime && !m_ScoreAdditionRoutine.IsActive())
        m_ScoreAdditionRoutine = StartRoutine(
            AnimateScoreAddition(std::exchange(m_CurrentNewScoreText, nullptr), m_LastScore - m_NewScoreStartValue, m_LastScore));
}

Routine PlayerAvatarWidget::AnimateScoreAddition(Ref<Label> label, int32_t scoreAdded, int32_t scoreAfterAdd)
{
    label->transform().SetParent(m_MovingScoreContainer, false);
    if (m_Animator) {
        m_Animator->SetTrigger("ScoreAddition");
        m_Animator->Advance(0);
        co_await Seconds(m_Animator->Current(additionLayer).length);
    }
    m_ScoreSideText->SetText(std::to_string(scoreAfterAdd));
    Bounce();
    const Ref<GameRules> rules = sceneContext->GameRules();
    if (const int stars = rules ? rules->GetStarForPoints(scoreAdded) : 0; stars > 0)
        SetTrigger(stars > 1 ? "ScorePayoffHigh" : "ScorePayoffMedium");
    Destroy(label->object);
}

// A widget that is hidden or part of the results does not animate new points: they count at once.
void PlayerAvatarWidget::FinishScoreChange()
{
    bool isPending = bool(std::exchange(m_CurrentNewScoreText, nullptr));
    for (const Ref<Rectangle>& container : {m_NewScoreContainer, m_MovingScoreContainer})
        for (const Ref<Transform>& label : container->Children())
            if (label->object != m_NewScoreTextTemplate->object) {
                Destroy(label->object);
                isPending = true;
            }
    if (isPending)
        m_ScoreSideText->SetText(std::to_string(m_LastScore));
}
