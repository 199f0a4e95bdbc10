#include "Announcements.h"
#include "engine/animation/Controller.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "FreePlaces.h"
#include "game/camera/FreePicture.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/ui/shared/PlayerColored.h"
#include "UIServerGeneric.h"

REGISTER(UIFloatingAnnouncement)
REGISTER(UIFloatingText, StartAnimate)
REGISTER(FreeOfWords)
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

Vector2 UIFloatingAnnouncement::Size() const
{
    float width = 0;
    for (const auto* labels : {&m_ScoreLocalizers, &m_TitleLocalizers})
        for (const Ref<BriLocTextLocalizer>& label : *labels)
            width = std::max(width, label->TMPText()->Measured().width);
    if (const auto frame = object->InChildren<UITeamScore>())
        width = std::max(width, static_cast<Rectangle&>(frame->transform()).Size().x);
    return Vector2(width, static_cast<Rectangle&>(transform()).Size().y) * transform().LocalScale().x;
}

// All of them

static constexpr float flies = .35f, arrives = .95f; // seconds, the second one since it appeared

static Rect Around(Vector2 middle, Vector2 size) { return {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y}; }
static Vector2 OnScreen(Vector3 place) { return (Vector2(Camera::Main()->WorldToViewport(place)) - .5f) * Vector2(Display::size); }

Rect FreeOfWords::InPicture() const
{
    const Bounds bounds = object->Get<Renderer>()->WorldBounds();
    Vector2 least(Infinity), most(-Infinity);
    for (const float x : {-1.f, 1.f})
        for (const float y : {-1.f, 1.f})
            for (const float z : {-1.f, 1.f}) {
                const Vector2 corner = OnScreen(bounds.center + bounds.extents * Vector3(x, y, z));
                least = glm::min(least, corner);
                most = glm::max(most, corner);
            }
    return {least.x, least.y, most.x - least.x, most.y - least.y};
}

// A good prize is a large number, and so is a loss.
static float SizeOf(int32_t points)
{
    constexpr float each = .1f, largest = 1.5f, loss = 1.25f;
    return points < 0 ? loss : std::clamp(1 + each * static_cast<float>(points - 1), 1.f, largest);
}

static std::string Signed(int32_t points) { return (points > 0 ? "+" : "") + std::to_string(points); }

void UIAnnouncementsManager::PreparePools(Transform& parent)
{
    constexpr int atOnce = 6; // of each kind
    Inject(sceneContext, *object);
    m_PoolManager = parent.object->Add<BRPoolManager>();
    for (const FloatingAnnouncementConfig& config : m_FloatingAnnouncementConfigs)
        m_PoolManager->CreatePoolFromPrefab(config.Prefab->object, atOnce, false);
}

