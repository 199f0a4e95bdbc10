#include "Canvas.h"
#include "Controls.h"
#include "engine/render/Display.h"
#include "Graphic.h"
#include "Layout.h"

namespace engine {
REGISTER(Canvas)
REGISTER(Group)

namespace {
std::vector<Canvas*> enabled; // in the order of drawing

// The role of a component in the interface, determined once per class.
enum class Part : uint8_t { Unknown, None, Canvas, Group, Graphic, Selectable, ScrollView, Layout, FitContent };
Part PartOf(Component& component)
{
    uint8_t& part = component.type.flatPart;
    if (part == 0)
        part = static_cast<uint8_t>(dynamic_cast<Canvas*>(&component)       ? Part::Canvas
                                    : dynamic_cast<Group*>(&component)      ? Part::Group
                                    : dynamic_cast<Graphic*>(&component)    ? Part::Graphic
                                    : dynamic_cast<Selectable*>(&component) ? Part::Selectable
                                    : dynamic_cast<ScrollView*>(&component) ? Part::ScrollView
                                    : dynamic_cast<Layout*>(&component)     ? Part::Layout
                                    : dynamic_cast<FitContent*>(&component) ? Part::FitContent
                                                                            : Part::None);
    return static_cast<Part>(part);
}

Rect Intersect(const Rect& a, const Rect& b)
{
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x), std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

// The bounds of an object's area, in the canvas's world space.
Rect BoundsOf(const Sight& sight)
{
    const Vector3 a = sight.Point(sight.area.x, sight.area.y),
                  b = sight.Point(sight.area.x + sight.area.width, sight.area.y + sight.area.height);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

// Visits all objects on a canvas in drawing order, parents first. The visitor gets each object with its `Sight` (position, area, opacity).
template<class Visit>
class Walker {
public:
    explicit Walker(Visit visit) : m_Visit(visit) {}

    // `sight` is the object's own. After the visit it is changed into what the children inherit.
    void Object(SceneObject& object, Sight& sight)
    {
        const Layout* layout = nullptr;
        bool clips = false;
        for (Component* component : object.Components())
            switch (PartOf(*component)) {
            case Part::Group:
                Join(sight, static_cast<Group&>(*component));
                break;
            case Part::Selectable: {
                const float size = static_cast<Selectable&>(*component).Growth();
                sight.right *= size;
                sight.up *= size;
                break;
            }
            case Part::Layout:
                layout = component->IsEnabled() ? static_cast<Layout*>(component) : nullptr;
                break;
            case Part::ScrollView:
                clips = component->IsEnabled();
                break;
            default:
                break;
            }
        if (!sight.hasSurface)
            sight.surface = m_Backdrop;
        m_Visit(object, sight);

        for (Component* component : object.Components())
            if (PartOf(*component) == Part::Graphic && component->IsEnabled())
                StandOn(static_cast<Graphic&>(*component), sight);
        if (object.Children().empty())
            return;
        if (clips) {
            const Rect own = BoundsOf(sight);
            sight.clip = sight.clip ? Intersect(*sight.clip, own) : own;
        }
        Children(object, sight, layout);
    }

    static void Join(Sight& sight, const Group& group)
    {
        sight.alpha *= Clamp01(group.alpha);
        sight.blocksPointer &= group.blocksPointer;
    }

private:
    // Passes the properties of an image's surface on to the objects on top of it.
    void StandOn(const Graphic& graphic, Sight& sight)
    {
        const Look* look = graphic.Surface();
        if (!look || look->kind == Look::Kind::Line)
            return;
        if (look->kind == Look::Kind::Backdrop) { // applies to all later objects, not only to children
            m_Backdrop = graphic.color;
            return;
        }
        if (graphic.object->Children().empty())
            return;
        sight.surface = graphic.color;
        sight.hasSurface = true;
        sight.deepOutlines = look->deepOutlines;
        sight.origin -= sight.up * graphic.Sunk(); // children sink with the face of a pressed button
    }

    void Children(SceneObject& object, const Sight& above, const Layout* layout)
    {
        if (layout) {
            const std::vector<Layout::Slot> slots = layout->Arrange(above.area);
            for (const Layout::Slot& slot : slots)
                Child(*slot.rectangle->object, above, &slot.place);
            return;
        }
        for (size_t i = 0; i < object.Children().size(); ++i) {
            SceneObject& child = *object.Children()[i];
            if (!child.OwnActive() || child.OwnDestroyed())
                continue;
            if (child.transform().IsFlat())
                Child(child, above, nullptr);
            else {
                Sight sight = above;
                Stand(child.transform(), child.transform().LocalPosition(), sight);
                sight.area = {};
                Object(child, sight);
            }
        }
    }

    void Child(SceneObject& child, const Sight& above, const Rect* given)
    {
        auto& rectangle = static_cast<Rectangle&>(child.transform());
        Rect place = given ? *given : rectangle.PlaceIn(above.area);
        for (Component* component : child.Components()) {
            const Part part = PartOf(*component);
            if (part == Part::Canvas && static_cast<Canvas*>(component)->space == Canvas::Space::Screen)
                return; // a screen canvas is drawn separately
            if (part == Part::FitContent && !given)
                place = rectangle.Fitted(place);
        }
        Sight sight = above;
        Stand(rectangle, {place.x + place.width * rectangle.pivot.x, place.y + place.height * rectangle.pivot.y, rectangle.Depth()}, sight);
        sight.area = {-place.width * rectangle.pivot.x, -place.height * rectangle.pivot.y, place.width, place.height};
        Object(child, sight);
    }

    static void Stand(const Transform& transform, Vector3 position, Sight& sight)
    {
        const Vector3 scale = transform.LocalScale();
        const Quaternion turn = transform.LocalRotation();
        if (sight.isUpright) {
            sight.origin.x += sight.right.x * position.x;
            sight.origin.y += sight.up.y * position.y;
            sight.origin.z += sight.forward.z * position.z;
        } else
            sight.origin += sight.right * position.x + sight.up * position.y + sight.forward * position.z;
        if (turn.w != 1) {
            sight.isUpright = false;
            const glm::mat3 axes = glm::mat3(sight.right, sight.up, sight.forward) * glm::mat3_cast(turn);
            sight.right = axes[0];
            sight.up = axes[1];
            sight.forward = axes[2];
        }
        if (scale != Vector3(1)) {
            sight.right *= scale.x;
            sight.up *= scale.y;
            sight.forward *= scale.z;
        }
    }

    Visit m_Visit;
    Color m_Backdrop = Color::FromHex(0x5a36d8);
};

template<class Visit>
void WalkCanvas(const Canvas& canvas, Visit visit)
{
    Sight sight;
    auto& place = canvas.transform();
    const Matrix4 toWorld = place.ToWorld();
    sight.origin = toWorld[3];
    sight.right = toWorld[0];
    sight.up = toWorld[1];
    sight.forward = toWorld[2];
    sight.isUpright = canvas.space == Canvas::Space::Screen;
    if (place.IsFlat())
        sight.area = static_cast<Rectangle&>(place).Area();
    for (SceneObject* above = canvas.object->Parent(); above; above = above->Parent()) // groups above the canvas apply too
        if (auto group = above->Get<Group>())
            Walker<Visit>::Join(sight, *group);
    Walker<Visit>(visit).Object(*canvas.object, sight);
}
}

static const bool drawsOver = (Display::onDrawOver.Add(&Canvas::DrawOver), true);

float Canvas::Scale() const
{
    if (space == Space::World)
        return 1;
    const Vector2 scale = Display::size / glm::max(referenceResolution, Vector2(1));
    return std::min(scale.x, scale.y);
}
Vector2 Canvas::Size() const { return Display::size / Scale(); }

void Canvas::OnEnable()
{
    Renderer::OnEnable();
    enabled.push_back(this);
}
void Canvas::OnDisable()
{
    std::erase(enabled, this);
    Renderer::OnDisable();
}

std::vector<Ref<Canvas>> Canvas::OnScreen()
{
    std::vector<Canvas*> sorted;
    for (Canvas* canvas : enabled)
        if (canvas->space == Space::Screen)
            sorted.push_back(canvas);
    std::sort(sorted.begin(), sorted.end(),
              [](const Canvas* a, const Canvas* b) { return a->order != b->order ? a->order < b->order : a->id < b->id; });
    return {sorted.begin(), sorted.end()};
}

void Canvas::Walk(const Visit& visit) const
{
    WalkCanvas(*this, [&](SceneObject& object, const Sight& sight) { visit(object, sight); });
}

void Canvas::Paint(Painter& painter) const
{
    WalkCanvas(*this, [&](SceneObject& object, const Sight& sight) {
        for (size_t i = 0; i < object.Components().size(); ++i) {
            Component& component = *object.Components()[i];
            switch (PartOf(component)) {
            case Part::Graphic:
                if (component.IsEnabled()) {
                    auto& graphic = static_cast<Graphic&>(component);
                    Guard(&graphic, "Draw", [&] {
                        graphic.CheckPlace();
                        if (sight.alpha > .002f)
                            graphic.Draw(painter, sight);
                    });
                }
                break;
            case Part::Selectable:
                static_cast<Selectable&>(component).Paint(painter, sight);
                break;
            default:
                break;
            }
        }
    });
}

void Canvas::DrawOver()
{
    static Painter painter;
    painter.Clear();
    LetterAtlas::BeginFrame();
    for (const Ref<Canvas>& canvas : OnScreen())
        Guard(canvas.Get(), "Paint", [&] { canvas->Paint(painter); });
    painter.Draw(Graphics::PixelsUp());
}

Bounds Canvas::WorldBounds() const
{
    Bounds bounds{transform().Position(), Vector3(0)};
    if (space == Space::World && transform().IsFlat())
        for (Vector3 corner : static_cast<Rectangle&>(transform()).WorldCorners())
            bounds.Include({corner, Vector3(0)});
    return bounds;
}

void Canvas::DrawTransparent(const View& view)
{
    static Painter painter;
    painter.Clear();
    Paint(painter);
    painter.Draw(view.worldToClip);
}
}
