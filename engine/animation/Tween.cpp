#include "Tween.h"

namespace engine {
// Times closer than this are the same moment: sums of durations are not exact.
constexpr double TimeTolerance = 1e-7;

// One tween, or a sequence of them. Times count from its creation, or from its start within a sequence. `now` begins at −1, so that events
// at time 0 run exactly once too.
struct TweenRun : Object {
    struct Part {
        double at;
        std::unique_ptr<TweenRun> run;
    };

    std::unique_ptr<TweenStep> step; // null: a sequence or a call
    std::vector<Part> parts;         // sorted by start time
    Ref<Object> owner;
    Ease ease = Ease::Out;
    EaseFunction function = nullptr;
    std::unique_ptr<ValueCurve> curve;
    double delay = 0, duration = 0; // seconds; the duration is that of one loop
    int loops = 1;
    bool hasBegun = false, isPaused = false, isOver = false;
    Clock clock = Clock::Real;
    int madeInFrame = Time::frame;
    Callback<void()> onUpdate, onComplete;
    double now = -1;
    double partsNow = -1; // time that the parts have reached in the current loop
    int loop = 0;

    struct LoopPosition {
        int loop;
        double time;
    };
    LoopPosition PositionAt(double time) const;
    double End() const { return delay + (duration <= 0 ? 0 : loops < 0 ? Infinity : duration * loops); }
    double NextEvent(double after) const;
    void AdvanceTo(double to);
    void AdvanceParts(double to);
    void Rewind();
    void ApplyAt(double time);

