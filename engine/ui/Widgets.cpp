#include "Widgets.h"
#include "Canvas.h"
#include "Controls.h"
#include "engine/render/Display.h"
#include "Label.h"

namespace engine {
static bool IsCalled(const SceneObject& widget, std::string_view name)
{
    constexpr std::string_view byText = "text:";
    if (name.starts_with(byText)) {
        const auto label = widget.Get<Label>();
        return label && label->Text() == name.substr(byText.size());
    }
    return widget.name == name || (name.find('/') != name.npos && widget.Path().ends_with("/" + std::string(name)));
}

static void EachCalled(std::string_view name, const std::function<void(SceneObject&, const DrawContext&)>& visit)
{
    for (const Ref<Canvas>& canvas : Canvas::OnScreen())
        canvas->Walk([&](SceneObject& at, const DrawContext& context) {
            if (at.transform().IsRectangle() && IsCalled(at, name))
                visit(at, context);
        });
}

Ref<SceneObject> Widgets::Find(std::string_view name)
{
    Ref<SceneObject> found;
    EachCalled(name, [&](SceneObject& at, const DrawContext&) { found = at; });
    return found;
}

bool Widgets::IsVisible(std::string_view name)
{
    constexpr float faint = .1f;
    bool isSeen = false;
    EachCalled(name, [&](SceneObject& at, const DrawContext& context) {
        const auto corners = static_cast<const Rectangle&>(at.transform()).WorldCorners();
        const bool isInPicture = corners[0].x < Display::size.x && corners[2].x > 0 && corners[0].y < Display::size.y && corners[2].y > 0;
        isSeen |= context.alpha > faint && corners[0].x < corners[2].x && corners[0].y < corners[2].y && isInPicture;
    });
    return isSeen;
}

Vector2 Widgets::CenterOf(const SceneObject& widget)
{
    const auto corners = static_cast<const Rectangle&>(widget.transform()).WorldCorners();
    return Vector2(corners[0] + corners[2]) * .5f;
}

// The object that receives a press on this one: the control that contains it, or the object itself.
static Ref<SceneObject> ControlOf(const SceneObject& object)
{
    const auto control = object.InParents<Selectable>();
    return control ? control->object : const_cast<SceneObject*>(&object);
}

std::string Widgets::WhyNotPressable(const std::string& name)
{
    const std::string quoted = "'" + name + "'";
    const Ref<SceneObject> widget = Find(name);
    if (!widget)
        return quoted + " is not on the screen"; // tests/play/chromium.mjs looks for this text
    const Ref<SceneObject> control = ControlOf(*widget), reached = EventSystem::ObjectAt(CenterOf(*widget));
    if (!reached)
        return quoted + " does not react to touch";
    if (!reached->transform().IsBelow(control->transform()))
        return quoted + " is covered by '" + reached->name + "'";
    if (const auto selectable = control->Get<Selectable>(); selectable && !selectable->IsInteractable())
        return quoted + " is not interactable";
    return "";
}
}