void UIAnnouncementsManager::ShowFloatingAnnouncement(const Transform& where, const Announcement& announcement)
{
    if (announcement.text.empty() && announcement.score == 0)
        return;
    const auto config = std::ranges::find(m_FloatingAnnouncementConfigs, announcement.type, &FloatingAnnouncementConfig::Type);
    if (config == m_FloatingAnnouncementConfigs.end())
        return D::UIError("Type not found in configs: " + std::string(EnumValue(announcement.type).Name()));
    if (announcement.showOnlyNumbers && config->HideWithHiddenUI)
        return;
    const Ref<SceneObject> shown = m_PoolManager->RentObject(config->Prefab->object, config->Duration);
    if (!shown)
        return;
    shown->transform().SetLocalRotation(Quaternion(1, 0, 0, 0));

    const Ref<UIFloatingAnnouncement> words = shown->Get<UIFloatingAnnouncement>();
    const Ref<ServerPlayer> ape = announcement.follows ? where.object->InParents<ServerPlayer>() : nullptr;
    const Ref<ServerPlayer> owner = ape ? ape : announcement.player;
    const Color color = owner && owner->avatarInfo ? owner->avatarInfo->UIColor() : announcement.color;
    words->SetColor(color);
    if (const auto colored = shown->Get<PlayerColoredImage>())
        colored->SetPlayerColor(color);
    const std::string number = announcement.score ? Signed(announcement.score) : "";
    std::string text = announcement.text.empty() ? words->Words : announcement.text;
    if (const Shared<MinigameConfig> level = sceneContext ? sceneContext->Config() : nullptr; level && !text.empty())
        text = BriThemeLocalized(text, level->Theme);
    if (announcement.showOnlyNumbers)
        text = "";
    words->SetScoreText(number.empty() ? text : number);
    words->SetTitleText(text);
    words->SetIcon(announcement.icon);
    if (const auto animator = shown->InChildren<Animator>())
        animator->SetTrigger(config->AnimationTrigger.empty() ? "reset" : config->AnimationTrigger);

    const Ref<UITeamScore> team = ScoreOf(announcement.team);
    if (const auto frame = shown->InChildren<UITeamScore>(); frame && team)
        frame->SetPlayerColors(team->PlayerColors());

    Forget([&](const Shown& old) { return old.words == words; });
    m_Faces = FindAll<PlayerAvatarView>();
    m_FreeOfWords = FindAll<FreeOfWords>();
    Shown now{words, ape, where.Position(), announcement.offset, Time::game, Time::game, Time::game + config->Duration};
    now.isBanner = !announcement.follows;
    if (announcement.randomizeOffset)
        now.offset = {ShuffleNumbers().Range(-30.f, 30.f), ShuffleNumbers().Range(0.f, 150.f)};
    if (team && Camera::Main())
        now.staysAt = OnScreen(now.place);
    now.type = announcement.type;
    now.text = text;
    now.points = announcement.score;
    if (announcement.score != 0)
        now.score = team ? team : owner ? ScoreOf(*owner) : nullptr;
    if (now.score) {
        now.score->ExpectNumber();
        Join(now);
    }
    const auto says = [&](const Shown& other) { return other.text == now.text && !other.hasGone; };
    if (now.points < 0 && std::ranges::any_of(m_Shown, says)) // one "Boom!" is enough
        words->SetTitleText("");
    shown->transform().SetLocalScale(Vector3(SizeOf(now.points)));
    m_Shown.push_back(now);
}

// Many small numbers would hide the game, and each other.
void UIAnnouncementsManager::Join(Shown& now)
{
    constexpr float soon = .7f, longest = 1.5f; // seconds: who scores all the time sees it arrive too
    constexpr float near = 250;                 // pixels: those that stand farther apart hide nothing
    const auto isNear = [&](const Shown& shown) {
        return !now.staysAt || !shown.staysAt || glm::distance(*now.staysAt, *shown.staysAt) < near;
    };
    const auto earlier = std::ranges::find_if(m_Shown, [&](const Shown& shown) {
        return shown.words && shown.score == now.score && shown.type == now.type && (shown.points > 0) == (now.points > 0) &&
               now.since < shown.since + soon && now.since < shown.began + longest && isNear(shown);
    });
    if (earlier == m_Shown.end())
        return;
    now.points += earlier->points;
    now.began = earlier->began;
    now.place = earlier->place;
    now.staysAt = earlier->staysAt;
    now.words->SetScoreText(Signed(now.points));
    const Ref<UIFloatingAnnouncement> joined = earlier->words;
    Forget([&](const Shown& shown) { return shown.words == joined; });
    m_PoolManager->ReturnObject(joined->object);
}

Ref<UITeamScore> UIAnnouncementsManager::ScoreOf(EPlayerTeam team) const
{
    const Ref<UIServerGeneric> interface = sceneContext ? sceneContext->ServerUI() : nullptr;
    const auto table = interface ? interface->ScoreTableWidget().As<UIServerScoreTeamTable>() : nullptr;
    return table && team != EPlayerTeam::None ? table->ScoreOf(team) : nullptr;
}

Ref<IScore> UIAnnouncementsManager::ScoreOf(const ServerPlayer& ape) const
{
    const Ref<UIServerGeneric> interface = sceneContext ? sceneContext->ServerUI() : nullptr;
    if (interface && interface->ScoreTableWidget())
        for (const Ref<PlayerAvatarWidget>& widget : interface->ScoreTableWidget()->AvatarWidgets())
            if (widget && widget->IsActiveAndEnabled() && widget->Player() == ape.playerData)
                return widget;
    return {};
}

// Above the whole ape, however it turns.
static Vector2 AboveApe(const ServerPlayer& ape)
{
    constexpr float reach = .78f; // metres from the middle of an ape of natural size to beyond its tuft
    const Vector3 up = Camera::Main()->transform().Up() * (reach * ape.Puppet->Root()->WorldScale().y);
    return OnScreen(ape.VisualsCenter->Position() + up);
}

