#pragma once
#include "Animator.h"
#include "Clip.h"
#include "StateBehaviour.h"

namespace engine {
// What an animator does when: layers of states, each with a clip, and what leads from one to the next. Read from a file of one line a
// state, or from text by Read.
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
        std::vector<std::string> also; // other names that lead here
        Ref<AnimationClip> clip;
        std::string child;           // whose clip it is; empty: the animated object's
        std::vector<Condition> when; // the layer rests here while all hold
        bool goesOn = false;         // after the clip: to the first of `then` whose conditions hold, else to where the layer rests
        std::vector<Next> then;
        int timeBy = -1; // this parameter is the clip's time: `timeFrom` its beginning, `timeTo` its end
        float timeFrom = 0, timeTo = 1;
        float speed = 1;
        int speedBy = -1;
        float blend = 0;                             // seconds
        std::vector<Ref<StateBehaviour>> behaviours; // every animator has copies
    };
    struct Layer {
        std::string name;
        std::vector<State> states;
        std::vector<Ref<StateBehaviour>> every; // serve all its states
    };

    std::vector<Layer> layers;
    std::vector<Parameter> parameters; // in the file's order

    int FindParameter(const HashedName& name) const;                 // −1: none
    int FindState(const Layer& layer, const HashedName& name) const; // by its own name or another that leads there
    int Triggered(size_t layer, int parameter) const { return m_Triggered[layer][parameter]; } // −1: nothing there

    // `jump then Falling speed JumpSpeed also Jumping`
    State& ReadState(Layer& layer, std::string_view name, std::string_view line, float blend);
    void StartFrom(const AnimatorController& base);
    void Finish(); // all states are read

private:
    int Parameterized(std::string_view name, ParameterKind kind, float initial = 0);
    Condition ReadCondition(std::string_view word);

    std::unordered_map<int, int> m_Parameters; // by hash
    std::vector<std::vector<int>> m_Triggered; // of each layer: where each parameter leads as a trigger
};
}
