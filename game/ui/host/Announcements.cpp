#include "Announcements.h"
#include "engine/animation/Controller.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/ui/shared/Followers.h"
#include "game/ui/shared/PlayerColored.h"

REGISTER(UIFloatingAnnouncement)
REGISTER(UIFloatingText, StartAnimate)
REGISTER(UIAnnouncementsManager)

// One announcement

void UIFloatingAnnouncement::SetColor(Color color)
{
    for (const Ref<BriLocTextLocalizer>& text : m_ScoreLocalizers)
        text->TMPText()->color = color;
    if (m_ShouldColorTitle)
        for (const Ref<BriLocTextLocalizer>& text : m_TitleLocalizers)
            text->TMPText()->color = color;
}

void UIFloatingAnnouncement::SetScoreText(const std::string& text)
{
    for (const Ref<BriLocTextLocalizer>& label : m_ScoreLocalizers)
        label->SetText(text);
}

void UIFloatingAnnouncement::SetTitleText(const std::string& text)
{
    for (const Ref<BriLocTextLocalizer>& label : m_TitleLocalizers)
        label->SetText(text);
}

void UIFloatingAnnouncement::SetIcon(Ref<Sprite> icon)
{
    if (m_Icon && icon)
        m_Icon->picture = icon;
}

// All of them

void UIAnnouncementsManager::PreparePools(Transform& parent)
{
    constexpr int atOnce = 6; // initial size of the pool of each kind
    Inject(sceneContext, *object);
    m_PoolManager = parent.object->Add<BRPoolManager>();
    for (const FloatingAnnouncementConfig& config : m_FloatingAnnouncementConfigs)
        m_PoolManager->CreatePoolFromPrefab(config.Prefab->object, atOnce, false);
}

void UIAnnouncementsManager::ShowFloatingAnnouncement(const Transform& where, const Announcement& what)
{
    constexpr float duration = 1; // second
    if (what.text.empty() && what.score == 0)
        return;
    const auto config = std::ranges::find(m_FloatingAnnouncementConfigs, what.type, &FloatingAnnouncementConfig::Type);
    if (config == m_FloatingAnnouncementConfigs.end())
        return D::UIError("Type not found in configs: " + std::string(EnumValue(what.type).Name()));
    if (what.showOnlyNumbers && config->HideWithHiddenUI)
        return;
    const Ref<SceneObject> shown = m_PoolManager->RentObject(config->Prefab->object, duration);
    if (!shown)
        return;
    Follow(*shown, where.Position(), what);
    FillIn(*shown, what);
    const Ref<ServerPlayer> player = where.object->InParents<ServerPlayer>(true);
    shown->Get<UIFloatingAnnouncement>()->About = player ? player->AvatarView : nullptr;
    if (const auto animator = shown->InChildren<Animator>())
        animator->SetTrigger(config->AnimationTrigger.empty() ? "reset" : config->AnimationTrigger);
}

void UIAnnouncementsManager::Follow(SceneObject& shown, Vector3 place, const Announcement& what)
{
    constexpr float above = 100; // pixels
    Transform& transform = shown.transform();
    transform.SetLocalPosition(Vector3(0));
    transform.SetLocalRotation(Quaternion(1, 0, 0, 0));
    transform.SetLocalScale(Vector3(1));

    const Ref<UIFollower> follower = shown.GetOrAdd<UIFollower>();
    follower->SetEnabled(what.addUIFollower);
    follower->FollowGameObject = false;
    follower->WorldPositionToFollow = place;
    follower->RunOnUpdate = true;
    follower->ClampToScreenEdge = what.clampToScreenEdge;
    follower->Offset = what.offset + Vector2(0, above);
    if (what.randomizeOffset)
        follower->Offset = {ShuffleNumbers().Range(-30.f, 30.f), ShuffleNumbers().Range(100.f, 250.f)};
}

// Announcements are reused: set every text, or the previous one reappears.
void UIAnnouncementsManager::FillIn(SceneObject& shown, const Announcement& what) const
{
    const Ref<UIFloatingAnnouncement> words = shown.Get<UIFloatingAnnouncement>();
    words->SetColor(what.color);
    if (const auto colored = shown.Get<PlayerColoredImage>())
        colored->SetPlayerColor(what.color);

    const Shared<MinigameConfig> level = sceneContext ? sceneContext->Config() : nullptr;
    const ETheme theme = level ? level->Theme : ETheme::UNIVERSAL;
    const std::string& title = what.text.empty() ? words->OwnTitle() : what.text;
    const std::string text = title.empty() || what.showOnlyNumbers ? "" : BriThemeLocalized(title, theme);
    words->SetScoreText(what.score != 0 ? (what.score > 0 ? "+" : "") + std::to_string(what.score) : text);
    words->SetTitleText(text);
    words->SetIcon(what.customIcon);
}

// Floating texts

void UIFloatingText::SetPlayer(Ref<PlayerData> player)
{
    m_ScoreText->object->Get<PlayerColoredTextMesh>()->SetPlayer(player);
    m_textColor = m_ScoreText->color;
}

void UIFloatingText::SetTextColor(Color color) { m_textColor = m_ScoreText->color = color; }

Routine UIFloatingText::Animate()
{
    Transform& label = m_ScoreText->transform();
    const Vector3 start = label.LocalPosition();
    if (m_Duration == 0) {
        label.SetLocalPosition({start.x, start.y + m_YOffset, 0});
        co_return;
    }
    for (const double end = Time::game + m_Duration; Time::game < end; co_await NextFrame()) {
        const float done = 1 - static_cast<float>(end - Time::game) / m_Duration;
        label.SetLocalPosition(start + Vector3(0, m_YOffset * done, 0));
        m_ScoreText->color = Lerp(m_textColor, m_textColor.WithAlpha(0), done);
    }
    Destroy(object);
}
