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
#include "game/framework/level/GameRules.h"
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
    Fit();
}

void UIFloatingAnnouncement::SetTitleText(const std::string& text)
{
    for (const Ref<BriLocTextLocalizer>& label : m_TitleLocalizers)
        label->SetText(text);
    Fit();
}

void UIFloatingAnnouncement::Fit()
{
    if (!m_Plate || m_Margin <= 0)
        return;
    const float icon = m_Icon && m_Icon->object->IsActive() ? static_cast<Rectangle&>(m_Icon->transform()).Size().x : 0;
    m_Plate->sizeDelta.x = TextWidth() + 2 * m_Margin + icon;
    if (m_Icon)
        for (const Ref<BriLocTextLocalizer>& label : m_ScoreLocalizers) {
            auto& text = static_cast<Rectangle&>(label->transform());
            text.anchoredPosition.x = (text.sizeDelta.x + icon) / 2; // its own margin is for what stands behind it
        }
}

void UIFloatingAnnouncement::SetIsLoss(bool isLoss)
{
    if (m_Thorns)
        m_Thorns->SetActive(isLoss);
}

void UIFloatingAnnouncement::SetIcon(Ref<Sprite> icon)
{
    if (!m_Icon)
        return;
    m_Icon->object->SetActive(bool(icon));
    m_Icon->picture = icon;
    Fit();
}

void UIFloatingAnnouncement::PointTo(std::optional<Vector2> tip)
{
    if (!m_Tail)
        return;
    m_Tail->object->SetActive(bool(tip));
    if (!tip)
        return;
    constexpr float leastSeen = 26; // pixels beyond the plate
    const Vector2 way = *tip / transform().LocalScale().x - m_Plate->anchoredPosition, half = m_Plate->Size() * .5f;
    const Vector2 direction = Normalize(way), toEdges = half / glm::max(glm::abs(direction), Vector2(.001f));
    const float toEdge = std::min(toEdges.x, toEdges.y), mostSeen = m_Plate->Size().y; // a longer one would cut through the picture
    const float length = toEdge + std::clamp(glm::length(way) - toEdge, leastSeen, mostSeen);
    m_Tail->SetLocalRotation(Euler({0, 0, glm::degrees(std::atan2(-direction.x, direction.y))}));
    m_Tail->SetLocalScale({1, length / m_Tail->Size().y, 1});
}

float UIFloatingAnnouncement::TextWidth() const
{
    float width = 0;
    for (const auto* labels : {&m_ScoreLocalizers, &m_TitleLocalizers})
        for (const Ref<BriLocTextLocalizer>& label : *labels)
            width = std::max(width, label->TMPText()->Measured().width);
    return width;
}

Vector2 UIFloatingAnnouncement::Size() const
{
    float width = std::max(TextWidth(), m_Plate ? m_Plate->Size().x : 0.f);
    if (const auto frame = object->InChildren<UITeamScore>())
        width = std::max(width, static_cast<Rectangle&>(frame->transform()).Size().x);
    return Vector2(width, static_cast<Rectangle&>(transform()).Size().y) * transform().LocalScale().x;
}

// All of them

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

// A number is as large as what it is worth in this game: one goal is more than one banana.
static float SizeOf(int32_t points, const Ref<GameRules>& rules)
{
    constexpr float growth = 1.8f, largest = 1.6f; // with all that there is to win
    return rules ? std::min(1 + growth * rules->GetPercentage(std::abs(points)), largest) : 1;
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
    const Ref<SceneObject> rented = m_PoolManager->RentObject(config->Prefab->object, config->Duration);
    if (!rented)
        return;

    const Ref<ServerPlayer> ape = announcement.follows ? where.object->InParents<ServerPlayer>() : nullptr;
    Shown now{rented->Get<UIFloatingAnnouncement>(), ape, where.Position(), announcement.offset, Time::game, Time::game,
              Time::game + config->Duration};
    now.owner = ape ? ape : announcement.player;
    now.type = announcement.type;
    now.points = announcement.score;
    now.icon = announcement.icon;
    now.keepsWords = config->EachHasWords;
    now.isBanner = !announcement.follows;
    now.smaller = announcement.smaller;
    if (announcement.randomizeOffset)
        now.offset = {ShuffleNumbers().Range(-30.f, 30.f), ShuffleNumbers().Range(0.f, 150.f)};
    FillIn(now, announcement);
    if (const auto animator = rented->InChildren<Animator>())
        animator->SetTrigger(!config->AnimationTrigger.empty() ? config->AnimationTrigger : now.points < 0 ? "sad" : "reset");
    KeepTrackOf(now, ScoreOf(announcement.team));
}

