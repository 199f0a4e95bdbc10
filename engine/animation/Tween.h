#pragma once
#include "engine/core/Core.h"

namespace engine {
struct TweenRun;

// What a tween moves; made by TweenValue and the functions below it.
struct TweenStep {
    virtual ~TweenStep() = default;
    virtual void Begin() = 0;               // reads where the value stands
    virtual void Apply(float progress) = 0; // 0 … 1, and beyond while it overshoots
};

// An ease of the game's own: gives the progress at `elapsed` of `duration`.
using EaseFunction = float (*)(float elapsed, float duration, float overshoot, float period);

// Moves a value to its end, over some time. This is a handle: copied freely, and a routine that waits for it goes on when it ends, however
// it ends. Runs in real time and with Ease::Out unless told otherwise, since most run while game time stands still.
// The start value is read when it starts, not when it is made. A destroyed owner ends it silently, an inactive one does not.
class Tween {
public:
    Tween() = default;
    Tween(Ref<Object> owner, float seconds, std::unique_ptr<TweenStep> step);

    Tween& SetEase(Ease ease);
    Tween& SetEase(ValueCurve progress); // over its own length, which is stretched to the tween's
    Tween& SetEase(EaseFunction ease);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count); // −1: for ever
    Tween& SetClock(Clock clock);
    Tween& OnUpdate(Callback<void()> call); // sees the new value
    Tween& OnComplete(Callback<void()> call);

    void Kill(); // neither completes nor calls
    bool IsActive() const { return bool(m_Run); }

    static void PauseAll(); // those that exist: what a pause menu makes meanwhile moves
    static void ResumeAll();
    static void KillOf(const Object& owner); // of a scene object: its components' tweens too
    static inline float timeScale = 1;

    static void Advance(); // the frame's

protected:
    friend class Sequence;
    Ref<TweenRun> m_Run;
};

// Tweens, waits and calls one after the other or side by side, as one tween. What is put into it no longer runs by itself.
// Calls and completions keep their order however long a frame is.
class Sequence : public Tween {
public:
    explicit Sequence(Ref<Object> owner = {});

    Sequence& Append(const Tween& tween);
    Sequence& Insert(double at, const Tween& tween);
    Sequence& Wait(float seconds);
    Sequence& Call(Callback<void()> call);
    double Duration() const; // of one loop
};

// How values lie between two others, also beyond the ends.
template<class T>
T Between(const T& from, const T& to, float t)
{
    if constexpr (std::is_integral_v<T>)
        return static_cast<T>(std::lround(from + (static_cast<double>(to) - from) * t));
    else
        return from + (to - from) * t;
}
inline Quaternion Between(const Quaternion& from, const Quaternion& to, float t) { return glm::normalize(glm::slerp(from, to, t)); }
inline Color Between(const Color& from, const Color& to, float t)
{
    return {Between(from.r, to.r, t), Between(from.g, to.g, t), Between(from.b, to.b, t), Between(from.a, to.a, t)};
}

// Whatever can be read and written. The owner is whose end is the tween's end.
template<class T>
Tween TweenValue(Ref<Object> owner, std::type_identity_t<std::function<T()>> getter, std::type_identity_t<std::function<void(T)>> setter,
                 T end, float seconds)
{
    struct Step : TweenStep {
        std::function<T()> get;
        std::function<void(T)> set;
        T from, to;
        void Begin() override { from = get(); }
        void Apply(float progress) override { set(progress == 1 ? to : Between(from, to, progress)); }
    };
    auto step = std::make_unique<Step>();
    step->get = std::move(getter);
    step->set = std::move(setter);
    step->to = end;
    return Tween(owner, seconds, std::move(step));
}

Tween MoveTo(Transform& target, Vector3 position, float seconds);
Tween LocalMoveTo(Transform& target, Vector3 position, float seconds);
Tween RotateTo(Transform& target, Quaternion rotation, float seconds); // the short way
Tween RotateTo(Transform& target, Vector3 degrees, float seconds);     // likewise
Tween RotateBy(Transform& target, Vector3 degrees, float seconds);     // about its own axes, also several times around
Tween TurnTowards(Transform& target, Vector3 point, float seconds);    // about the vertical only
Tween ScaleTo(Transform& target, Vector3 scale, float seconds);
inline Tween ScaleTo(Transform& target, float scale, float seconds) { return ScaleTo(target, Vector3(scale), seconds); }

// Shakes and comes back: `vibrato` half swings a second, backward ones times `elasticity`.
Tween PunchScale(Transform& target, Vector3 amount, float seconds, float vibrato = 10, float elasticity = 1);
Tween PunchRotation(Transform& target, Vector3 degrees, float seconds, float vibrato = 10, float elasticity = 1);
}
