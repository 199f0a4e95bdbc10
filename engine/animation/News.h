#pragma once
#include "Clip.h"
#include "StateBehaviour.h"
#include "Target.h"

namespace engine {
// What an animator has to tell once everything has moved: calls of its clips, behaviours of its states, and what it switches on or off.
class News {
public:
    enum class Kind { MachineEnter, Exit, Enter, Update, Event };

    // Moments are seconds from the frame's beginning.
    void Add(Kind kind, double moment, size_t layer, const StateInfo& state, StateBehaviour& behaviour)
    {
        m_Items.push_back({kind, moment, static_cast<int>(layer), state, behaviour, nullptr});
    }
    void Add(double moment, const AnimationClip::Event& event) { m_Items.push_back({Kind::Event, moment, 0, {}, {}, &event}); }
    void Add(const Target& target, bool isActive);

    void Tell(Animator& animator); // in the order of their moments

private:
    struct Item {
        Kind kind;
        double moment;
        int layer;
        StateInfo state;
        Ref<StateBehaviour> behaviour;
        const AnimationClip::Event* event;
    };
    std::vector<Item> m_Items;
    std::vector<std::pair<Target, bool>> m_Switches;
};
}
