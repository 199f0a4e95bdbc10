#pragma once
#include "CollisionEventSender.h"
#include "GenericPhysicsController.h"

// Small physics of levels: whatever touches or enters the object is pushed, lifted or marked.

// Kicks a body that touches it, or enters its trigger, then leaves all others alone for a moment. The sender on the same object says who is
// meant.
class AddForceOnCollision : public BRGameObject {
public:
    enum class eCollisionType { Collision, Trigger, Both };

    void OnCreate() override;

private:
    void OnCollisionEnter(const Contact& contact, Ref<SceneObject> sender);
    void OnTriggerEntered(Collider& other, Ref<SceneObject> sender);
    void Push(const SceneObject& target);

    eCollisionType m_CollisionType = eCollisionType::Collision;
    Vector3 m_Force;
    bool m_InLocalSpace = false;
    bool m_Normalize = false; // only its direction counts
    float m_Multiplier = 1;
    bool m_ScaleWithVelocityMagnitude = false; // of its own body
    ForceMode m_ForceMode = ForceMode::Force;
    float m_HandsOffDelay = 0; // seconds

    double m_HandsOffUntil = -Infinity; // game time

    CLASS(AddForceOnCollision, BRGameObject, m_CollisionType, m_Force, m_InLocalSpace, m_Normalize, m_Multiplier,
          m_ScaleWithVelocityMagnitude, m_ForceMode, m_HandsOffDelay)
};

// Wind: pushes what is inside its trigger along its own direction, and away from its middle. Newtons.
class ConstantForceSource : public BRGameObject {
public:
    void OnTriggerStay(Collider& other) override;

private:
    Vector3 ForceToApplyLocal;
    float ForceToApplyLocalMagnitude = 0, ForceToApplyRelative = 0;
    LayerMask AffectedLayers;

    CLASS(ConstantForceSource, BRGameObject, ForceToApplyLocal, ForceToApplyLocalMagnitude, ForceToApplyRelative, AffectedLayers)
};

// Never lets its own body be faster, and pulls it in a direction of its own.
class MaxVelocityLimit : public BRGameObject {
public:
    float MaxVelocity = 0; // metres a second
    Vector3 FakeGravity() const { return m_FakeGravity; }

    void OnPhysicsStep() override;

private:
    Vector3 m_FakeGravity; // metres a second, each second

    CLASS(MaxVelocityLimit, BRGameObject, MaxVelocity, m_FakeGravity)
};

// A box of water: balls float in it. Its surface is a collider on the object's own layer.
class WaterBuoyancy : public BRGameObject {
public:
    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    Ref<SphereCollider> FilterObject(const SceneObject& other) const; // none: it does not float
    void Lift(const SphereCollider& ball) const;
    std::optional<Vector3> FindSurface(Vector3 center, float radius) const;

    LayerMask FilterLayers;
    std::vector<std::string> filterTags;
    float damper = .1f;
    float density = 0; // newtons for each cubic metre under water

    std::vector<Ref<Collider>> m_TriggeringColliders; // in the water now: each lifts the ball of its object

    CLASS(WaterBuoyancy, BRGameObject, FilterLayers, filterTags, damper, density)
};

// Shows something for a moment wherever it is touched.
class OnCollisionEffect : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

private:
    MomentaryEffect m_CollisionEffect;
    std::string m_TagName; // only where its collider is tagged so

    CLASS(OnCollisionEffect, BRGameObject, m_CollisionEffect, m_TagName)
};

struct BoxColliderOverlapsPoint {
    static bool OverlapsPoint(const BoxCollider& box, Vector3 point); // not on its faces
};
