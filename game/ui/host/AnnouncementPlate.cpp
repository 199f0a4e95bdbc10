#include "AnnouncementPlate.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Label.h"
#include "FreePlaces.h"
#include "game/camera/FreePicture.h"
#include "game/characters/PlayerAvatarView.h"

REGISTER(FreeOfWords)
REGISTER(AnnouncementPlate)

static Rect Around(Vector2 middle, Vector2 size) { return {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y}; }

Rect FreeOfWords::InPicture() const
{
    const Bounds bounds = object->Get<Renderer>()->WorldBounds();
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
    m_NobodysColor = m_Face->color;
}

void AnnouncementPlate::OnEnable()
{
    m_HasPlace = false;
    m_Faces = FindAll<PlayerAvatarView>();
    m_Things = FindAll<FreeOfWords>();
    s_Shown.emplace_back(this);
}

void AnnouncementPlate::OnDisable() { std::erase(s_Shown, this); }

void AnnouncementPlate::OnAfterFrame()
{
    FitWords();
    ColorFace();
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

// Players' colours for announcements are pale, and four pale plates look the same from afar. What belongs to no single player is white.
void AnnouncementPlate::ColorFace()
{
    const Color pale = m_Face->transform().Parent()->object->Get<Image>()->color;
    const auto strong = [](float part) { return std::pow(part, 4.f); }; // of the same hue
    m_Face->color = pale == Color() ? m_NobodysColor : Color{strong(pale.r), strong(pale.g), strong(pale.b)};
}

Rect AnnouncementPlate::InPicture() const
{
    const float height = static_cast<Rectangle&>(transform()).Size().y;
    return Around(Vector2(transform().Position()), {std::max(WidthOfWords(*object), m_Plate->Size().x), height});
}

// It rises, and glides out of the way of faces that come.
void AnnouncementPlate::MoveAside()
{
    constexpr float pops = 1.2f;   // as large as its animation makes it for a moment
    constexpr float glides = .03f; // seconds
    constexpr float gathered = 60; // pixels below the scores, where their new points stand
    const Vector2 picture = Display::size, size = InPicture().Size() * Vector2(pops, 1);
    const Vector2 free = picture * Vector2(1, FreePicture::Top) - 2 * FreePicture::Margin - Vector2(0, gathered);
    FreePlaces places({FreePicture::Margin, FreePicture::Margin, free.x, free.y});
    for (const Ref<PlayerAvatarView>& ape : m_Faces)
        if (const auto face = ape ? ape->FaceInPicture() : std::nullopt)
            places.Take(Around(face->Center() * picture, face->Size() * picture));
    for (const Ref<FreeOfWords>& thing : m_Things)
        if (thing && thing->IsActiveAndEnabled())
            places.Take(thing->InPicture());
    for (const Ref<AnnouncementPlate>& earlier : s_Shown) {
        if (earlier == this)
            break;
        places.Take(earlier->InPicture());
    }

    const Vector2 farthest(320 + size.x * .5f, 160); // whatever flies after them drives them along; wide ones go farther to be beside it
    const Vector2 place(transform().Parent()->Position()), home = place + m_Beside;
    Vector2& aside = static_cast<Rectangle&>(transform()).anchoredPosition;
    if (!m_HasPlace)
        aside = m_Beside;
    aside.y += m_Rises * Time::delta;
    const Vector2 best = places.NearestTo(Around(place + aside, size), Around(home, size), farthest).Center() - place;
    aside = m_HasPlace ? Lerp(aside, best, 1 - std::exp(-Time::delta / glides)) : best;
    m_HasPlace = true;
}

void AnnouncementPlate::PointToPlace()
{
    constexpr float seen = 50; // pixels beyond the plate
    const auto follower = object->InParents<UIFollower>();
    const bool hasPlace = follower && follower->IsActiveAndEnabled();
    m_Tail->object->SetActive(hasPlace);
    if (!hasPlace)
        return;
    const Vector2 way = -static_cast<Rectangle&>(transform()).anchoredPosition - follower->Offset, half = m_Plate->Size() * .5f;
    const Vector2 direction = Normalize(way), toEdges = half / glm::max(glm::abs(direction), Vector2(.001f));
    m_Tail->SetLocalRotation(Euler({0, 0, glm::degrees(std::atan2(-direction.x, direction.y))}));
    m_Tail->SetLocalScale({1, (std::min(toEdges.x, toEdges.y) + seen) / m_Tail->Size().y, 1});
}
