#pragma once
#include "Lists.h"
#include "Object.h"

namespace engine {
template<class F>
class Callback;

// Identifies a callback, whatever its signature: callbacks with equal keys are equal.
struct CallbackKey {
    uint64_t receiverId = 0;
    const void* receiver = nullptr; // only for receivers without an id
    std::array<uintptr_t, 2> method{};
    const void* lambda = nullptr;
    auto operator<=>(const CallbackKey&) const = default;
};

// Something to call later: a method on a receiver, a function or a lambda.
// Two callbacks are equal when receiver and method are equal (an override counts as its base's method). A lambda equals only its copies.
template<class R, class... Args>
class Callback<R(Args...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    template<class T, class M>
        requires std::is_member_function_pointer_v<M>
    Callback(T* receiver, M method)
    {
        SetMethod(receiver, method);
    }
    template<class T, class M>
        requires std::is_member_function_pointer_v<M>
    Callback(Ref<T> receiver, M method) : Callback(&*receiver, method)
    {
    }

    template<class F>
        requires(!std::is_same_v<std::decay_t<F>, Callback> && std::is_invocable_v<std::decay_t<F>&, Args...>)
    Callback(F function)
    {
        if constexpr (std::is_pointer_v<F>) {
            if (!function)
                return;
            std::memcpy(m_Method, &function, sizeof function);
            m_Invoke = [](const Callback& self, Args... args) -> R {
                F target;
                std::memcpy(&target, self.m_Method, sizeof target);
                return static_cast<R>(target(std::forward<Args>(args)...));
            };
        } else {
            m_Lambda = std::make_shared<F>(std::move(function));
            m_Invoke = [](const Callback& self, Args... args) -> R {
                return static_cast<R>((*static_cast<F*>(self.m_Lambda.get()))(std::forward<Args>(args)...));
            };
        }
    }

    // False when empty or when the receiver was destroyed. A receiver that is not an Object counts as alive.
    bool IsAlive() const { return m_Invoke && (!m_ReceiverId || Object::Exists(m_ReceiverId)); }
    explicit operator bool() const { return m_Invoke != nullptr; }

    // Does nothing and returns a default value when `IsAlive()` is false.
    R operator()(Args... args) const
    {
        if (!IsAlive())
            return R();
        return m_Invoke(*this, std::forward<Args>(args)...);
    }

    CallbackKey Key() const { return {m_ReceiverId, m_ReceiverId ? nullptr : m_Receiver, {m_Method[0], m_Method[1]}, m_Lambda.get()}; }
    bool operator==(const Callback& other) const { return Key() == other.Key(); }

private:
    template<class T, class Method>
    void SetMethod(T* receiver, Method method)
    {
        if (!receiver)
            throw Error("a callback to a method needs a receiver, but it is null");
        // For a virtual method, the bytes of the method pointer hold its vtable index, which is the same in base and override.
        // Function addresses would not identify a method, because compilers merge functions with equal bodies.
        static_assert(sizeof method == sizeof m_Method);
        std::memcpy(m_Method, &method, sizeof method);
        m_Receiver = const_cast<std::remove_const_t<T>*>(receiver);
        if constexpr (std::is_convertible_v<T*, const Object*>)
            m_ReceiverId = static_cast<const Object*>(receiver)->id;
        m_Invoke = [](const Callback& self, Args... args) -> R {
            Method target;
            std::memcpy(&target, self.m_Method, sizeof target);
            return (static_cast<T*>(self.m_Receiver)->*target)(std::forward<Args>(args)...);
        };
    }

    R (*m_Invoke)(const Callback&, Args...) = nullptr;
    void* m_Receiver = nullptr;
    uint64_t m_ReceiverId = 0;
    uintptr_t m_Method[2] = {};
    std::shared_ptr<void> m_Lambda;
};

// Limits the depth of nested calls, because content files can wire conditions and actions into an endless loop.
class NestedCall {
public:
    NestedCall()
    {
        if (++s_Depth > 200) {
            --s_Depth;
            throw Error("more than 200 nested calls: some callbacks call each other in an endless loop");
        }
    }
    ~NestedCall() { --s_Depth; }

private:
    static inline int s_Depth = 0;
};

// A list of callbacks that are called together, in the order in which they were added. It may contain the same callback twice.
// Handlers added or removed during a call count from the next call on. An exception in a handler skips the rest and reaches the caller.
template<class... Args>
class Delegate {
public:
    using Handler = Callback<void(Args...)>;

    void Add(Handler handler)
    {
        if (handler)
            Writable().push_back(std::move(handler));
    }
    template<class Receiver, class M>
    void Add(Receiver receiver, M method)
    {
        Add(Handler(receiver, method));
    }

    // Removes the last handler that equals this one, if there is any.
    void Remove(const Handler& handler)
    {
        if (!m_Handlers)
            return;
        for (size_t i = m_Handlers->size(); i-- > 0;)
            if ((*m_Handlers)[i] == handler) {
                auto& handlers = Writable();
                handlers.erase(handlers.begin() + i);
                return;
            }
    }
    template<class Receiver, class M>
    void Remove(Receiver receiver, M method)
    {
        Remove(Handler(receiver, method));
    }

    void Clear() { m_Handlers = nullptr; }
    size_t Count() const { return m_Handlers ? m_Handlers->size() : 0; }
    bool Has(const Handler& handler) const { return m_Handlers && Contains(*m_Handlers, handler); }

    void operator()(Args... args) const
    {
        if (!m_Handlers || m_Handlers->empty())
            return;
        NestedCall nested;
        const auto handlers = m_Handlers; // handlers may add or remove handlers during the call
        for (const Handler& handler : *handlers)
            handler(args...);
    }

private:
    std::vector<Handler>& Writable()
    {
        if (!m_Handlers)
            m_Handlers = std::make_shared<std::vector<Handler>>();
        else if (m_Handlers.use_count() > 1)
            m_Handlers = std::make_shared<std::vector<Handler>>(*m_Handlers);
        return *m_Handlers;
    }

    std::shared_ptr<std::vector<Handler>> m_Handlers;
};
}
