#pragma once
#include "AnimatedValue.h"
#include "Clip.h"
#include "StateBehaviour.h"

namespace engine {
// Collects what an animator does after everything has moved: method calls of clips, calls to state behaviours, and switching objects on and
// off.
class DeferredCalls {
public:
    enum class Kind { MachineEnter, Exit, Enter, Update, Event };

    // Moments are in seconds since the start of the frame.
    void Add(Kind kind, double moment, size_t layer, const StateInfo& state, StateBehaviour& behaviour)
    {
        m_Items.push_back({kind, moment, static_cast<int>(layer), state, behaviour, nullptr});
    }
    void Add(double moment, const AnimationClip::Event& event) { m_Items.push_back({Kind::Event, moment, 0, {}, {}, &event}); }
    void Add(const AnimatedValue& target, bool isActive);

    void Run(Animator& animator); // switches objects on and off, then makes the calls in the order of their moments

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
    std::vector<std::pair<AnimatedValue, bool>> m_Switches;
};
}
