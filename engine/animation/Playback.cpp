#include "Playback.h"
#include "engine/data/Resources.h"

namespace engine {
Animator::Playback::Playback(Animator& animator, Ref<AnimatorController> controller)
    : parameters(controller),
      m_Animator(animator),
      m_Controller(controller),
      m_Layers(controller->layers.size())
{
    bool hasPoses = false;
    const auto add = [&](size_t layer, int state, const std::vector<Ref<StateBehaviour>>& behaviours) {
        for (const Ref<StateBehaviour>& original : behaviours)
            m_Behaviours.push_back({layer, state, std::unique_ptr<StateBehaviour>(Copy(original).Get())});
    };
    for (size_t layer = 0; layer < m_Layers.size(); ++layer) {
        const auto& states = controller->layers[layer].states;
        for (size_t i = 0; i < states.size(); ++i) {
            add(layer, i, states[i].behaviours);
            hasPoses |= states[i].clip && !states[i].clip->poses.IsEmpty();
            Layer unused; // not played: this `Bind` only records the rest poses
            Bind(unused, states[i]);
        }
        add(layer, -1, controller->layers[layer].every);
    }
    if (const Ref<Bones> bones = hasPoses ? animator.object->InChildren<Bones>(true) : nullptr)
        m_Poser = std::make_unique<BonePoser>(bones);
}

void Animator::Playback::ContinueFrom(Playback& older)
{
    parameters.ContinueFrom(older.parameters);
    if (m_Poser && older.m_Poser && m_Poser->GetSkeleton() == older.m_Poser->GetSkeleton())
        m_Poser = std::move(older.m_Poser);
    for (const AnimatedValue::RestPose& restPose : older.m_RestPoses) // keep the recorded rest poses, as objects may have moved since
        for (AnimatedValue::RestPose& own : m_RestPoses)
            if (own.object == restPose.object)
                own = restPose;

    for (size_t i = 0; i < m_Layers.size(); ++i) {
        const auto& layers = older.m_Controller->layers;
        const auto same = std::find_if(layers.begin(), layers.end(), [&](const auto& l) { return l.name == m_Controller->layers[i].name; });
        if (same == layers.end())
            continue;
        Layer& old = older.m_Layers[same - layers.begin()];
        const State* playing = older.StateOf(old);
        const int state = playing ? m_Controller->FindState(m_Controller->layers[i], playing->name) : -1;
        if (state < 0)
            continue;
        Layer& layer = m_Layers[i];
        layer = std::move(old);
        layer.state = state;
        layer.resting = RestingState(i);
        Bind(layer, *StateOf(layer));
        if (const AnimationClip* clip = ClipOf(layer))
            layer.time = std::min(layer.time, clip->length);
    }
    for (Behaviour& own : m_Behaviours)
        for (Behaviour& old : older.m_Behaviours) {
            const StateBehaviour *from = old.behaviour.get(), *to = own.behaviour.get();
            if (!from || !to || typeid(*from) != typeid(*to))
                continue;
            const auto nameOf = [](const Playback& playback, const Behaviour& behaviour) -> std::string_view {
                const auto& layer = playback.m_Controller->layers[behaviour.layer];
                return behaviour.state < 0 ? std::string_view(layer.name) : layer.states[behaviour.state].name;
            };
            if (nameOf(*this, own) == nameOf(older, old))
                own.behaviour = std::move(old.behaviour);
        }
    for (Behaviour& left : older.m_Behaviours)
        if (left.behaviour)
            left.behaviour->InvalidateReferences();
    for (size_t i = 0; i < m_Layers.size(); ++i)
        if (m_Layers[i].state < 0)
            Start(i, true);
}

// States

const AnimatorController::State* Animator::Playback::StateOf(const Layer& layer) const
{
    return layer.state < 0 ? nullptr : &m_Controller->layers[&layer - m_Layers.data()].states[layer.state];
}
const AnimationClip* Animator::Playback::ClipOf(const Layer& layer) const
{
    const State* state = StateOf(layer);
    return state ? state->clip.Get() : nullptr;
}

StateInfo Animator::Playback::Info(size_t index) const
{
    const Layer& layer = m_Layers[index];
    const State* state = StateOf(layer);
    if (!state)
        return {};
    StateInfo info{state->name, state->tag, state->hash};
    if (const AnimationClip* clip = ClipOf(layer)) {
        info.clip = clip->name;
        info.length = clip->length;
        info.time = clip->length > 0 ? layer.time / clip->length : 1;
    }
    info.isBlending = layer.blendTime < layer.blendLength;
    return info;
}

int Animator::Playback::RestingState(size_t layer) const
{
    const auto& states = m_Controller->layers[layer].states;
    for (size_t i = 0; i < states.size(); ++i)
        if (!states[i].when.empty() && parameters.Holds(states[i].when))
            return i;
    return states.empty() ? -1 : 0;
}

int Animator::Playback::NextState(size_t layer) const
{
    for (const AnimatorController::Next& next : StateOf(m_Layers[layer])->then)
        if (parameters.Holds(next.conditions))
            if (const int state = m_Controller->FindState(m_Controller->layers[layer], next.state); state >= 0)
                return state;
    return RestingState(layer);
}

// Playback rate of a clip. A rate that is not finite (10 / 0 s) jumps to the clip's end.
double Animator::Playback::Rate(const State& state, double speed) const
{
    const double rate = speed * state.speed * (state.speedParameter >= 0 ? parameters.Value(state.speedParameter) : 1);
    return std::isfinite(rate) ? std::max(0., rate) : Infinity;
}

void Animator::Playback::Restart()
{
    m_Moment = 0;
    for (size_t i = 0; i < m_Layers.size(); ++i)
        Start(i, false);
    m_IsAsleep = false;
    m_IsNew = true;
}

void Animator::Playback::Start(size_t layer, bool blends)
{
    QueueCalls(DeferredCalls::Kind::MachineEnter, layer);
    m_Layers[layer].resting = RestingState(layer);
    if (m_Layers[layer].resting >= 0)
        Enter(layer, m_Layers[layer].resting, blends, false);
}

void Animator::Playback::Play(const HashedName& name, float at, size_t index)
{
    const int state = m_Controller->FindState(m_Controller->layers[index], name);
    if (state < 0) {
        parameters.WarnUnknown(name);
        return;
    }
    Layer& layer = m_Layers[index];
    m_Moment = 0;
    if (state != layer.state)
        Enter(index, state, false, false);
    const AnimationClip* clip = ClipOf(layer);
    layer.time = clip ? Clamp01(at) * clip->length : 0;
    layer.called = layer.time > 0 ? layer.time : -1;
    layer.hasEnded = false;
    m_IsAsleep = false;
}

// The newest trigger that a layer knows selects its next state. Otherwise the layer only changes when its resting state has changed.
void Animator::Playback::SelectState(size_t index)
{
    Layer& layer = m_Layers[index];
    int wanted = -1;
    if (const int resting = RestingState(index); resting != layer.resting) {
        layer.resting = resting;
        if (resting != layer.state)
            wanted = resting;
    }
    const std::span<const int> triggers = parameters.Triggers();
    for (size_t i = triggers.size(); i-- > 0;)
        if (const int state = m_Controller->StateForTrigger(index, triggers[i]); state >= 0) {
            const AnimationClip* clip = ClipOf(layer);
            const bool isGoingOn = state == layer.state && ((clip && clip->loops) || StateOf(layer)->timeParameter >= 0);
            wanted = isGoingOn ? -1 : state;
            break;
        }
    if (wanted >= 0)
        Enter(index, wanted, true, false);
}

void Animator::Playback::Enter(size_t index, int state, bool blends, bool isFinished)
{
    Layer& layer = m_Layers[index];
    blends &= !m_IsNew;
    if (layer.state >= 0)
        QueueCalls(DeferredCalls::Kind::Exit, index);
    const AnimationClip* oldClip = ClipOf(layer);
    const uint64_t oldBones = oldClip ? oldClip->poses.Bones() : 0;
    const std::vector<TrackBinding> old = std::move(layer.bindings);
    const bool hadEnded = layer.hasEnded;

    layer.state = state;
    const State& next = *StateOf(layer);
    const AnimationClip* clip = next.clip.Get();
    Bind(layer, next);

    // The old clip writes its end values, so that nothing stays half popped up or switched on. If it was interrupted, values that the next
    // clip animates too are left as they are, and the next clip continues from there.
    for (const TrackBinding& binding : old)
        if (!hadEnded && (isFinished || std::none_of(layer.bindings.begin(), layer.bindings.end(),
                                                     [&](const TrackBinding& taken) { return taken.target == binding.target; })))
            binding.Write(binding.track->EndTime(), 1, m_Calls);
    for (TrackBinding& binding : layer.bindings)
        binding.Begin();

    layer.time = 0;
    layer.called = -1;
    layer.hasEnded = false;
    layer.blendTime = 0;
    layer.blendLength = blends ? next.blend : 0;
    layer.blendEase = Ease::Smooth;
    if (blends && clip && clip->poses.StartTime() > 0) { // the clip's first pose has its own blend time
        const double rate = Rate(next, 1);
        layer.blendLength = rate > 0 ? clip->poses.StartTime() / rate : next.blend;
        layer.blendEase = clip->poses.StartEase();
    }
    if (m_Poser) {
        uint64_t above = 0; // bones that higher layers control stay as they are
        for (size_t i = index + 1; i < m_Layers.size(); ++i)
            if (const AnimationClip* held = ClipOf(m_Layers[i]))
                above |= held->poses.Bones();
        const uint64_t own = index == 0 ? m_Poser->All() : oldBones | (clip ? clip->poses.Bones() : 0);
        m_Poser->StartBlend(own & ~above, index);
    }
    QueueCalls(DeferredCalls::Kind::Enter, index);
}

// Finds the objects that a state's clip animates, and records the rest pose of those that are new.
void Animator::Playback::Bind(Layer& layer, const State& state)
{
    layer.bindings.clear();
    const AnimationClip* clip = state.clip.Get();
    if (!clip || clip->tracks.empty())
        return;
    for (const AnimationClip::Track& track : clip->tracks) {
        AnimatedValue target(*m_Animator.object, state.child.empty() ? track.target : state.child + "." + track.target);
        if (!target)
            continue;
        if (target.NeedsRestPose()) {
            auto restPose = std::find_if(m_RestPoses.begin(), m_RestPoses.end(), [&](const auto& p) { return p.object == target.Owner(); });
            if (restPose == m_RestPoses.end())
                restPose = m_RestPoses.insert(restPose, AnimatedValue::RestPose(*target.Owner()));
            target.SetRestPose(*restPose);
        }
        layer.bindings.emplace_back(track, std::move(target));
    }
}

// Moving

void Animator::Playback::Advance(double seconds, double speed)
{
    for (size_t i = 0; i < m_Layers.size(); ++i) {
        m_Moment = 0;
        SelectState(i);
    }
    parameters.ClearTriggers();
    for (size_t i = 0; i < m_Layers.size(); ++i) {
        m_Moment = 0;
        if (m_Layers[i].state >= 0)
            AdvanceLayer(i, seconds, speed);
    }
    WriteAll();
    m_IsNew = false;
    DeferredCalls(std::move(m_Calls)).Run(m_Animator); // last, as a listener may replace the controller and this playback
}

void Animator::Playback::AdvanceLayer(size_t index, double seconds, double speed)
{
    Layer& layer = m_Layers[index];
    m_End = seconds;
    for (int changes = 0;; ++changes) {
        const State& state = *StateOf(layer);
        const AnimationClip* clip = ClipOf(layer);
        const double length = clip ? clip->length : 0, rate = Rate(state, speed);
        if (state.timeParameter >= 0) {
            layer.time = InverseLerp(state.timeFrom, state.timeTo, parameters.Value(state.timeParameter)) * length;
            break;
        }
        if (clip && clip->loops && !state.leavesAtEnd) {
            double to = layer.time + (rate < Infinity ? seconds * rate : 0);
            for (; to >= length; to -= length) {
                AdvanceClip(index, length, rate);
                layer.time = 0;
                layer.called = -1;
            }
            AdvanceClip(index, to, rate);
            break;
        }
        const double needed = rate > 0 ? (length - layer.time) / rate : Infinity;
        const bool ends = needed <= seconds;
        AdvanceClip(index, ends ? length : layer.time + seconds * rate, rate);
        if (!ends || !state.leavesAtEnd)
            break;
        if (changes == 20) {
            ReportError(&m_Animator, "Animator", ("'" + state.name + "' leads to itself without taking time: add a longer clip").c_str());
            break;
        }
        seconds -= needed;
        Enter(index, NextState(index), true, true);
    }
    layer.blendTime += seconds;
    m_Moment = m_End;
    QueueCalls(DeferredCalls::Kind::Update, index);
}

// Advances the time within the clip. Each event on the way is queued exactly once.
void Animator::Playback::AdvanceClip(size_t index, double to, double rate)
{
    Layer& layer = m_Layers[index];
    const double from = layer.time, moment = m_Moment;
    const auto momentOf = [&](double time) {
        return std::min(m_End, moment + (rate > 0 && rate < Infinity ? std::max(0., time - from) / rate : 0));
    };
    if (const AnimationClip* clip = ClipOf(layer))
        for (const AnimationClip::Event& event : clip->events)
            if (event.time > layer.called && event.time <= to) {
                m_Moment = momentOf(event.time);
                m_Calls.Add(m_Moment, event);
            }
    layer.time = to;
    layer.called = std::max(layer.called, to);
    m_Moment = momentOf(to);
}

void Animator::Playback::WriteAll()
{
    m_IsAsleep = !m_Poser && m_Behaviours.empty();
    for (Layer& layer : m_Layers) {
        const State* state = StateOf(layer);
        if (!state || layer.hasEnded)
            continue;
        const float weight = layer.BlendWeight();
        for (const TrackBinding& binding : layer.bindings)
            binding.Write(layer.time, weight, m_Calls);
        const AnimationClip* clip = ClipOf(layer);
        layer.hasEnded = !clip || (!clip->loops && state->timeParameter < 0 && layer.time >= clip->length && weight >= 1);
        m_IsAsleep &= layer.hasEnded;
    }
    if (m_Poser)
        PoseBones();
}

void Animator::Playback::PoseBones()
{
    std::array<float, 16> weights;
    weights.fill(1);
    bool isFirst = true;
    for (size_t i = 0; i < m_Layers.size() && i < weights.size(); ++i) {
        const Layer& layer = m_Layers[i];
        weights[i] = layer.BlendWeight();
        const AnimationClip* clip = ClipOf(layer);
        if (clip && clip->poses.GetSkeleton() && clip->poses.GetSkeleton()->layoutHash == m_Poser->GetSkeleton()->layoutHash) {
            if (isFirst && i > 0)
                m_Poser->Clear();
            m_Poser->AddLayer(clip->poses, layer.time, i == 0);
            isFirst = false;
        }
    }
    if (isFirst)
        m_Poser->Clear();
    m_Poser->Apply(weights);
}

void Animator::Playback::QueueCalls(DeferredCalls::Kind kind, size_t layer)
{
    for (const Behaviour& behaviour : m_Behaviours)
        if (behaviour.layer == layer &&
            (behaviour.state < 0 || behaviour.state == m_Layers[layer].state || kind == DeferredCalls::Kind::MachineEnter))
            m_Calls.Add(kind, m_Moment, layer, Info(layer), *behaviour.behaviour);
}

std::vector<Ref<StateBehaviour>> Animator::Playback::Behaviours() const
{
    std::vector<Ref<StateBehaviour>> all;
    for (const Behaviour& behaviour : m_Behaviours)
        all.push_back(behaviour.behaviour.get());
    return all;
}
}
