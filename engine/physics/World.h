#pragma once
#include "ColliderShape.h"
#include "Joints.h"
#include "Physics.h"
#include "RagdollRig.h"

// The simulation behind the physics components. Only the sources in this folder include this header.

class btBroadphaseInterface;
class btCollisionObject;
class btCollisionShape;
class btDiscreteDynamicsWorld;
class btRigidBody;
class btTransform;
class btTypedConstraint;
class btVector3;

namespace engine {
template<class V = btVector3>
V ToBullet(Vector3 v)
{
    return V(v.x, v.y, v.z);
}
template<class T = btTransform>
T ToBullet(const BodyPose& pose)
{
    return T({pose.rotation.x, pose.rotation.y, pose.rotation.z, pose.rotation.w}, {pose.position.x, pose.position.y, pose.position.z});
}
template<class V = btVector3>
Vector3 FromBullet(const V& v)
{
    return {v.x(), v.y(), v.z()};
}

// Compares with a tolerance, because sizes are computed from world poses and have a different rounding error each time.
inline bool HasChanged(Vector3 size, Vector3 known)
{
    const Vector3 difference = glm::abs(size - known), most = glm::abs(size) * 1e-5f;
    return difference.x > most.x || difference.y > most.y || difference.z > most.z;
}

// Returns `isFinite`, and logs the first value of a component that is not finite. Callers reject such values, because Bullet would disable
// the object for good.
bool CheckFinite(bool isFinite, const Component& component, bool& isReported, const char* what);

// The simulation's data for a Collider component.
struct ColliderState {
    Collider& component;
    bool isOn = false, trigger = false;
    bool isAttached = false;   // is part of the simulation
    bool isReported = false;   // an error about it has been logged
    BodyState* body = nullptr; // the body it belongs to; null: static level geometry
    int layer = 0;
    float friction = PhysicsMaterial::defaultFriction, bounce = 0;
    int number = -1;               // index in World::colliders
    std::vector<uint64_t> ignored; // sorted ids of colliders that it passes through

    ColliderShape localShape, scaledShape; // as the collider's fields describe it, and scaled with the object
    Vector3 size{1};
    BodyPose center; // of the shape: relative to the body, or in the world if there is no body
    Matrix4 seen{0}; // the object's transform at the last check: relative to the body, or in the world if there is no body

    std::shared_ptr<const TriangleTree> triangles;
    std::unique_ptr<btCollisionShape> shape;
    std::vector<std::unique_ptr<btCollisionShape>> oldShapes; // kept until the body uses the new shape
    std::unique_ptr<btCollisionObject> object;                // triggers and level geometry only; others are part of their body's object

    explicit ColliderState(Collider& component);
    ~ColliderState();
    BodyPose WorldCenter() const;
};

// The simulation's data for a RigidBody component, or for an object without one that has a joint.
struct BodyState {
    SceneObject& sceneObject;
    RigidBody* const component;     // null: a joint's stand-in (JointState::standIn), always kinematic
    bool isDynamic = false;         // as last passed to the simulation
    bool isHeld = false;            // put to sleep, and nothing has touched it since
    bool isGuided = false;          // kinematic, but moved by a ragdoll rig instead of its transform
    bool isUntouchable = false;     // its ragdoll rig is in Disabled mode
    bool isReported = false;        // an error about it has been logged
    uint64_t family = 0;            // id of its ragdoll rig, or 0; bodies of one rig never touch each other
    BodyState* above = nullptr;     // the nearest body on a parent object
    int depth = 0;                  // number of parent objects; parents are updated first
    std::vector<BodyState*> joined; // bodies connected by a joint; they do not collide with it

