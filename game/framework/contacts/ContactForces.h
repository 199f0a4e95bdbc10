#pragma once
#include "CollisionEventSender.h"
#include "GenericPhysicsController.h"

// Small physics components for levels. Most of them push, lift or mark whatever touches or enters their object.

// Pushes a body that touches the object or enters its trigger, then pushes nothing for m_HandsOffDelay. The FilteredCollisionEventSender on
// the same object decides which bodies are affected.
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
    bool m_Normalize = false; // use only the direction of m_Force
    float m_Multiplier = 1;
    bool m_ScaleWithVelocityMagnitude = false; // multiply by the speed of the object's own body
    ForceMode m_ForceMode = ForceMode::Force;
    float m_HandsOffDelay = 0; // seconds

    double m_HandsOffUntil = -Infinity; // game time

    CLASS(AddForceOnCollision, BRGameObject, m_CollisionType, m_Force, m_InLocalSpace, m_Normalize, m_Multiplier,
          m_ScaleWithVelocityMagnitude, m_ForceMode, m_HandsOffDelay)
};

// Wind: pushes bodies inside its trigger along a local direction and away from its centre. Forces are in newtons.
class ConstantForceSource : public BRGameObject {
public:
    void OnTriggerStay(Collider& other) override;

private:
    Vector3 ForceToApplyLocal;
    float ForceToApplyLocalMagnitude = 0, ForceToApplyRelative = 0;
    LayerMask AffectedLayers;

    CLASS(ConstantForceSource, BRGameObject, ForceToApplyLocal, ForceToApplyLocalMagnitude, ForceToApplyRelative, AffectedLayers)
};

// Limits the speed of its own body, and adds an extra gravity that acts only on this body.
class MaxVelocityLimit : public BRGameObject {
public:
    float MaxVelocity = 0; // metres per second
    Vector3 FakeGravity() const { return m_FakeGravity; }

    void OnPhysicsStep() override;

private:
    Vector3 m_FakeGravity; // metres per second squared

    CLASS(MaxVelocityLimit, BRGameObject, MaxVelocity, m_FakeGravity)
};

// A box of water in which balls float. The water surface is a collider on the same layer as this object.
class WaterBuoyancy : public BRGameObject {
public:
    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    Ref<SphereCollider> FilterObject(const SceneObject& other) const; // null: the object does not float
    void Lift(const SphereCollider& ball) const;
    std::optional<Vector3> FindSurface(Vector3 center, float radius) const;

    LayerMask FilterLayers;
    std::vector<std::string> filterTags;
    float damper = .1f;
    float density = 0; // newtons of lift per cubic metre under water

    std::vector<Ref<Collider>> m_TriggeringColliders; // in the water; a ball is lifted once for each of its colliders

    CLASS(WaterBuoyancy, BRGameObject, FilterLayers, filterTags, damper, density)
};

// Shows a short effect at every point where the object is touched.
class OnCollisionEffect : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

private:
    MomentaryEffect m_CollisionEffect;
    std::string m_TagName; // if set, only contacts of the object's colliders with this tag count

    CLASS(OnCollisionEffect, BRGameObject, m_CollisionEffect, m_TagName)
};

struct BoxColliderOverlapsPoint {
    static bool OverlapsPoint(const BoxCollider& box, Vector3 point); // false for points on the faces
};