    bool IsLost() const { return isOver || (owner.Id() && !owner); }
    bool IsOf(const Object& object) const
    {
        const auto component = owner.As<Component>();
        return owner.Id() == object.id || (component && component->object->id == object.id);
    }
    void Finish()
    {
        isOver = true;
        InvalidateReferences();
    }
    void Notify(const char* event, const Callback<void()>& call)
    {
        if (call)
            Guard(owner.Get(), event, call);
    }
};

static std::vector<std::unique_ptr<TweenRun>> tweens; // null where a tween was moved into a sequence

// The loop at a time, and the time within it. The moment at which a loop ends still belongs to that loop.
TweenRun::LoopPosition TweenRun::PositionAt(double time) const
{
    if (duration <= 0)
        return {0, 0};
    int at = std::max(0., std::ceil((time - TimeTolerance) / duration) - 1);
    if (loops > 0)
        at = std::min(at, loops - 1);
    return {at, std::clamp(time - at * duration, 0., duration)};
}

// The next moment at which something begins, ends or is called. Sequences advance from one such moment to the next, which keeps their calls
// in order.
double TweenRun::NextEvent(double after) const
{
    if (after < delay - TimeTolerance)
        return delay;
    if (after >= End() - TimeTolerance)
        return Infinity;
    if (parts.empty())
        return End();
    const LoopPosition position = PositionAt(after - delay);
    if (position.time >= duration - TimeTolerance) // the next loop begins
        return after + 2 * TimeTolerance;
    double next = duration;
    for (const Part& part : parts)
        next = std::min(next, part.at + (position.time < part.at - TimeTolerance ? 0 : part.run->NextEvent(position.time - part.at)));
    return after + std::max(next - position.time, TimeTolerance);
}

void TweenRun::AdvanceTo(double to)
{
    const double before = now, end = End();
    if (IsLost() || before >= end)
        return;
    now = to = to > end - TimeTolerance ? end : to;
    if (to < delay)
        return;
    if (step)
        ApplyAt(to - delay);
    else {
        const LoopPosition position = PositionAt(to - delay);
        while (loop < position.loop && !IsLost()) {
            AdvanceParts(duration);
            ++loop;
            Rewind();
        }
        if (partsNow < 0)
            AdvanceParts(0);
        AdvanceParts(position.time);
    }
    if (!isOver)
        Notify("OnUpdate", onUpdate);
    if (to == end && !isOver) {
        InvalidateReferences(); // first, so that callbacks see the tween as ended
        Notify("OnComplete", onComplete);
    }
}

void TweenRun::AdvanceParts(double to)
{
    const double from = partsNow;
    partsNow = to;
    for (size_t i = 0; i < parts.size() && !isOver; ++i)
        if (const double at = parts[i].at; to > at - TimeTolerance && (from < at || to > from))
            parts[i].run->AdvanceTo(std::max(0., to - at));
}

// Resets all values to the start of a loop, without calling any callbacks.
void TweenRun::Rewind()
{
    for (size_t i = parts.size(); i-- > 0;) {
        TweenRun& part = *parts[i].run;
        part.Rewind();
        if (part.step && part.hasBegun && !part.IsLost())
            part.ApplyAt(0);
        part.now = -1;
        part.loop = 0;
    }
    partsNow = -1;
}

void TweenRun::ApplyAt(double time)
{
    if (!hasBegun) {
        hasBegun = true;
        step->Begin();
    }
    float u = duration > 0 ? PositionAt(time).time / duration : 1;
    if (function)
        u = function(u * duration, duration, 1.70158f, 0);
    else if (curve)
        u = curve->Evaluate(u * curve->EndTime());
    else
        u = engine::Apply(ease, u);
    step->Apply(u);
}

void Tween::Advance()
{
    const size_t count = tweens.size(); // tweens created by callbacks begin in the next frame
    for (size_t i = 0; i < count; ++i) {
        if (!tweens[i] || tweens[i]->isOver || tweens[i]->isPaused)
            continue;
        TweenRun& run = *tweens[i];
        const float passed = run.madeInFrame == Time::frame ? 0 : (run.clock == Clock::Real ? Time::realDelta : Time::delta) * timeScale;
        const double to = std::max(0., run.now) + std::max(0.f, passed);
        const bool isWell = Guard(run.owner.Get(), "Tween", [&] {
            if (!run.parts.empty())
                for (double next; !run.IsLost() && (next = run.now < 0 ? 0 : run.NextEvent(run.now)) < to;)
                    run.AdvanceTo(next);
            run.AdvanceTo(to);
        });
        if (!isWell || run.IsLost() || run.now >= run.End())
            run.Finish();
    }
    std::erase_if(tweens, [](const auto& run) { return !run || run->isOver; });
}

Tween::Tween(Ref<Object> owner, float seconds, std::unique_ptr<TweenStep> step)
{
    auto run = std::make_unique<TweenRun>();
    run->owner = owner;
    run->duration = std::isfinite(seconds) ? std::max(0.f, seconds) : 0;
    run->step = std::move(step);
    m_Run = run.get();
    tweens.push_back(std::move(run));
}

// The setters have no effect on a tween that has ended.
Tween& Tween::SetEase(Ease ease)
{
    if (m_Run)
        m_Run->ease = ease;
    return *this;
}
Tween& Tween::SetEase(ValueCurve progress)
{
    if (m_Run)
        m_Run->curve = std::make_unique<ValueCurve>(std::move(progress));
    return *this;
}
Tween& Tween::SetEase(EaseFunction ease)
{
    if (m_Run)
        m_Run->function = ease;
    return *this;
}
Tween& Tween::SetDelay(float seconds)
{
    if (m_Run)
        m_Run->delay = std::max(0.f, seconds);
    return *this;
}
Tween& Tween::SetLoops(int count)
{
    if (m_Run)
        m_Run->loops = count < 0 ? -1 : std::max(1, count);
    return *this;
}
Tween& Tween::SetClock(Clock clock)
{
    if (m_Run)
        m_Run->clock = clock;
    return *this;
}
Tween& Tween::OnUpdate(Callback<void()> call)
{
    if (m_Run)
        m_Run->onUpdate = std::move(call);
    return *this;
}
Tween& Tween::OnComplete(Callback<void()> call)
{
    if (m_Run)
        m_Run->onComplete = std::move(call);
    return *this;
}

void Tween::Kill()
{
    if (m_Run)
        m_Run->Finish();
}

template<class F>
static void KillWhere(const std::vector<std::unique_ptr<TweenRun>>& among, const F& matches)
{
    for (const auto& run : among)
        if (!run || run->isOver)
            continue;
        else if (matches(*run))
            run->Finish();
        else
            for (const TweenRun::Part& part : run->parts)
                if (!part.run->isOver && matches(*part.run))
                    part.run->Finish();
}
void Tween::KillOf(const Object& owner)
{
    KillWhere(tweens, [&](const TweenRun& run) { return run.IsOf(owner); });
}
void Tween::PauseAll()
{
    for (const auto& run : tweens)
        if (run)
            run->isPaused = true;
}
void Tween::ResumeAll()
{
    for (const auto& run : tweens)
        if (run)
            run->isPaused = false;
}

// Sequences

Sequence::Sequence(Ref<Object> owner) : Tween(owner, 0, nullptr) {}

double Sequence::Duration() const { return m_Run ? m_Run->duration : 0; }

Sequence& Sequence::Insert(double at, const Tween& tween)
{
    if (!m_Run || !tween.IsActive() || tween.m_Run == m_Run)
        return *this;
    const auto found = std::find_if(tweens.begin(), tweens.end(), [&](const auto& run) { return run && tween.m_Run == run.get(); });
    if (found == tweens.end())
        throw Error("a tween can only be part of one sequence");
    auto& parts = m_Run->parts;
    const auto next = std::upper_bound(parts.begin(), parts.end(), at, [](double at, const TweenRun::Part& part) { return at < part.at; });
    m_Run->duration = std::max(m_Run->duration, at + (*found)->End());
    parts.insert(next, {at, std::move(*found)});
    return *this;
}
Sequence& Sequence::Append(const Tween& tween) { return Insert(Duration(), tween); }

Sequence& Sequence::Wait(float seconds)
{
    if (m_Run)
        m_Run->duration += std::max(0.f, seconds);
    return *this;
}

Sequence& Sequence::Call(Callback<void()> call)
{
    Tween moment(m_Run ? m_Run->owner : nullptr, 0, nullptr);
    moment.OnComplete(std::move(call));
    return Append(moment);
}
}
