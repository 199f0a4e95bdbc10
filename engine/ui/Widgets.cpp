#include "Widgets.h"
#include "Canvas.h"
#include "Controls.h"

namespace engine {
Ref<SceneObject> Widgets::Find(std::string_view name)
{
    Ref<SceneObject> found;
    for (const Ref<Canvas>& canvas : Canvas::OnScreen())
        canvas->Walk([&](SceneObject& at, const auto&) {
            if (at.name == name || (name.find('/') != name.npos && at.Path().ends_with("/" + std::string(name))))
                found = at;
        });
    return found;
}

Vector2 Widgets::MiddleOf(const SceneObject& widget)
{
    const auto corners = static_cast<const Rectangle&>(widget.transform()).WorldCorners();
    return Vector2(corners[0] + corners[2]) * .5f;
}

// What a press on the object would reach: its control, or itself.
static Ref<SceneObject> ControlOf(const SceneObject& object)
{
    const auto control = object.InParents<Selectable>();
    return control ? control->object : const_cast<SceneObject*>(&object);
}

std::string Widgets::WhyNot(const std::string& name)
{
    const std::string quoted = "'" + name + "'";
    const Ref<SceneObject> widget = Find(name);
    if (!widget)
        return quoted + " is not on the screen";
    const Ref<SceneObject> control = ControlOf(*widget), reached = EventSystem::At(MiddleOf(*widget));
    if (!reached)
        return quoted + " takes no fingers";
    if (!reached->transform().IsBelow(control->transform()))
        return quoted + " is covered by '" + reached->name + "'";
    if (const auto selectable = control->Get<Selectable>(); selectable && !selectable->IsInteractable())
        return quoted + " is switched off";
    return "";
}
}
