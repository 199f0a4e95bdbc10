#pragma once
#include "BREvents.h"
#include "engine/data/Registry.h"
#include "engine/physics/RigidBody.h"

// Root of the game's components: when it is destroyed, its methods leave the bus, and the copies of materials and meshes that its object
// made for itself go with it. Whoever overrides OnDestroy calls this one too.
class BRMonoBehaviour : public Component {
public:
    void ClearListeners();                     // unhooks it early
    void ForceOnDestroyCall() { OnDestroy(); } // without destroying it
    void CleanupInstancedMaterials();
    static void CleanUpBRMonoBehaviours(SceneObject& top); // before a whole tree is destroyed

    void OnDestroy() override;

    void CacheEventListener(std::type_index event, const CallbackKey& listener); // called by the bus

private:
    std::vector<std::pair<std::type_index, CallbackKey>> m_CachedEventListeners;

    CLASS(BRMonoBehaviour, Component)
};

// Base of nearly every part of the game.
class BRGameObject : public BRMonoBehaviour {
public:
    Ref<RigidBody> cachedRigidbody() const; // of its own object; none when it has none

private:
    mutable Ref<RigidBody> m_CachedRigidbody;

    CLASS(BRGameObject, BRMonoBehaviour)
};

// Does nothing: routines run on it when whoever writes them is no component.
class CoroutineExecutor : public Component {
    CLASS(CoroutineExecutor, Component)
};