void UIAnnouncementsManager::FillIn(Shown& now, const Announcement& announcement) const
{
    if (!announcement.showOnlyNumbers)
        now.text = announcement.text.empty() ? now.words->Words : announcement.text;
    if (const Shared<MinigameConfig> level = sceneContext ? sceneContext->Config() : nullptr; level && !now.text.empty())
        now.text = BriThemeLocalized(now.text, level->Theme);
    now.words->SetScoreText(now.points != 0 ? Signed(now.points) : now.text);
    now.words->SetTitleText(now.text);
    now.words->SetIcon(announcement.icon);
    now.words->SetIsLoss(now.points < 0);

    const SceneObject& plate = *now.words->object;
    const bool isOwn = now.owner && now.owner->avatarInfo && announcement.team == EPlayerTeam::None; // else it is on both players' colours
    const Color color = isOwn ? now.owner->avatarInfo->UIColor() : announcement.color;
    now.words->SetColor(color);
    if (const auto colored = plate.Get<PlayerColoredImage>())
        colored->SetPlayerColor(color);
    if (const auto frame = plate.InChildren<UITeamScore>())
        if (const auto team = ScoreOf(announcement.team))
            frame->SetPlayerColors(team->PlayerColors());
}

void UIAnnouncementsManager::KeepTrackOf(Shown& now, Ref<UITeamScore> team)
{
    Forget([&](const Shown& old) { return old.words == now.words; });
    m_Faces = FindAll<PlayerAvatarView>();
    m_FreeOfWords = FindAll<FreeOfWords>();
    if (team && Camera::Main())
        now.staysAt = OnScreen(now.place);
    if (now.points != 0)
        now.team = team;
    Join(now);

    const auto says = [&](const Shown& other) { return other.text == now.text; };
    if (now.points < 0 && !now.keepsWords && std::ranges::any_of(m_Shown, says)) // one "Boom!" is enough
        now.words->SetTitleText("");
    now.words->transform().SetLocalRotation(Quaternion(1, 0, 0, 0));
    now.words->transform().SetLocalScale(Vector3(SizeOf(now.points, sceneContext ? sceneContext->GameRules() : nullptr) - now.smaller));
    m_Shown.push_back(now);
}

void UIAnnouncementsManager::ClearAnnouncements(const ServerPlayer& ape)
{
    for (const Shown& shown : m_Shown)
        if (shown.ape == &ape && shown.words)
            m_PoolManager->ReturnObject(shown.words->object);
    Forget([&](const Shown& shown) { return shown.ape == &ape; });
}

// Many small numbers would hide the game, and each other: what an ape gets shortly after each other is added up. It says one word at a
// time.
void UIAnnouncementsManager::Join(Shown& now)
{
    const auto isReplaced = [&](const Shown& shown) { return shown.words && now.Replaces(shown); };
    for (auto earlier = std::ranges::find_if(m_Shown, isReplaced); earlier != m_Shown.end();
         earlier = std::ranges::find_if(m_Shown, isReplaced)) {
        if (now.points != 0 && now.icon == earlier->icon && now.IsSoonAfter(*earlier)) {
            now.points += earlier->points;
            now.began = std::min(now.began, earlier->began);
            now.words->SetScoreText(Signed(now.points));
        }
        now.place = earlier->place;
        now.staysAt = earlier->staysAt;
        now.aside = earlier->aside;
        const Ref<UIFloatingAnnouncement> replaced = earlier->words;
        Forget([&](const Shown& shown) { return shown.words == replaced; });
        m_PoolManager->ReturnObject(replaced->object);
    }
}

bool UIAnnouncementsManager::Shown::Replaces(const Shown& earlier) const
{
    constexpr float near = 250; // pixels: those that stand farther apart hide nothing
    if (earlier.points == 0)    // "-1 Boom!" is a word too, and "x2" says no more than the number that comes with it
        return ape && earlier.ape == ape && (!text.empty() || earlier.type == type);
    if (points == 0 || (earlier.points > 0) != (points > 0) || earlier.owner != owner || earlier.team != team)
        return false;
    return ape ? earlier.ape == ape
               : (owner || team) && IsSoonAfter(earlier) &&
                     (!staysAt || !earlier.staysAt || glm::distance(*staysAt, *earlier.staysAt) < near);
}

bool UIAnnouncementsManager::Shown::IsSoonAfter(const Shown& earlier) const
{
    constexpr float soon = .7f, longest = 1.5f; // seconds: who scores all the time sees it counted too
    return since < earlier.since + soon && since < earlier.began + longest;
}

