#pragma once
#include "engine/physics/RigidBody.h"
#include "game/foundation/BRMonoBehaviour.h"

// Trigger volumes that move the objects inside them.

// A conveyor: moves bodies in every physics step until their last collider has left.
class GenericMover : public BRGameObject {
public:
    Vector3 frameDisplacement; // metres per physics step
    LayerMask LayerFilter;
    bool usePhysics = false;   // true: kinematic bodies push other bodies that are in their way
    bool InLocalSpace = false; // frameDisplacement is in the mover's local space, including its scale

    void OnEnable() override { m_Inside.clear(); }
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;
    void OnPhysicsStep() override;

private:
    std::set<Ref<RigidBody>> m_Inside; // bodies detected since the last physics step

    CLASS(GenericMover, BRGameObject, frameDisplacement, LayerFilter, usePhysics, InLocalSpace)
};

// Sends objects that are inside along the `TweenPath` on its own object.
class GenericSplineFollower : public BRGameObject {
public:
    LayerMask LayerFilter;

    virtual void ProcessCollision(Collider& other); // called in every physics step

    void OnTriggerEnter(Collider& other) override { ProcessCollision(other); }
    void OnTriggerStay(Collider& other) override { ProcessCollision(other); }

    CLASS(GenericSplineFollower, BRGameObject, LayerFilter)
};
