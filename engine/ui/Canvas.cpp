#include "Canvas.h"
#include "Controls.h"
#include "engine/render/Display.h"
#include "Graphic.h"
#include "Layout.h"

namespace engine {
REGISTER(Canvas)
REGISTER(WidgetGroup)

namespace {
std::vector<Canvas*> enabled; // in the order of drawing

// The role of a component in the interface, determined once per class.
enum class Part : uint8_t { Unknown, None, Canvas, WidgetGroup, Graphic, Selectable, ScrollView, Layout, FitContent };
Part PartOf(Component& component)
{
    uint8_t& part = component.type.uiPart;
    if (part == 0)
        part = static_cast<uint8_t>(dynamic_cast<Canvas*>(&component)        ? Part::Canvas
                                    : dynamic_cast<WidgetGroup*>(&component) ? Part::WidgetGroup
                                    : dynamic_cast<Graphic*>(&component)     ? Part::Graphic
                                    : dynamic_cast<Selectable*>(&component)  ? Part::Selectable
                                    : dynamic_cast<ScrollView*>(&component)  ? Part::ScrollView
                                    : dynamic_cast<Layout*>(&component)      ? Part::Layout
                                    : dynamic_cast<FitContent*>(&component)  ? Part::FitContent
                                                                             : Part::None);
    return static_cast<Part>(part);
}

Rect Intersect(const Rect& a, const Rect& b)
{
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x), std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

// The bounds of an object's area, in the canvas's world space.
Rect BoundsOf(const DrawContext& context)
{
    const Vector3 a = context.Point(context.area.x, context.area.y),
                  b = context.Point(context.area.x + context.area.width, context.area.y + context.area.height);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

// Visits all objects on a canvas in drawing order, parents first. The visitor gets each object with its `DrawContext` (position, area,
// opacity).
template<class Visit>
class Walker {
public:
    explicit Walker(Visit visit) : m_Visit(visit) {}

    // `context` is the object's own. After the visit it is changed into what the children inherit.
    void Object(SceneObject& object, DrawContext& context)
    {
        const Layout* layout = nullptr;
        bool clips = false;
        for (Component* component : object.Components())
            switch (PartOf(*component)) {
            case Part::WidgetGroup:
                InheritGroup(context, static_cast<WidgetGroup&>(*component));
                break;
            case Part::Selectable: {
                const float size = static_cast<Selectable&>(*component).SelectionScale();
                context.right *= size;
                context.up *= size;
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
        if (!context.hasSurface)
            context.surface = m_Backdrop;
        m_Visit(object, context);

        for (Component* component : object.Components())
            if (PartOf(*component) == Part::Graphic && component->IsEnabled())
                InheritSurface(static_cast<Graphic&>(*component), context);
        if (object.Children().empty())
            return;
        if (clips) {
            const Rect own = BoundsOf(context);
            context.clip = context.clip ? Intersect(*context.clip, own) : own;
        }
        Children(object, context, layout);
    }

    static void InheritGroup(DrawContext& context, const WidgetGroup& group)
    {
        context.alpha *= Clamp01(group.alpha);
        context.blocksPointer &= group.blocksPointer;
    }

private:
    // Passes the properties of an image's surface on to the objects on top of it.
    void InheritSurface(const Graphic& graphic, DrawContext& context)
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
        context.surface = graphic.color;
        context.hasSurface = true;
        context.deepOutlines = look->deepOutlines;
        context.origin -= context.up * graphic.PressedOffset(); // children sink with the face of a pressed button
    }

    void Children(SceneObject& object, const DrawContext& above, const Layout* layout)
    {
        if (layout) {
            const std::vector<Layout::Slot> slots = layout->Arrange(above.area);
            for (const Layout::Slot& slot : slots)
                Child(*slot.rectangle->object, above, &slot.area);
            return;
        }
        for (size_t i = 0; i < object.Children().size(); ++i) {
            SceneObject& child = *object.Children()[i];
            if (!child.OwnActive() || child.OwnDestroyed())
                continue;
            if (child.transform().IsRectangle())
                Child(child, above, nullptr);
            else {
                DrawContext context = above;
                ApplyTransform(child.transform(), child.transform().LocalPosition(), context);
                context.area = {};
                Object(child, context);
            }
        }
    }

    void Child(SceneObject& child, const DrawContext& above, const Rect* given)
    {
        auto& rectangle = static_cast<Rectangle&>(child.transform());
        Rect place = given ? *given : rectangle.AreaIn(above.area);
        for (Component* component : child.Components()) {
            const Part part = PartOf(*component);
            if (part == Part::Canvas && static_cast<Canvas*>(component)->space == Canvas::Space::Screen)
                return; // a screen canvas is drawn separately
            if (part == Part::FitContent && !given)
                place = rectangle.Fitted(place);
        }
        DrawContext context = above;
        ApplyTransform(rectangle,
                       {place.x + place.width * rectangle.pivot.x, place.y + place.height * rectangle.pivot.y, rectangle.Depth()}, context);
        context.area = {-place.width * rectangle.pivot.x, -place.height * rectangle.pivot.y, place.width, place.height};
        Object(child, context);
    }

    static void ApplyTransform(const Transform& transform, Vector3 position, DrawContext& context)
    {
        const Vector3 scale = transform.LocalScale();
        const Quaternion turn = transform.LocalRotation();
        if (context.isUpright) {
            context.origin.x += context.right.x * position.x;
            context.origin.y += context.up.y * position.y;
            context.origin.z += context.forward.z * position.z;
        } else
            context.origin += context.right * position.x + context.up * position.y + context.forward * position.z;
        if (turn.w != 1) {
            context.isUpright = false;
            const glm::mat3 axes = glm::mat3(context.right, context.up, context.forward) * glm::mat3_cast(turn);
            context.right = axes[0];
            context.up = axes[1];
            context.forward = axes[2];
        }
        if (scale != Vector3(1)) {
            context.right *= scale.x;
            context.up *= scale.y;
            context.forward *= scale.z;
        }
    }

    Visit m_Visit;
    Color m_Backdrop = Color::FromHex(0x5a36d8);
};

template<class Visit>
void WalkCanvas(const Canvas& canvas, Visit visit)
{
    DrawContext context;
    auto& place = canvas.transform();
    const Matrix4 toWorld = place.ToWorld();
    context.origin = toWorld[3];
    context.right = toWorld[0];
    context.up = toWorld[1];
    context.forward = toWorld[2];
    context.isUpright = canvas.space == Canvas::Space::Screen;
    if (place.IsRectangle())
        context.area = static_cast<Rectangle&>(place).Area();
    for (SceneObject* above = canvas.object->Parent(); above; above = above->Parent()) // groups above the canvas apply too
        if (auto group = above->Get<WidgetGroup>())
            Walker<Visit>::InheritGroup(context, *group);
    Walker<Visit>(visit).Object(*canvas.object, context);
}
}

static const bool drawsOver = (Display::onDrawOver.Add(&Canvas::DrawScreenCanvases), true);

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
    WalkCanvas(*this, [&](SceneObject& object, const DrawContext& context) { visit(object, context); });
}

void Canvas::Paint(Painter& painter) const
{
    WalkCanvas(*this, [&](SceneObject& object, const DrawContext& context) {
        for (size_t i = 0; i < object.Components().size(); ++i) {
            Component& component = *object.Components()[i];
            switch (PartOf(component)) {
            case Part::Graphic:
                if (component.IsEnabled()) {
                    auto& graphic = static_cast<Graphic&>(component);
                    Guard(&graphic, "Draw", [&] {
                        graphic.CheckPosition();
                        if (context.alpha > .002f)
                            graphic.Draw(painter, context);
                    });
                }
                break;
            case Part::Selectable:
                static_cast<Selectable&>(component).Paint(painter, context);
                break;
            default:
                break;
            }
        }
    });
}

void Canvas::DrawScreenCanvases()
{
    static Painter painter;
    painter.Clear();
    GlyphAtlas::BeginFrame();
    for (const Ref<Canvas>& canvas : OnScreen())
        Guard(canvas.Get(), "Paint", [&] { canvas->Paint(painter); });
    painter.Draw(Graphics::PixelsUp());
}

Bounds Canvas::WorldBounds() const
{
    Bounds bounds{transform().Position(), Vector3(0)};
    if (space == Space::World && transform().IsRectangle())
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
