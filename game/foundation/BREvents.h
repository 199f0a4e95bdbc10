#pragma once
#include "engine/core/Core.h"
#include <typeindex>

using namespace engine;

// Base of everything that is announced on the bus: a class of its own for each event, with public fields and no constructor, so that
// `BREvents::Raise(OnTeamWonEvent{.Winner = team})` says all.
struct BRBaseEvent {
    Ref<SceneObject> sender; // for raisers that want to tell where it came from
};

template<class T>
concept BusEvent = std::is_base_of_v<BRBaseEvent, T>;

class BRMonoBehaviour;

// The one bus through which parts of the game talk that do not know each other. Synchronous: Raise returns when all have heard.
// Listeners hear events of exactly their class, in the order of registration. The same listener is registered only once.
class BREvents {
public:
    // A method `void OnStartGame(const StartGameEvent&)`. A BRMonoBehaviour's own are taken off when it is destroyed.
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

    // A function or a lambda: it stays until it is removed by hand.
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

    // An error in a handler ends the raise and reaches the raiser. It says whose handler it was.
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
