#include "AnnouncementPlate.h"
#include "AnnouncementPlacement.h"
#include "Announcements.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Label.h"
#include "game/camera/AreaBelowScores.h"
#include "game/characters/PlayerAvatarView.h"

REGISTER(AnnouncementObstacle)
REGISTER(AnnouncementPlate)

static Rect Around(Vector2 middle, Vector2 size) { return {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y}; }

Rect AnnouncementObstacle::ScreenRect() const
{
    const Ref<Renderer> renderer = object->Get<Renderer>();
    if (!renderer) { // a UI element, already in screen space
        const auto corners = static_cast<const Rectangle&>(transform()).WorldCorners();
        return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
    }
    Bounds bounds = renderer->WorldBounds();
    bounds.center += Vector3(renderer->propertyBlock.Get<Vector4>("_DrawOffset")); // offset at which it is drawn
    Vector2 least(Infinity), most(-Infinity);
    for (const float x : {-1.f, 1.f})
        for (const float y : {-1.f, 1.f})
            for (const float z : {-1.f, 1.f}) {
                const Vector2 corner(Camera::Main()->WorldToViewport(bounds.center + bounds.extents * Vector3(x, y, z)));
                least = glm::min(least, corner);
                most = glm::max(most, corner);
            }
    return Around((least + most) * .5f * Vector2(Display::size), (most - least) * Vector2(Display::size));
}

void AnnouncementPlate::OnCreate()
{
    BRGameObject::OnCreate();
    m_NeutralColor = m_Face->color;
}

void AnnouncementPlate::OnEnable()
{
    m_HasPlace = m_IsGone = false;
    m_Owner = nullptr; // plates are reused: forget the previous announcement's ape
    m_Words.clear();
    m_Since = Time::game;
    m_Apes = FindAll<PlayerAvatarView>();
    s_Shown.emplace_back(this);
}

void AnnouncementPlate::OnDisable() { std::erase(s_Shown, this); }

void AnnouncementPlate::OnAfterFrame()
{
    float& alpha = object->Get<WidgetGroup>()->alpha;
    m_IsGone |= m_HasPlace && (alpha == 0 || IsReplaced());
    if (m_IsGone) {
        alpha = 0;
        return;
    }
    FitWords();
    ColorFace();
    if (!m_HasPlace && m_PreferredOffset == Vector2(0))
        m_Owner = object->InParents<UIFloatingAnnouncement>()->About;
    FindHome();
    if (Camera::Main())
        MoveAside();
    PointToPlace();
}

static float WidthOfWords(const SceneObject& below)
{
    float width = 0;
    for (const Ref<Label>& label : below.AllInChildren<Label>())
        width = std::max(width, label->Measured().width);
    return width;
}

void AnnouncementPlate::FitWords()
{
    if (m_Margin > 0)
        m_Plate->sizeDelta.x = WidthOfWords(*object) + 2 * m_Margin;
}

// The players' announcement colours are pale and hard to tell apart from a distance, so make them stronger. Plates that belong to no single
// player are white.
void AnnouncementPlate::ColorFace()
{
    const Color pale = m_Face->transform().Parent()->object->Get<Image>()->color;
    const auto strong = [](float part) { return std::pow(part, 4.f); }; // darker and more saturated, with nearly the same hue
    m_Face->color = pale == Color() ? m_NeutralColor : Color{strong(pale.r), strong(pale.g), strong(pale.b)};
}

Rect AnnouncementPlate::ScreenRect() const
{
    if (m_IsGone)
        return {};
    const float height = static_cast<Rectangle&>(transform()).Size().y;
    return Around(Vector2(transform().Position()), {std::max(WidthOfWords(*object), m_Plate->Size().x + 2 * m_DecorationWidth), height});
}

// Subject of the announcement

bool AnnouncementPlate::IsAboutTheSame(const AnnouncementPlate& other) const
{
    constexpr float near = 200; // pixels
    return m_Owner || other.m_Owner ? m_Owner == other.m_Owner : glm::distance(m_TailTarget, other.m_TailTarget) < near;
}

const std::string& AnnouncementPlate::Words() const
{
    if (m_Words.empty())
        for (const Ref<Label>& label : object->AllInChildren<Label>())
            m_Words += label->Text() + "\n";
    return m_Words;
}

bool AnnouncementPlate::Repeats(const AnnouncementPlate& other) const { return IsAboutTheSame(other) && Words() == other.Words(); }

// Whether a newer announcement about the same ape or place replaces this one. The same text, such as "+1" after "+1", replaces it
// immediately, other texts only when this one has been shown long enough to be read.
bool AnnouncementPlate::IsReplaced() const
{
    constexpr double read = .4; // seconds
    const bool isRead = Time::game > m_Since + read;
    bool isLater = false;
    for (const Ref<AnnouncementPlate>& other : s_Shown) {
        if (isLater && other->m_HasPlace && (Repeats(*other) || (isRead && IsAboutTheSame(*other))))
            return true;
        isLater = isLater || other.Get() == this;
    }
    return false;
}

