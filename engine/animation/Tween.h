#pragma once
#include "engine/core/Core.h"

namespace engine {
struct TweenRun;

// Changes the value that a tween animates. Created by TweenValue and the functions below it.
struct TweenStep {
    virtual ~TweenStep() = default;
    virtual void Begin() = 0;               // reads the start value
    virtual void Apply(float progress) = 0; // 0 … 1, and beyond while it overshoots
};

// A custom ease: returns the progress after `elapsed` of `duration` seconds.
using EaseFunction = float (*)(float elapsed, float duration, float overshoot, float period);

// Moves a value to its end value over some time. This is a handle, which can be copied freely. A routine that waits for a tween continues
// when the tween ends, whether it completes, is killed or loses its owner. Tweens use real time and Ease::Out by default, because most run
// while game time stands still. The start value is read when the tween starts, not when it is created. If the owner is destroyed, the tween
// ends without any call. If the owner is inactive, the tween continues.
class Tween {
public:
    Tween() = default;
    Tween(Ref<Object> owner, float seconds, std::unique_ptr<TweenStep> step);

    Tween& SetEase(Ease ease);
    Tween& SetEase(ValueCurve progress); // the curve is stretched to the tween's duration
    Tween& SetEase(EaseFunction ease);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count); // −1: for ever
    Tween& SetClock(Clock clock);
    Tween& OnUpdate(Callback<void()> call); // called after the value has changed
    Tween& OnComplete(Callback<void()> call);

    void Kill(); // leaves the value as it is, and does not call OnComplete
    bool IsActive() const { return bool(m_Run); }

    static void PauseAll(); // existing tweens only, so that a pause menu can start new ones
    static void ResumeAll();
    static void KillOf(const Object& owner); // for a scene object, also its components' tweens
    static inline float timeScale = 1;

    static void Advance(); // called once per frame

protected:
    friend class Sequence;
    Ref<TweenRun> m_Run;
};

// Combines tweens, waits and calls into one tween, one after the other or at the same time. A tween that is added no longer runs by itself.
// Calls and completions keep their order, however long a frame is.
class Sequence : public Tween {
public:
    explicit Sequence(Ref<Object> owner = {});

    Sequence& Append(const Tween& tween);
    Sequence& Insert(double at, const Tween& tween);
    Sequence& Wait(float seconds);
    Sequence& Call(Callback<void()> call);
    double Duration() const; // of one loop
};

// Interpolates between two values, and extrapolates when `t` is outside 0 … 1.
template<class T>
T Interpolate(const T& from, const T& to, float t)
{
    if constexpr (std::is_integral_v<T>)
        return static_cast<T>(std::lround(from + (static_cast<double>(to) - from) * t));
    else
        return from + (to - from) * t;
}
inline Quaternion Interpolate(const Quaternion& from, const Quaternion& to, float t) { return glm::normalize(glm::slerp(from, to, t)); }
inline Color Interpolate(const Color& from, const Color& to, float t)
{
    return {Interpolate(from.r, to.r, t), Interpolate(from.g, to.g, t), Interpolate(from.b, to.b, t), Interpolate(from.a, to.a, t)};
}

// Tweens any value that can be read and written. The tween ends when `owner` is destroyed.
template<class T>
Tween TweenValue(Ref<Object> owner, std::type_identity_t<std::function<T()>> getter, std::type_identity_t<std::function<void(T)>> setter,
                 T end, float seconds)
{
    struct Step : TweenStep {
        std::function<T()> get;
        std::function<void(T)> set;
        T from, to;
        void Begin() override { from = get(); }
        void Apply(float progress) override { set(progress == 1 ? to : Interpolate(from, to, progress)); }
    };
    auto step = std::make_unique<Step>();
    step->get = std::move(getter);
    step->set = std::move(setter);
    step->to = end;
    return Tween(owner, seconds, std::move(step));
}

Tween MoveTo(Transform& target, Vector3 position, float seconds);
Tween LocalMoveTo(Transform& target, Vector3 position, float seconds);
Tween RotateTo(Transform& target, Quaternion rotation, float seconds); // takes the shortest way
Tween RotateTo(Transform& target, Vector3 degrees, float seconds);     // Euler angles; takes the shortest way, too
Tween RotateBy(Transform& target, Vector3 degrees, float seconds);     // about its own axes; may be several full turns
Tween TurnTowards(Transform& target, Vector3 point, float seconds);    // about the vertical axis only
Tween ScaleTo(Transform& target, Vector3 scale, float seconds);
inline Tween ScaleTo(Transform& target, float scale, float seconds) { return ScaleTo(target, Vector3(scale), seconds); }

// Shakes the object and returns to the start: `vibrato` half swings a second, with the backward ones multiplied by `elasticity`.
Tween PunchScale(Transform& target, Vector3 amount, float seconds, float vibrato = 10, float elasticity = 1);
Tween PunchRotation(Transform& target, Vector3 degrees, float seconds, float vibrato = 10, float elasticity = 1);
}
