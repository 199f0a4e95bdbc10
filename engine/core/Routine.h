#pragma once
#include "Clocks.h"
#include "Object.h"

namespace engine {
class Component;
class Transform;

// What a routine waits for. Every wait takes at least a frame (or step), zero and negative seconds too.
struct NextFrame {};
struct PhysicsStep {};
struct EndOfFrame {}; // asked for at the frame's end: the next frame's
struct Seconds {
    float seconds;
    explicit Seconds(float s) : seconds(s) {}
};
struct RealSeconds {
    float seconds;
    explicit RealSeconds(float s) : seconds(s) {}
};

// Whatever ends by itself can be waited for too: routine handles, tweens, web requests, loads.
// The routine goes on in the frame in which it ends; what is over already takes no frame.
template<class T>
concept Ending = requires(const T& t) {
    { t.IsActive() } -> std::same_as<bool>;
};

namespace detail {
enum class WaitKind : uint8_t { None, Frame, Game, Real, Step, End, Other };

struct Wait {
    WaitKind kind = WaitKind::None;
    double until = 0;
    bool (*isActive)(const void*) = nullptr; // Other: asked with `what`, which lies in the waiting routine
    const void* what = nullptr;
};

struct RoutineRun;

struct RoutinePromise {
    uint64_t writer = 0; // the object whose method this is
    RoutineRun* run = nullptr;
    std::exception_ptr error;
    bool writerMustLive = false;

    void Suspend(Wait wait) const;
};
}

// A timed sequence: a component's method or a free function that waits by co_await. Never a lambda; it takes no references, as it outlives
// its call.
class [[nodiscard]] Routine {
public:
    struct promise_type : detail::RoutinePromise {
        promise_type() = default;
        // The first parameter of a method is its object: when that is destroyed, the routine ends.
        template<class First, class... Rest>
        explicit promise_type(First& first, Rest&...)
        {
            if constexpr (std::is_base_of_v<Object, First>) {
                writer = first.id;
                writerMustLive = true;
            }
        }

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        struct Suspended {
            const RoutinePromise& promise;
            detail::Wait wait;
            bool await_ready() const noexcept { return false; }
            void await_suspend(std::coroutine_handle<>) const { promise.Suspend(wait); }
            void await_resume() const noexcept {}
        };
        Suspended await_transform(NextFrame) { return {*this, {detail::WaitKind::Frame}}; }
        Suspended await_transform(PhysicsStep) { return {*this, {detail::WaitKind::Step}}; }
        Suspended await_transform(EndOfFrame) { return {*this, {detail::WaitKind::End}}; }
        Suspended await_transform(Seconds s) { return {*this, {detail::WaitKind::Game, Time::game + s.seconds}}; }
        Suspended await_transform(RealSeconds s) { return {*this, {detail::WaitKind::Real, Time::real + s.seconds}}; }

        template<Ending T>
        struct Ended {
            const RoutinePromise& promise;
            T what; // a copy: it lives in the waiting routine
            bool await_ready() const { return !what.IsActive(); }
            void await_suspend(std::coroutine_handle<>) const
            {
                promise.Suspend({detail::WaitKind::Other, 0, [](const void* w) { return static_cast<const T*>(w)->IsActive(); }, &what});
            }
            T await_resume() const { return what; }
        };
        template<Ending T>
        Ended<T> await_transform(T what)
        {
            return {*this, std::move(what)};
        }

        // Another routine as a part of this one: lives and dies with it, passes its errors up and costs no frame.
        struct Part;
        Part await_transform(Routine&& part);
    };

    Routine() = default; // nothing to run
    Routine(Routine&& other) noexcept : m_Handle(std::exchange(other.m_Handle, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept
    {
        std::swap(m_Handle, other.m_Handle);
        return *this;
    }
    ~Routine()
    {
        if (m_Handle)
            m_Handle.destroy();
    }

    // Hands the suspended sequence over to the engine.
    std::coroutine_handle<promise_type> Release() { return std::exchange(m_Handle, nullptr); }

private:
    explicit Routine(std::coroutine_handle<promise_type> handle) : m_Handle(handle) {}

    std::coroutine_handle<promise_type> m_Handle = nullptr;
};

struct Routine::promise_type::Part {
    RoutinePromise& caller;
    std::coroutine_handle<promise_type> handle;

    Part(RoutinePromise& caller, std::coroutine_handle<promise_type> handle) : caller(caller), handle(handle) {}
    Part(const Part&) = delete;
    ~Part(); // of a part that never began
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<>);
    void await_resume(); // throws what the part ended with
};
inline Routine::promise_type::Part Routine::promise_type::await_transform(Routine&& part) { return Part(*this, part.Release()); }

// A routine that was started. Copied freely; empty ones are over.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(uint64_t run) : m_Run(run) {}

    bool IsActive() const;
    void Stop() const; // a routine may stop itself: it runs on to its next real wait and ends there
    bool operator==(const RoutineHandle&) const = default;

private:
    uint64_t m_Run = 0;
};

namespace detail {
template<class T>
constexpr bool IsEnginePointer = false;
template<class T>
constexpr bool IsEnginePointer<T*> = std::is_base_of_v<Object, T>;

// What a routine keeps must still be there after a wait. So parameters are values: Ref<T> in place of T& and T*, std::string in place of a
// view.
template<class T>
constexpr bool CanBeKept = !std::is_reference_v<T> && !IsEnginePointer<T> && !std::is_same_v<T, std::string_view>;
template<class T>
constexpr bool IsOwner = std::is_lvalue_reference_v<T> && std::is_base_of_v<Object, std::remove_cvref_t<T>>;

template<class... Args>
struct Checked {
    static constexpr bool good = true;
};
template<class First, class... Rest>
struct Checked<First, Rest...> {
    static constexpr bool good = (CanBeKept<First> || IsOwner<First>) && (CanBeKept<Rest> && ...);
};
}
}

template<class... Args>
struct std::coroutine_traits<engine::Routine, Args...> {
    static_assert(engine::detail::Checked<Args...>::good, "a routine is a method of a component or a free function, and takes values: no "
                                                          "references, engine pointers, string views or lambdas");
    using promise_type = engine::Routine::promise_type;
};
