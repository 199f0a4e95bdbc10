#include "BREvents.h"
#include "BRMonoBehaviour.h"

namespace {
struct Registered {
    std::type_index event;
    Callback<void(const BRBaseEvent&)> handler;
};
std::unordered_map<std::type_index, Delegate<const BRBaseEvent&>> delegates;
std::map<CallbackKey, Registered> delegateLookup;
}

struct ListenerError : Error {
    using Error::Error;
};

static std::string NameOf(const Object& owner)
{
    const auto component = dynamic_cast<const Component*>(&owner);
    return ClassName(owner) + (component ? " on '" + component->object->name + "'" : "");
}

void BREvents::Add(std::type_index event, const CallbackKey& key, Ref<Object> owner, Handler listener)
{
    const Handler handler = [listener = std::move(listener), owner](const BRBaseEvent& event) {
        try {
            listener(event);
        } catch (const ListenerError&) { // from an event that this listener has raised
            throw;
        } catch (const std::exception& error) {
            throw ListenerError((owner ? "in " + NameOf(*owner) + ": " : "") + error.what());
        }
    };
    if (delegateLookup.emplace(key, Registered{event, handler}).second)
        delegates[event].Add(handler);
}

void BREvents::Cache(BRMonoBehaviour& receiver, std::type_index event, const CallbackKey& listener)
{
    if (!delegateLookup.contains(listener))
        receiver.CacheEventListener(event, listener);
}

void BREvents::RemoveListener(std::type_index event, const CallbackKey& listener)
{
    const auto found = delegateLookup.find(listener);
    if (found == delegateLookup.end())
        return;
    if (const auto chain = delegates.find(event); chain != delegates.end()) {
        chain->second.Remove(found->second.handler);
        if (chain->second.Count() == 0)
            delegates.erase(chain);
    }
    delegateLookup.erase(found);
}

void BREvents::Raise(std::type_index type, const BRBaseEvent& event)
{
    const auto found = delegates.find(type);
    if (found == delegates.end())
        return;
    const Delegate<const BRBaseEvent&> chain = found->second; // a copy, because the last listener may be removed meanwhile
    chain(event);
}