    std::unique_ptr<btRigidBody> object;        // null while the component is disabled
    std::unique_ptr<btCollisionShape> compound; // compound shape, where one collider's shape is not enough
    std::vector<ColliderState*> solids, triggers;
    bool isShapeDue = false, isCenterDue = false, hasMovedCenter = false;
    float mass = 1, shapedMass = 0;
    int frozen = 0;
    Vector3 size{1}, inertia{1}, naturalCenter{0}; // the inertia is for a mass of one kilogram
    BodyPose massPose;                             // the centre of mass and the principal axes, in the object's frame

    BodyPose now, before; // after the last step and after the one before it

    // The transform's values at the last check. Only values that differ from these were written by the game. `written` is the pose that was
    // passed to WriteTransform, `shown` the same as the transform returns it, with rounding errors.
    BodyPose written, shown;
    Matrix4 seen{0}, seenParent{1};
    Vector3 seenLocalPosition{0};
    Quaternion seenLocalRotation{1, 0, 0, 0};

    // Collected for the next step: changes of velocity and spin, the acceleration during the step, and the angular impulse.
    Vector3 push{0}, spin{0}, acceleration{0}, angularImpulse{0};
    Vector3 velocityWhileOff{0}, spinWhileOff{0}; // set while the component was disabled, applied when it is enabled
    Vector3 velocityBefore{0};                    // in this step, before collisions changed it

    // For kinematic bodies: the pose in the last step, and the speed at which frames move the transform.
    BodyPose lastStepped;
    Vector3 frameVelocity{0}, frameSpin{0};

    BodyState(SceneObject& object, RigidBody* component);
    ~BodyState();

    bool WritesTransform() const { return isDynamic || isGuided; } // the simulation or a rig writes its transform
    bool IsAwake() const;
    void Wake();
    Vector3 FreeAxes(int firstFlag) const; // 0 for frozen axes, else 1
    Vector3 Velocity() const;
    Vector3 Spin() const;
    void SetVelocity(Vector3 velocity);
    void SetSpin(Vector3 spin);
    bool CheckFinite(bool isFinite, const char* what);

    // In each step
    void ReadFrameMotion(float passed);
    void MoveKinematic();
    void ApplyForces();
    void ReadResult();
};

// The simulation's data for a Joint component.
struct JointState {
    Joint& component;
    HingeJoint* hinge; // the same component if it is a hinge, else null
    bool isOn = false, isBuildDue = false;
    // Set by a ragdoll rig: the joint's limits are relative to the rest pose; the joint has no effect; it has no limits.
    bool isGuided = false, isLoose = false, isUnlimited = false;
    BodyState *own = nullptr, *other = nullptr; // null while the joint is not active
    std::unique_ptr<BodyState> standIn;         // stands in for the body if the joint's object has none
    std::unique_ptr<btTypedConstraint> constraint, spring;
    BodyPose ownAnchor, otherAnchor; // in their objects' frames; both had the same world pose when the joint became active

    struct Settings {
        Vector3 anchor{0}, connectedAnchor{0}, axis{0};
        bool automaticAnchor = true, isLimited = false;
        std::array<JointMotion, 3> motions{};
        std::array<Limits, 3> limits;
        bool operator==(const Settings&) const = default;
    } settings;

    explicit JointState(Joint& component);
    ~JointState();
};

// Notices changes to the size fields of a collider component. Every query checks all colliders, so these are stored in one array.
struct SizeWatch {
    const void* fields = nullptr;
    int count = 0; // bytes: 16 or 24
    std::array<uint64_t, 3> seen{};

    bool HasChanged() const
    {
        std::array<uint64_t, 3> now = seen;
        count == 16 ? std::memcpy(now.data(), fields, 16) : count == 24 ? std::memcpy(now.data(), fields, 24) : nullptr;
        return now != seen;
    }
    void Update() { std::memcpy(seen.data(), fields, count); }
};

struct ContactTable;

struct World {
    static World& Get();
    World();
    ~World();

    // Applies everything that the game has written: fields, transforms, parents, joints. Runs before steps and before returning values to
    // the game.
    void Sync();
    void SyncFor(BodyState& body); // only what this body needs
    void SyncForQuery();           // only positions and sizes of colliders

