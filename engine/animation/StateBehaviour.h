#pragma once
#include "Animator.h"

namespace engine {
// Something that happens while an animator is in a state. Controllers name it beside the state, or under `every:` for a whole layer.
// Every animator has its own copy. Called after the animator has moved things, in the order exit, enter, update; may do anything to it.
class StateBehaviour : public Asset {
public:
    virtual void OnStateEnter(Animator& animator, const StateInfo& state, int layer) {}
    virtual void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) {}
    virtual void OnStateExit(Animator& animator, const StateInfo& state, int layer) {}
    virtual void OnMachineEnter(Animator& animator) {} // its layer starts

    CLASS(StateBehaviour, Asset)
};
}
