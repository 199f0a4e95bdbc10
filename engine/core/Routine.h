#pragma once
#include "Clocks.h"
#include "Object.h"

namespace engine {
class Component;
class Transform;

// What a routine can wait for. Every wait takes at least one frame (or physics step), even for zero or negative seconds.
struct NextFrame {};
struct PhysicsStep {};
struct EndOfFrame {}; // when requested at the end of a frame: the end of the next frame
struct Seconds {
    float seconds;
    explicit Seconds(float s) : seconds(s) {}
};
struct RealSeconds {
    float seconds;
    explicit RealSeconds(float s) : seconds(s) {}
};

// Anything that ends by itself can be waited for too: routine handles, tweens, web requests, loads.
// The routine continues in the frame in which the awaited thing ends. If that has already ended, the wait takes no frame.
template<class T>
concept Awaitable = requires(const T& t) {
    { t.IsActive() } -> std::same_as<bool>;
};

namespace detail {
enum class WaitKind : uint8_t { None, Frame, Game, Real, Step, End, Other };

struct Wait {
    WaitKind kind = WaitKind::None;
    double until = 0;
    bool (*isActive)(const void*) = nullptr; // for Other: called with `what`, which is stored in the waiting routine
    const void* what = nullptr;
};

struct RoutineRun;

struct RoutinePromise {
    uint64_t methodOwner = 0; // id of the object whose method this routine is
    RoutineRun* run = nullptr;
    std::exception_ptr error;
    bool isMethod = false;

    void Suspend(Wait wait) const;
};
}

// A timed sequence: a component's method or a free function that waits with co_await. It must not be a lambda or take references, because
// it outlives the call.
class [[nodiscard]] Routine {
public:
    struct promise_type : detail::RoutinePromise {
        promise_type() = default;
        // For a method, the first parameter is its object. The routine ends when that object is destroyed.
        template<class First, class... Rest>
        explicit promise_type(First& first, Rest&...)
        {
            if constexpr (std::is_base_of_v<Object, First>) {
                methodOwner = first.id;
                isMethod = true;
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

        template<Awaitable T>
        struct Ended {
            const RoutinePromise& promise;
            T what; // a copy, stored in the waiting routine
            bool await_ready() const { return !what.IsActive(); }
            void await_suspend(std::coroutine_handle<>) const
            {
                promise.Suspend({detail::WaitKind::Other, 0, [](const void* w) { return static_cast<const T*>(w)->IsActive(); }, &what});
            }
            T await_resume() const { return what; }
        };
        template<Awaitable T>
        Ended<T> await_transform(T what)
        {
            return {*this, std::move(what)};
        }

        // Runs another routine as part of this one: it is stopped with this one, passes its exceptions up and costs no extra frame.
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
    ~Part(); // destroys a part that never started
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<>);
    void await_resume(); // rethrows the exception that ended the part, if any
};
inline Routine::promise_type::Part Routine::promise_type::await_transform(Routine&& part) { return Part(*this, part.Release()); }

// Refers to a started routine and can be copied freely. An empty handle is never active.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(uint64_t run) : m_Run(run) {}

    bool IsActive() const;
    void Stop() const; // a routine may stop itself: it continues to its next wait that takes time, and ends there
    bool operator==(const RoutineHandle&) const = default;

private:
    uint64_t m_Run = 0;
};

namespace detail {
template<class T>
constexpr bool IsEnginePointer = false;
template<class T>
constexpr bool IsEnginePointer<T*> = std::is_base_of_v<Object, T>;

// Parameters of a routine must still be valid after a wait, so pass them by value: Ref<T> instead of T& and T*, std::string instead of
// std::string_view.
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