    void Advance(double gameTime);
    void Reset(); // starts a new simulation, so that no scene depends on the one before

    void Add(BodyState& body);
    void Remove(BodyState& body);
    void WriteTransform(BodyState& body, const BodyPose& pose);
    void RememberTransform(BodyState& body); // its transform's current values do not count as written by the game
    void UpdatePose(BodyState& body);        // moves the simulated body to `body.now`
    void UpdateShape(BodyState& body);
    void SetFamily(BodyState& body, uint64_t family);
    void SetUntouchable(BodyState& body, bool untouchable);
    BodyPose InterpolatedPose(const BodyState& body) const; // at the frame's time between two steps
    static BodyState* BodyOf(const SceneObject& object);
    static BodyState& StateOf(const RigidBody& body) { return *body.m_State; }

    void Add(ColliderState& collider);
    void Remove(ColliderState& collider);
    void RefreshContacts(ColliderState& collider); // call it after changing what the collider may touch
    const ContactTable& Contacts() const { return *m_Contacts; }
    bool MayTouch(const ColliderState& one, const ColliderState& other) const;
    bool MayTouch(btCollisionObject& one, btCollisionObject& other) const;
    static ColliderState& StateOf(const Collider& collider) { return *collider.m_State; }

    void Add(JointState& joint);
    void Remove(JointState& joint);
    void Disconnect(JointState& joint);
    void SyncJoints();
    static JointState& StateOf(const Joint& joint) { return *joint.m_State; }
    void InvalidateHierarchy() { m_IsHierarchyDue = true; }

    void ReadTransform(BodyState& body); // applies what the game has written to its transform since the last check

    btDiscreteDynamicsWorld& Bullet();
    btBroadphaseInterface& Broadphase();
    void VisitNear(const Bounds& bounds, const std::function<void(btCollisionObject&)>& visit);
    static void VisitColliders(btCollisionObject& object, const std::function<void(ColliderState&)>& visit);

    std::vector<BodyState*> bodies;        // parents first
    std::vector<ColliderState*> colliders; // free slots are null
    std::vector<JointState*> joints;
    std::vector<RagdollRig*> rigs;
    float interpolation = 1; // the frame's time between the last two steps, 0 … 1

private:
    void Step(bool isFirstInFrame);
    void WriteExactPoses();
    void ReadTransforms();
    void UpdateShapes();
    void UpdateHierarchy(); // finds the body that each collider belongs to

    void ReadFields(BodyState& body);
    void SetDynamic(BodyState& body, bool dynamic);
    void SetMass(BodyState& body);
    void MoveTriggers(BodyState& body);
    void WakeTouching(const BodyState& body);
    void WakeNear(const Bounds& bounds);
    void Refresh(btCollisionObject& object);

    void ReadFields(ColliderState& collider);
    void ReadSize(ColliderState& collider);
    void ReadTransform(ColliderState& collider);
    void Attach(ColliderState& collider);
    void Detach(ColliderState& collider);
    void RebuildShape(ColliderState& collider);
    void UpdatePose(ColliderState& collider);

    void Sync(JointState& joint);
    JointState::Settings SettingsOf(const JointState& joint) const;
    void Connect(JointState& joint, const JointState::Settings& settings);
    void Build(JointState& joint);
    void UpdateConstraint(JointState& joint);

    struct Simulation;
    std::unique_ptr<Simulation> m_Simulation;
    std::unique_ptr<ContactTable> m_Contacts;
    std::vector<SizeWatch> m_Sizes; // same indices as `colliders`
    bool m_IsHierarchyDue = false;
    uint64_t m_SeenChanges = 0, m_SeenParentChanges = 0;
    Vector3 m_SeenGravity{0};
    double m_Time = 0;                         // game time at the end of the last step
    double m_WrittenAt = 0, m_StepWroteAt = 0; // game time of the last frame, and of the last frame that was followed by a step
};
}