Ref<PlayerAvatarView> AnnouncementPlate::LatestSubject()
{
    const auto speaks = [](const Ref<AnnouncementPlate>& plate) { return plate->m_Owner && !plate->m_IsGone; };
    const auto latest = std::find_if(s_Shown.rbegin(), s_Shown.rend(), speaks);
    return latest != s_Shown.rend() ? (*latest)->m_Owner : nullptr;
}

// Position

void AnnouncementPlate::FindHome()
{
    constexpr float above = 24; // pixels
    if (const auto body = m_Owner ? m_Owner->BodyInPicture() : std::nullopt) {
        m_TailTarget = Vector2(body->Center().x, body->y + body->height) * Vector2(Display::size);
        m_Home = m_TailTarget + Vector2(0, above + static_cast<Rectangle&>(transform()).Size().y / 2);
    } else if (!m_Owner || !m_HasPlace) {
        const auto follower = object->InParents<UIFollower>();
        const Vector2 place(transform().Parent()->Position());
        m_TailTarget = follower && follower->IsActiveAndEnabled() ? place - follower->Offset : place;
        m_Home = place + m_PreferredOffset;
    }
}

AnnouncementPlacement AnnouncementPlate::CollectObstacles() const
{
    const Vector2 picture = Display::size, free = picture * Vector2(1, AreaBelowScores::Top) - 2 * AreaBelowScores::Margin;
    AnnouncementPlacement places({AreaBelowScores::Margin, AreaBelowScores::Margin, free.x, free.y});
    for (const Ref<PlayerAvatarView>& ape : m_Apes)
        if (const auto body = ape ? ape->BodyInPicture() : std::nullopt) {
            places.AddObstacle(Around(body->Center() * picture, body->Size() * picture));
            if (m_Owner && ape != m_Owner)
                places.KeepFrom(Vector2(body->Center().x, body->y + body->height) * picture, m_TailTarget);
        }
    for (const Ref<AnnouncementObstacle>& thing : AnnouncementObstacle::All()) {
        const Rect whole = thing->ScreenRect();
        places.AddObstacle(whole);
        places.AddObstacle(Around(whole.Center(), whole.Size() * .5f)); // covering the middle is worst
    }
    bool isEarlier = true;
    for (const Ref<AnnouncementPlate>& other : s_Shown) {
        isEarlier = isEarlier && other.Get() != this;
        const bool goesFirst = !m_Owner == !other->m_Owner ? isEarlier : !m_Owner; // "Goal!" makes way for the scorer's "+1"
        if (goesFirst && !other->m_IsGone && !Repeats(*other))
            places.AddObstacle(other->ScreenRect());
    }
    return places;
}

void AnnouncementPlate::MoveAside()
{
    constexpr float pops = 1.1f;                  // scale at the peak of its pop animation
    constexpr float glides = .03f, returns = .2f; // seconds, as time constants: for moving aside, for returning
    const AnnouncementPlacement places = CollectObstacles();
    const Vector2 size = ScreenRect().Size() * Vector2(pops, 1);
    const Vector2 farthest = Vector2(200, 200) + size * Vector2(.5f, 1); // large plates must move farther to get beside an obstacle
    const Vector2 now = m_HasPlace ? m_Aside * std::exp(-Time::delta / returns) : Vector2(0);
    const Vector2 best = places.FindBest(Around(m_Home + now, size), Around(m_Home, size), farthest).Center() - m_Home;
    m_Aside = m_HasPlace ? Lerp(m_Aside, best, 1 - std::exp(-Time::delta / glides)) : best;
    m_Aside = places.ClampToScreen(Around(m_Home + m_Aside, size)).Center() - m_Home; // the camera may turn faster than the plate glides
    m_HasPlace = true;
    static_cast<Rectangle&>(transform()).anchoredPosition = m_Home + m_Aside - Vector2(transform().Parent()->Position());
}

void AnnouncementPlate::PointToPlace()
{
    constexpr float seen = 20; // pixels by which the tail sticks out of the plate
    const auto follower = object->InParents<UIFollower>();
    const bool hasPlace = follower && follower->IsActiveAndEnabled();
    m_Tail->object->SetActive(hasPlace);
    if (!hasPlace)
        return;
    const Vector2 way = m_TailTarget - Vector2(transform().Position()), half = m_Plate->Size() * .5f;
    const Vector2 direction = Normalize(way), toEdges = half / glm::max(glm::abs(direction), Vector2(.001f));
    m_Tail->SetLocalRotation(Euler({0, 0, glm::degrees(std::atan2(-direction.x, direction.y))}));
    m_Tail->SetLocalScale({1, (std::min(toEdges.x, toEdges.y) + seen) / m_Tail->Size().y, 1});
}
