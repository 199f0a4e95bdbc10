#include "DeferredCalls.h"
#include "engine/data/Registry.h"

namespace engine {
void DeferredCalls::Add(const AnimatedValue& target, bool isActive)
{
    if (target && target.Owner()->OwnActive() != isActive)
        m_Switches.emplace_back(target, isActive);
}

void DeferredCalls::Run(Animator& animator)
{
    for (const auto& [target, isActive] : m_Switches)
        target.Write(Vector4(isActive), 1);
    std::stable_sort(m_Items.begin(), m_Items.end(), [](const Item& a, const Item& b) { return a.moment < b.moment; });
    for (const Item& item : m_Items)
        Guard(&animator, "Animator", [&] {
            if (item.event) { // a missing method is no error: many widgets share a clip
                Call(*animator.object, item.event->method, item.event->argument);
                return;
            }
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
