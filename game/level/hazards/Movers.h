#pragma once
#include "engine/physics/RigidBody.h"
#include "game/foundation/BRMonoBehaviour.h"

// Volumes that take along what is inside.

// A conveyor: carries bodies on in every step, until their last collider has left.
class GenericMover : public BRGameObject {
public:
    Vector3 frameDisplacement; // metres a step
    LayerMask LayerFilter;
    bool usePhysics = false;   // kinematic bodies push what they meet on the way
    bool InLocalSpace = false; // of the mover, with its size

    void OnEnable() override { m_Inside.clear(); }
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;
    void OnPhysicsStep() override;

private:
    std::set<Ref<RigidBody>> m_Inside; // since the last step

    CLASS(GenericMover, BRGameObject, frameDisplacement, LayerFilter, usePhysics, InLocalSpace)
};

// Sends what is inside along the path on its own object.
class GenericSplineFollower : public BRGameObject {
public:
    LayerMask LayerFilter;

    virtual void ProcessCollision(Collider& other); // in every step

    void OnTriggerEnter(Collider& other) override { ProcessCollision(other); }
    void OnTriggerStay(Collider& other) override { ProcessCollision(other); }

    CLASS(GenericSplineFollower, BRGameObject, LayerFilter)
};
