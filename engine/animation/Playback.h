#pragma once
#include "BonePoser.h"
#include "Controller.h"
#include "ParameterSet.h"
#include "TrackBinding.h"

namespace engine {
// The playing state of an animator: the layers of its controller, the values of its parameters, and the calls to make after everything has
// moved.
class Animator::Playback {
public:
    Playback(Animator& animator, Ref<AnimatorController> controller);

    const Ref<AnimatorController>& Controller() const { return m_Controller; }
    // Takes over parameters, states and behaviours from the playback of another controller, if this controller has them under the same
    // names. The other behaviours get no more calls.
    void ContinueFrom(Playback& older);
    static std::vector<std::unique_ptr<Playback>> replaced; // kept until all animators have advanced

    ParameterSet parameters;

    void Restart(); // starts every layer in its resting state
    void Play(const HashedName& state, float at, size_t layer);
    void Advance(double seconds, double speed);
    StateInfo Info(size_t layer) const;
    bool IsAsleep() const { return m_IsAsleep && !parameters.HasChanged(); }
    bool HasLayer(int layer) const { return layer >= 0 && layer < static_cast<int>(m_Layers.size()); }
    std::vector<Ref<StateBehaviour>> Behaviours() const;

private:
    using State = AnimatorController::State;

    struct Layer {
        int state = -1, resting = -1;
        double time = 0;    // in the clip, seconds
        double called = -1; // events up to this time have been called
        double blendTime = 0, blendLength = 0;
        Ease blendEase = Ease::Smooth;
        bool hasEnded = false; // the clip's last values have been written: from now on code may change them
        std::vector<TrackBinding> bindings;

        float BlendWeight() const { return blendTime < blendLength ? Apply(blendEase, blendTime / blendLength) : 1; }
    };
    const State* StateOf(const Layer& layer) const;
    const AnimationClip* ClipOf(const Layer& layer) const;
    int RestingState(size_t layer) const;
    int NextState(size_t layer) const;
    double Rate(const State& state, double speed) const;

    void Start(size_t layer, bool blends);
    void SelectState(size_t layer);
    void Enter(size_t layer, int state, bool blends, bool isFinished);
    void AdvanceLayer(size_t layer, double seconds, double speed);
    void AdvanceClip(size_t layer, double to, double rate);
    void Bind(Layer& layer, const State& state);
    void WriteAll();
    void PoseBones();
    void QueueCalls(DeferredCalls::Kind kind, size_t layer);

    Animator& m_Animator;
    Ref<AnimatorController> m_Controller;
    std::vector<Layer> m_Layers;
    DeferredCalls m_Calls;
    double m_Moment = 0, m_End = 0; // seconds since the start of the frame: the moment that is being played, and the frame's end
    bool m_IsAsleep = false;
    bool m_IsNew = true;                              // nothing has been shown yet, so there is nothing to blend from
    std::vector<AnimatedValue::RestPose> m_RestPoses; // the original poses of all objects that its clips move
    std::unique_ptr<BonePoser> m_Poser;

    struct Behaviour {
        size_t layer;
        int state; // −1: runs in all states of the layer
        std::unique_ptr<StateBehaviour> behaviour;
    };
    std::vector<Behaviour> m_Behaviours;
};
}
