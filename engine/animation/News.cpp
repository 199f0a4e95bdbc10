#include "News.h"
#include "engine/data/Track.h"

namespace engine {
void News::Add(const Target& target, bool isActive)
{
    if (target && target.Owner()->OwnActive() != isActive)
        m_Switches.emplace_back(target, isActive);
}

// `PlaySound MENU_BUTTON` calls every component that has the method, with what it takes: a number may also be a text. None is fine: many
// widgets share a clip.
static void CallMethod(const SceneObject& object, const AnimationClip::Event& event)
{
    std::vector<Argument> forms;
    if (event.argument.empty())
        forms.emplace_back();
    if (event.argument == "yes" || event.argument == "no")
        forms.emplace_back(event.argument == "yes");
    if (const auto number = ParseNumber(event.argument)) {
        if (*number == std::floor(*number))
            forms.emplace_back(static_cast<int>(*number));
        forms.emplace_back(*number);
    }
    forms.emplace_back(event.argument);

    std::vector<std::pair<Ref<Component>, const Method*>> found;
    for (Component* component : object.Components())
        if (const Class* type = Class::Find(typeid(*component)))
            if (const Method* method = type->FindMethod(event.method))
                found.emplace_back(component, method);
    for (const auto& [component, method] : found)
        for (const Argument& form : forms)
            if (component && method->call(*component, form))
                break;
}

void News::Tell(Animator& animator)
{
    for (const auto& [target, isActive] : m_Switches)
        target.Write(Vector4(isActive), 1);
    std::stable_sort(m_Items.begin(), m_Items.end(), [](const Item& a, const Item& b) { return a.moment < b.moment; });
    for (const Item& item : m_Items)
        Guard(&animator, "Animator", [&] {
            if (item.event)
                return CallMethod(*animator.object, *item.event);
            StateBehaviour* behaviour = item.behaviour.Get();
            if (!behaviour)
                return;
            switch (item.kind) {
            case Kind::MachineEnter:
                return behaviour->OnMachineEnter(animator);
            case Kind::Exit:
                return behaviour->OnStateExit(animator, item.state, item.layer);
            case Kind::Enter:
                return behaviour->OnStateEnter(animator, item.state, item.layer);
            default:
                return behaviour->OnStateUpdate(animator, item.state, item.layer);
            }
        });
}
}
