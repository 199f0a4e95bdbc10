#pragma once
#include "BaseAction.h"
#include "engine/physics/Joints.h"

// Actions that push, spin, hold and release bodies.

class RigidbodyForceAction : public BaseAction {
public:
    enum class eRigidBodyForceActionDirectionType {
        StaticDirection,
        OppositeVelocity,
        InHitDirection,      // away from the action's object
        InDirectionOfObject, // towards m_DirectionObject
        InVelocityDirection
    };

    // Other code can set these and call PerformActionManual, without any condition.
    eRigidBodyForceActionDirectionType m_ForceDirectionType = eRigidBodyForceActionDirectionType::StaticDirection;
    Vector3 m_Force{0};
    float m_ForceMultiplier = 1;
    void PerformActionManual(Ref<SceneObject> target) { PerformAction(target); }

    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    void ApplyForce(RigidBody& body) const;
    Vector3 Direction(const RigidBody& body) const;
    Vector3 TowardsObject(const RigidBody& body) const;

    bool m_ApplyToCollidingObject = false;
    bool m_ApplyToParentRigidbodies = false; // to all bodies on the triggering object and on its parents
    std::vector<Ref<RigidBody>> m_TargetRigidbodies;
    bool m_StopBeforeApplying = false;
    bool m_ProportionalToDistance = false; // InDirectionOfObject: the force falls to 0 at m_MaxProportionalDistance
    float m_MaxProportionalDistance = 0;   // metres
    Ref<SceneObject> m_DirectionObject;
    bool m_InLocalCoords = false; // m_Force is in the local space of the action's object
    // Random factors for each axis of `m_Force`. If any is set, the direction type is ignored.
    Vector3 m_MinRandomMultipliers{0}, m_MaxRandomMultipliers{0};
    ForceMode m_ForceMode = ForceMode::Force;
    bool m_UseRigidbodyLocalSpace = false;
    bool m_NormalizeForceVector = false; // only m_ForceMultiplier defines the strength

    CLASS(RigidbodyForceAction, BaseAction, m_ForceDirectionType, m_Force, m_ForceMultiplier, m_ApplyToCollidingObject,
          m_ApplyToParentRigidbodies, m_TargetRigidbodies, m_StopBeforeApplying, m_ProportionalToDistance, m_MaxProportionalDistance,
          m_DirectionObject, m_InLocalCoords, m_MinRandomMultipliers, m_MaxRandomMultipliers, m_ForceMode, m_UseRigidbodyLocalSpace,
          m_NormalizeForceVector)
};

class RigidbodyTorqueAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    void ApplyTorque(RigidBody& body) const;

    bool m_ApplyToCollidingObject = false;
    std::vector<Ref<RigidBody>> m_TargetRigidbodies;
    bool m_StopBeforeApplying = false;
    Vector3 m_Forward{0, 0, 1}; // rotation axis in world space
    float m_MinTorque = 0, m_MaxTorque = 0;
    ForceMode m_ForceMode = ForceMode::Force;

    CLASS(RigidbodyTorqueAction, BaseAction, m_ApplyToCollidingObject, m_TargetRigidbodies, m_StopBeforeApplying, m_Forward, m_MinTorque,
          m_MaxTorque, m_ForceMode)
};

// Makes bodies kinematic, so that they stay where they are, or lets them move again.
class RigidbodyKinematicAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    void SetKinematic(bool kinematic) const;

    bool m_SetTrue = true;
    std::vector<Ref<RigidBody>> m_Rigidbodies;

    CLASS(RigidbodyKinematicAction, BaseAction, m_SetTrue, m_Rigidbodies)
};

class BreakJointAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    Ref<Joint> m_Joint;
    CLASS(BreakJointAction, BaseAction, m_Joint)
};
