#pragma once
#include "Animator.h"
#include "Clip.h"
#include "StateBehaviour.h"

namespace engine {
// Decides what an animator plays: layers of states, each with a clip, and the conditions that lead from one state to the next. Files have
// one line per state, which ReadState reads.
class AnimatorController : public Asset {
public:
    struct Condition {
        enum class Kind { Is, IsNot, Equals, Above, Below };
        int parameter;
        Kind kind;
        float value = 0;
    };
    struct Next {
        std::string state;
        std::vector<Condition> conditions;
    };
    struct State {
        std::string name, tag;
        int hash = 0;
        std::vector<std::string> also; // other names of this state; as triggers they start it too
        Ref<AnimationClip> clip;
        std::string child;           // the child that the clip animates; empty: the animator's own object
        std::vector<Condition> when; // the layer rests in this state while all of these hold
        bool leavesAtEnd = false;    // after the clip, enters the first of `then` whose conditions hold, else the resting state
        std::vector<Next> then;
        int timeParameter = -1; // index of a parameter that sets the clip's time: `timeFrom` is its start, `timeTo` its end
        float timeFrom = 0, timeTo = 1;
        float speed = 1;
        int speedParameter = -1;
        float blend = 0;                             // seconds
        std::vector<Ref<StateBehaviour>> behaviours; // each animator has its own copies
    };
    struct Layer {
        std::string name;
        std::vector<State> states;
        std::vector<Ref<StateBehaviour>> every; // run in all states of the layer
    };

    std::vector<Layer> layers;
    std::vector<Parameter> parameters; // in the file's order

    int FindParameter(const HashedName& name) const;                 // −1: none
    int FindState(const Layer& layer, const HashedName& name) const; // by its name or one in `also`
    int StateForTrigger(size_t layer, int parameter) const
    {
        return m_StatesByTrigger[layer][parameter];
    } // the state that a trigger starts; −1: none

    // Reads a state from a line such as `jump then Falling speed JumpSpeed also Jumping`.
    State& ReadState(Layer& layer, std::string_view name, std::string_view line, float blend);
    void CopyFrom(const AnimatorController& base);
    void Finish(); // call it after reading all states

private:
    int FindOrAddParameter(std::string_view name, ParameterKind kind, float initial = 0);
    Condition ReadCondition(std::string_view word);

    std::unordered_map<int, int> m_Parameters;       // indices by the hash of the name
    std::vector<std::vector<int>> m_StatesByTrigger; // for each layer and parameter: the state that it starts as a trigger
};
}
