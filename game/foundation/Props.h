#pragma once
#include "BRMonoBehaviour.h"
#include "engine/physics/Physics.h"
#include "game/fx/ParticleList.h"

// Components for level props that detach from their parents, fall, break, return to their start or sleep.

// When objects below this component's object detach from their parents, they move under one new root. That root is activated, deactivated
// and destroyed together with this component's object.
class DetachFromParentOrganizer : public BRGameObject {
public:
    Ref<SceneObject> DetachableRoot(); // created on first use
    void Add(const Component& detached) { m_Detached.push_back(detached.object); }

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    bool m_DestroyDetachablesOnDestroy = true;

    std::vector<Ref<SceneObject>> m_Detached;
    Ref<SceneObject> m_DetachableRoot;

    CLASS(DetachFromParentOrganizer, BRGameObject, m_DestroyDetachablesOnDestroy)
};

// Detaches from its parent after some seconds and keeps its position. Happens only once.
class DetachFromParent : public BRGameObject {
public:
    int WaitTime = 0; // seconds

    Ref<DetachFromParentOrganizer> Organizer() const { return m_Organizer; }

    void OnEnable() override;

private:
    Routine DetachCR(float seconds);
    Ref<DetachFromParentOrganizer> FindOrganizer() const;

    Ref<DetachFromParentOrganizer> m_Organizer;
    RoutineHandle m_DetachRoutine;
    bool m_AlreadyDetached = false;

    CLASS(DetachFromParent, BRGameObject, WaitTime)
};

// Follows its parent until something touches it, then falls.
class DetachFromParentOnCollision : public BRGameObject {
public:
    void OnCreate() override;
    void OnFrame() override;
    void OnContactStart(const Contact&) override;

private:
    Ref<Transform> m_SoftParent;
    Vector3 m_PosOffset;
    Quaternion m_RotOffset;
    bool b_Collided = false;

    CLASS(DetachFromParentOnCollision, BRGameObject)
};

// Destroys an object when another one with a certain layer or tag touches this component's object.
class GenericDestroyOnImpact : public BRGameObject {
public:
    enum class Mode { Layer, Tag };

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnTriggerEnter(Collider& other) override;

protected:
    virtual void Hit();

private:
    void HitBy(const SceneObject& other);

    Mode m_Mode = Mode::Tag;
    LayerMask m_DetectionLayer;
    Ref<SceneObject> m_ObjectToDestroy; // null: this component's object
    std::string m_Tag;                  // empty: any tag

    CLASS(GenericDestroyOnImpact, BRGameObject, m_Mode, m_DetectionLayer, m_ObjectToDestroy, m_Tag)
};

// Like GenericDestroyOnImpact, but needs `m_HealthPoints` hits.
class GenericDestroyOnImpactWithHealth : public GenericDestroyOnImpact {
protected:
    void Hit() override;

private:
    int m_HealthPoints = 1;

    CLASS(GenericDestroyOnImpactWithHealth, GenericDestroyOnImpact, m_HealthPoints)
};

// A ball or prop that can return to its starting position.
class RecoverableGameObject : public BRGameObject {
public:
    // Stores the current position as the one to return to. Unless `m_checkBounds` is false, the object then also returns by itself when it
    // leaves the play area.
    void CacheRecoverPosition();
    virtual void ResetToRecoverPosition();
    virtual void Recover() { ResetToRecoverPosition(); }

private:
    bool m_checkBounds = true;

    Vector3 m_RecoverPosition{0};
    Quaternion m_RecoverRotation{1, 0, 0, 0};

    CLASS(RecoverableGameObject, BRGameObject, m_checkBounds)
};

// Calls `Recover` on a RecoverableGameObject that is too far from the centre of the play area.
class BoundsChecker : public BRGameObject {
public:
    void OnFrame() override;

private:
    Vector3 m_GameplayCenter{0};
    float m_Radius = 50; // metres

    CLASS(BoundsChecker, BRGameObject, m_GameplayCenter, m_Radius)
};

// Disables and enables parts of its object. Content files call it.
class Disabler : public Component {
public:
    void Disable(), Enable();

private:
    void Switch(bool on);

    bool destroyObject = false, disableChildren = false, disableRenderer = false, disableCollision = false, disableRigidBody = false,
         deleteRigidBody = false;
    std::vector<Ref<Component>> disableBehaviors;

    CLASS(Disabler, Component, destroyObject, disableChildren, disableRenderer, disableCollision, disableRigidBody, deleteRigidBody,
          disableBehaviors)
};

// Deactivates an object when another one on certain layers touches this component's object.
class DeactivateOnLayerCollision : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

private:
    LayerMask m_LayerToCollide;
    Ref<SceneObject> m_ToDeactivate;
    ParticleList::ParticleSystems m_EffectToTrigger = ParticleList::ParticleSystems::PRT_IMP_WHITEPUFF_LARGE;

    CLASS(DeactivateOnLayerCollision, BRGameObject, m_LayerToCollide, m_ToDeactivate, m_EffectToTrigger)
};

// Puts its body to sleep at the start, so that it does not move until something touches it.
class RigidbodySleepOnAwake : public BRGameObject {
public:
    void OnCreate() override;

    CLASS(RigidbodySleepOnAwake, BRGameObject)
};
