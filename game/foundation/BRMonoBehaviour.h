#pragma once
#include "BREvents.h"
#include "engine/data/Registry.h"
#include "engine/physics/RigidBody.h"

// Root of the game's components. When it is destroyed, it removes its event listeners, and destroys the copies of materials and meshes that
// its object made for itself. Overrides of OnDestroy must call this one.
class BRMonoBehaviour : public Component {
public:
    void ClearListeners();                     // removes its event listeners early
    void ForceOnDestroyCall() { OnDestroy(); } // cleans up without destroying the component
    void CleanupInstancedMaterials();
    // Calls OnDestroy on all BRMonoBehaviours that will be destroyed with `top`, so that they stop receiving events immediately.
    static void CleanUpBRMonoBehaviours(SceneObject& top);

    void OnDestroy() override;

    void CacheEventListener(std::type_index event, const CallbackKey& listener); // called by BREvents

private:
    std::vector<std::pair<std::type_index, CallbackKey>> m_CachedEventListeners;

    CLASS(BRMonoBehaviour, Component)
};

// Base of nearly all components of the game.
class BRGameObject : public BRMonoBehaviour {
public:
    Ref<RigidBody> cachedRigidbody() const; // of its own object; null if it has none

private:
    mutable Ref<RigidBody> m_CachedRigidbody;

    CLASS(BRGameObject, BRMonoBehaviour)
};

// Does nothing itself. It runs routines for code that is not a component.
class CoroutineExecutor : public Component {
    CLASS(CoroutineExecutor, Component)
};