Vector2 UIAnnouncementsManager::PlaceOf(const Shown& shown)
{
    constexpr float abovePlace = 100; // pixels
    if (shown.isBanner)
        return shown.offset;
    const float half = shown.words->Size().y * .5f;
    if (shown.ape && shown.ape->VisualsCenter)
        return AboveApe(*shown.ape) + Vector2(0, half) + shown.offset;
    constexpr float goal = 146; // pixels below the scores: there stands the word
    const Vector2 place = shown.staysAt.value_or(OnScreen(shown.place)) + Vector2(0, abovePlace + half) + shown.offset;
    return {place.x, shown.staysAt ? std::min(place.y, FreePicture::HighestWords() - half - goal) : place.y};
}

void UIAnnouncementsManager::OnAfterFrame()
{
    Forget([](const Shown& shown) { return !shown.words || Time::game >= shown.until; });
    if (!Camera::Main() || m_Shown.empty())
        return;
    const Vector2 edge = Vector2(Display::size) * .5f - FreePicture::Margin;
    FreePlaces places({-edge.x, -edge.y, edge.x * 2, edge.y + FreePicture::HighestWords()});
    for (const Ref<PlayerAvatarView>& ape : m_Faces)
        if (const auto face = ape ? ape->FaceInPicture() : std::nullopt) {
            const Vector2 picture(Display::size);
            places.Take(Around((face->Center() - .5f) * picture, face->Size() * picture));
        }
    for (const Ref<FreeOfWords>& thing : m_FreeOfWords)
        if (thing && thing->IsActiveAndEnabled())
            places.Take(thing->InPicture());
    for (Shown& shown : m_Shown) {
        const auto passed = static_cast<float>(Time::game - shown.since);
        if (shown.score && passed > arrives - flies) {
            Fly(shown, (passed - arrives + flies) / flies);
            places.Take(Around(static_cast<Rectangle&>(shown.words->transform()).anchoredPosition, shown.words->Size()));
        } else
            Place(shown, places);
    }
}

// It goes along with where it belongs, and glides out of the way of faces that come.
void UIAnnouncementsManager::Place(Shown& shown, FreePlaces& places) const
{
    constexpr float pops = 1.2f;   // as large as its animation makes it for a moment
    constexpr float glides = .08f; // seconds
    constexpr Vector2 farthest{260, 160}, farthestBanner{260, 0};
    const Vector2 size = shown.words->Size() * Vector2(pops, 1), home = PlaceOf(shown);
    const auto at = [&](Vector2 middle) { return Around(middle, size); };
    const Rect place = places.NearestTo(at(home + shown.aside.value_or(Vector2(0))), at(home), shown.isBanner ? farthestBanner : farthest);
    places.Take(place);
    const float way = shown.aside ? 1 - std::exp(-Time::delta / glides) : 1;
    const Vector2 middle = places.Inside(at(home + Lerp(shown.aside.value_or(Vector2(0)), place.Center() - home, way))).Center();
    shown.aside = middle - home;
    static_cast<Rectangle&>(shown.words->transform()).anchoredPosition = middle;
}

// Whatever becomes of a number, its points count.
void UIAnnouncementsManager::Forget(const std::function<bool(const Shown&)>& condition)
{
    std::erase_if(m_Shown, [&](Shown& shown) {
        const bool isOver = condition(shown);
        if (isOver)
            shown.Arrive();
        return isOver;
    });
}

void UIAnnouncementsManager::Shown::Arrive()
{
    if (score && !std::exchange(hasArrived, true))
        score->TakeNumber();
}

// First aside and then up: the clock between the scores stays free.
void UIAnnouncementsManager::Fly(Shown& shown, float done)
{
    Rectangle& number = static_cast<Rectangle&>(shown.words->transform());
    if (!std::exchange(shown.hasGone, true)) {
        shown.goneFrom = number.anchoredPosition;
        shown.words->SetTitleText("");
    }
    const Vector2 score = Vector2(shown.score->ScorePlace()) - Vector2(Display::size) * .5f;
    constexpr float smaller = .5f;
    const float way = std::min(done, 1.f);
    number.anchoredPosition = {Lerp(shown.goneFrom.x, score.x, way * (2 - way)), Lerp(shown.goneFrom.y, score.y, way * way * way)};
    number.SetLocalScale(Vector3(Lerp(SizeOf(shown.points), smaller, way)));
    if (done >= 1)
        shown.Arrive();
}

// A text on its own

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
