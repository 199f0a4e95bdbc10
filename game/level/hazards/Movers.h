#pragma once
#include "game/foundation/BRMonoBehaviour.h"
#include "game/framework/contacts/Occupants.h"

// Volumes that take along what is inside.

// A conveyor: carries bodies on in every step, until their last collider has left.
class GenericMover : public BRGameObject {
public:
    Vector3 frameDisplacement; // metres a step
    LayerMask LayerFilter;
    bool usePhysics = false;   // kinematic bodies push what they meet on the way
    bool InLocalSpace = false; // of the mover, with its size

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override { m_Inside.Remove(other); }
    void OnPhysicsStep() override;

private:
    Occupants m_Inside; // by their bodies' objects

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
