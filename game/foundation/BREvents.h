#pragma once
#include "engine/core/Core.h"
#include <typeindex>

using namespace engine;

// Base of all events. Write a class for each event, with public fields and no constructor, so that one line can raise it:
// `BREvents::Raise(OnTeamWonEvent{.Winner = team})`.
struct BRBaseEvent {
    Ref<SceneObject> sender; // optional: the object that raised the event
};

template<class T>
concept BusEvent = std::is_base_of_v<BRBaseEvent, T>;

class BRMonoBehaviour;

// The event bus, through which parts of the game communicate without knowing each other. Raise returns when all listeners have run.
// Listeners receive events of exactly their class, in the order of registration. Registering the same listener again has no effect.
class BREvents {
public:
    // For a method such as `void OnStartGame(const StartGameEvent&)`. Methods of a BRMonoBehaviour are removed when it is destroyed.
    template<class Receiver, class M, BusEvent T>
    static void AddListener(Receiver* receiver, void (M::*method)(const T&))
    {
        const Callback<void(const T&)> listener(receiver, method);
        if constexpr (std::is_base_of_v<BRMonoBehaviour, Receiver>)
            Cache(*receiver, typeid(T), listener.Key());
        if constexpr (std::is_base_of_v<Object, Receiver>)
            AddListener<T>(listener, receiver);
        else
            AddListener<T>(listener);
    }
    template<class Receiver, class M, BusEvent T>
    static void RemoveListener(Receiver* receiver, void (M::*method)(const T&))
    {
        RemoveListener(typeid(T), Callback<void(const T&)>(receiver, method).Key());
    }

    // For a function or a lambda. It stays registered until `RemoveListener` is called.
    template<BusEvent T>
    static void AddListener(Callback<void(const T&)> listener, Ref<Object> owner = nullptr)
    {
        const CallbackKey key = listener.Key();
        Add(typeid(T), key, owner, [listener = std::move(listener)](const BRBaseEvent& event) { listener(static_cast<const T&>(event)); });
    }
    template<BusEvent T>
    static void RemoveListener(const Callback<void(const T&)>& listener)
    {
        RemoveListener(typeid(T), listener.Key());
    }
    static void RemoveListener(std::type_index event, const CallbackKey& listener);

    // An exception in a listener skips the remaining ones and reaches the caller. Its message names the listener's owner.
    template<BusEvent T>
    static void Raise(const T& event)
    {
        Raise(typeid(T), event);
    }

private:
    using Handler = Callback<void(const BRBaseEvent&)>;

    static void Add(std::type_index event, const CallbackKey& key, Ref<Object> owner, Handler handler);
    static void Raise(std::type_index type, const BRBaseEvent& event);
    static void Cache(BRMonoBehaviour& receiver, std::type_index event, const CallbackKey& listener);
};
