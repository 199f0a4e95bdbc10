#pragma once
#include "Animator.h"

namespace engine {
// Game code that runs while an animator is in a state. Controller files name it next to the state, or under `every:` for all states of a
// layer. Every animator has its own copy. Its methods are called after the animator has moved everything, in the order exit, enter, update.
// They may change the animator in any way.
class StateBehaviour : public Asset {
public:
    virtual void OnStateEnter(Animator& animator, const StateInfo& state, int layer) {}
    virtual void OnStateUpdate(Animator& animator, const StateInfo& state, int layer) {}
    virtual void OnStateExit(Animator& animator, const StateInfo& state, int layer) {}
    virtual void OnMachineEnter(Animator& animator) {} // when its layer starts

    CLASS(StateBehaviour, Asset)
};
}