Ref<UITeamScore> UIAnnouncementsManager::ScoreOf(EPlayerTeam team) const
{
    const Ref<UIServerGeneric> interface = sceneContext ? sceneContext->ServerUI() : nullptr;
    const auto table = interface ? interface->ScoreTableWidget().As<UIServerScoreTeamTable>() : nullptr;
    return table && team != EPlayerTeam::None ? table->ScoreOf(team) : nullptr;
}

// Beyond its tuft, however the ape turns: pixels from its middle.
static float ReachOf(const ServerPlayer& ape)
{
    constexpr float reach = .78f; // metres from the middle of an ape of natural size
    const Vector3 middle = ape.VisualsCenter->Position(), up = Camera::Main()->transform().Up();
    return OnScreen(middle + up * (reach * ape.Puppet->Root()->WorldScale().y)).y - OnScreen(middle).y;
}

static Vector2& PlaceOf(const UIFloatingAnnouncement& words) { return static_cast<Rectangle&>(words.transform()).anchoredPosition; }

// Where the tail of what stands at a place ends: at the ape's head, not on its face.
static Vector2 TipOf(const ServerPlayer& ape, Vector2 from)
{
    constexpr float head = .7f; // of its reach
    const Vector2 way = OnScreen(ape.VisualsCenter->Position()) - from;
    return way - Normalize(way) * (ReachOf(ape) * head);
}

Vector2 UIAnnouncementsManager::HomeOf(const Shown& shown, const Shown* below)
{
    constexpr float abovePlace = 100; // pixels
    if (shown.isBanner)
        return shown.offset;
    const float half = shown.words->Size().y * .5f;
    if (below)
        return PlaceOf(*below->words) + Vector2(0, below->words->Size().y * .5f + half);
    if (shown.ape && shown.ape->VisualsCenter)
        return OnScreen(shown.ape->VisualsCenter->Position()) + Vector2(0, ReachOf(*shown.ape) + half) + shown.offset;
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
    std::map<Ref<ServerPlayer>, const Shown*> highest; // what else stands over each ape
    for (Shown& shown : m_Shown) {
        const Shown*& below = highest[shown.ape];
        Place(shown, shown.ape ? below : nullptr, places);
        below = &shown;
    }
    for (const Shown& shown : m_Shown) {
        const bool hasTail = shown.pointsToApe && !TailCoversWords(shown);
        shown.words->PointTo(hasTail ? std::optional(TipOf(*shown.ape, PlaceOf(*shown.words))) : std::nullopt);
    }
}

static bool Crosses(Vector2 from, Vector2 way, Rect what)
{
    const Vector2 corner(what.x, what.y), one = (corner - from) / way, other = (corner + what.Size() - from) / way;
    const Vector2 in = glm::min(one, other), out = glm::max(one, other); // shares of the way
    return std::max({in.x, in.y, 0.f}) < std::min({out.x, out.y, 1.f});
}

bool UIAnnouncementsManager::TailCoversWords(const Shown& shown) const
{
    const Vector2 from = PlaceOf(*shown.words), way = TipOf(*shown.ape, from);
    return std::ranges::any_of(m_Shown, [&](const Shown& other) {
        return other.words != shown.words && Crosses(from, way, Around(PlaceOf(*other.words), other.words->Size()));
    });
}

// It goes along with where it belongs, and glides out of the way of faces that come.
void UIAnnouncementsManager::Place(Shown& shown, const Shown* below, FreePlaces& places) const
{
    constexpr float pops = 1.2f;   // as large as its animation makes it for a moment
    constexpr float glides = .05f; // seconds
    const Vector2 size = shown.words->Size() * Vector2(pops, 1), home = HomeOf(shown, below);
    const Vector2 farthest(160 + size.x * .5f, 160), farthestBanner(260, 0); // wide ones must go farther to be beside something
    const auto at = [&](Vector2 middle) { return Around(middle, size); };
    const Rect place = places.NearestTo(at(home + shown.aside.value_or(Vector2(0))), at(home), shown.isBanner ? farthestBanner : farthest);
    places.Take(place);
    const float way = shown.aside ? 1 - std::exp(-Time::delta / glides) : 1;
    const Vector2 middle = places.Inside(at(home + Lerp(shown.aside.value_or(Vector2(0)), place.Center() - home, way))).Center();
    shown.aside = middle - home;
    PlaceOf(*shown.words) = middle;
    constexpr float near = 20; // pixels: then what stands below it points to the ape for both
    shown.pointsToApe = shown.ape && shown.ape->VisualsCenter && (!below || glm::length(*shown.aside) > near);
}

void UIAnnouncementsManager::Forget(const std::function<bool(const Shown&)>& condition) { std::erase_if(m_Shown, condition); }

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
