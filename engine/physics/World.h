#pragma once
#include "Form.h"
#include "Joints.h"
#include "Physics.h"
#include "RagdollRig.h"

// What stands behind the components. Only this folder's sources include it.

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

// Sizes are worked out from world poses and differ by a rounding each time.
inline bool IsOther(Vector3 size, Vector3 known)
{
    const Vector3 difference = glm::abs(size - known), most = glm::abs(size) * 1e-5f;
    return difference.x > most.x || difference.y > most.y || difference.z > most.z;
}

// What is not finite is refused, and logged once for each component: Bullet would switch it off for good.
bool IsSound(bool isFinite, const Component& component, bool& isReported, const char* what);

// What stands for a collider while it is on.
struct ColliderState {
    Collider& component;
    bool isOn = false, trigger = false;
    bool isAttached = false;   // has its place in the simulation
    bool isReported = false;   // an error of its own is in the log already
    BodyState* body = nullptr; // that it belongs to; null: level
    int layer = 0;
    float friction = PhysicsMaterial::usualFriction, bounce = 0;
    int number = -1;               // its place among all
    std::vector<uint64_t> ignored; // ids of colliders, sorted

    ColliderForm own, form; // as the collider's fields say; with the object's size
    Vector3 size{1};
    BodyPose center; // of the form, against the body or in the world
    Matrix4 seen{0}; // where it stood when last looked at, against the body or in the world

    std::shared_ptr<const TriangleTree> triangles;
    std::unique_ptr<btCollisionShape> shape;
    std::vector<std::unique_ptr<btCollisionShape>> oldShapes; // until the body has the new one
    std::unique_ptr<btCollisionObject> object;                // a trigger's or level one's; others are parts of their body's

    explicit ColliderState(Collider& component);
    ~ColliderState();
    BodyPose WorldCenter() const;
};

// What stands for a body, or for an object without one to which a joint holds.
struct BodyState {
    SceneObject& sceneObject;
    RigidBody* const component;     // null: a joint's hold, always kinematic
    bool isDynamic = false;         // as last told to the simulation
    bool isHeld = false;            // put to sleep, and nothing has touched it since
    bool isGuided = false;          // kinematic, but placed by a rig and not by its transform
    bool isUntouchable = false;     // of a disabled rig
    bool isReported = false;        // an error of its own is in the log already
    uint64_t family = 0;            // the ragdoll rig that it is a part of: its members never touch each other
    BodyState* above = nullptr;     // the nearest in the tree
    int depth = 0;                  // in the tree: parents are shown first
    std::vector<BodyState*> joined; // these do not touch it either

    std::unique_ptr<btRigidBody> object;     // only while it is on
    std::unique_ptr<btCollisionShape> whole; // of several colliders
    std::vector<ColliderState*> solids, triggers;
    bool isShapeDue = false, isCenterDue = false, hasMovedCenter = false;
    float mass = 1, shapedMass = 0;
    int frozen = 0;
    Vector3 size{1}, inertia{1}, naturalCenter{0}; // the inertia of one kilogram
    BodyPose core;                                 // the centre of mass and the main axes, in the object's frame

    BodyPose now, before; // after the last step and after the one before it

    // What the transform showed when last looked at. Only what differs from it was written by the game.
    BodyPose wanted, shown;
    Matrix4 seen{0}, seenParent{1};
    Vector3 seenLocalPosition{0};
    Quaternion seenLocalRotation{1, 0, 0, 0};

    // Waits for the next step: changes of speed, and what pulls during it.
    Vector3 push{0}, spin{0}, acceleration{0}, angularImpulse{0};
    Vector3 offVelocity{0}, offSpin{0}; // what it was told while it was off
    Vector3 velocityBefore{0};          // in this step, before anything bounced

    // Kinematic ones: where the last step saw them, and the speed that frames give them.
    BodyPose stepped;
    Vector3 frameVelocity{0}, frameSpin{0};

    BodyState(SceneObject& object, RigidBody* component);
    ~BodyState();

    bool IsLed() const { return isDynamic || isGuided; } // its transform shows what the simulation says
    bool IsAwake() const;
    void Wake();
    Vector3 Free(int firstFlag) const; // 0 for frozen axes, else 1
    Vector3 Velocity() const;
    Vector3 Spin() const;
    void SetVelocity(Vector3 velocity);
    void SetSpin(Vector3 spin);
    bool IsSound(bool isFinite, const char* what);

    // In each step
    void TakeFrameMotion(float passed);
    void MoveInStep();
    void TakeForces();
    void TakeResult();
};

// What stands for a joint.
struct JointState {
    Joint& component;
    HingeJoint* hinge; // the same, if it is one
    bool isOn = false, isBuildDue = false;
    bool isGuided = false, isLoose = false, isUnlimited = false; // by a rig: limits count from its rest pose
    BodyState *own = nullptr, *other = nullptr;                  // while it holds
    std::unique_ptr<BodyState> hold;                             // of an object without a body
    std::unique_ptr<btTypedConstraint> constraint, spring;
    BodyPose ownAnchor, otherAnchor; // in the frames of their objects; at one place, and turned alike, when it began to hold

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

// The size of a collider, as it stands in its component. Every query looks at all of them, so they lie side by side.
struct SizeWatch {
    const void* fields = nullptr;
    int count = 0; // of bytes: 16 or 24
    std::array<uint64_t, 3> seen{};

    bool IsNews() const
    {
        std::array<uint64_t, 3> now = seen;
        count == 16 ? std::memcpy(now.data(), fields, 16) : count == 24 ? std::memcpy(now.data(), fields, 24) : nullptr;
        return now != seen;
    }
    void Take() { std::memcpy(seen.data(), fields, count); }
};

struct ContactTable;

struct World {
    static World& Get();
    World();
    ~World();

    // Takes up everything that the game wrote: fields, transforms, parents, joints. Before steps, and before answers to the game.
    void Sync();
    void SyncFor(BodyState& body); // only what this body needs
    void SyncForQuery();           // only where colliders are, and how large

    void Advance(double gameTime);
    void Renew(); // an empty simulation: a scene must not depend on the one before

    void Add(BodyState& body);
    void Remove(BodyState& body);
    void Show(BodyState& body, const BodyPose& pose);
    void Remember(BodyState& body); // what its transform shows is no news
    void Place(BodyState& body);    // into the simulation, as it stands in `now`
    void Shape(BodyState& body);
    void SetFamily(BodyState& body, uint64_t family);
    void SetUntouchable(BodyState& body, bool untouchable);
    BodyPose ShownPose(const BodyState& body) const; // where the frame lies between two steps
    static BodyState* BodyOf(const SceneObject& object);
    static BodyState& StateOf(const RigidBody& body) { return *body.m_State; }

    void Add(ColliderState& collider);
    void Remove(ColliderState& collider);
    void TouchAnew(ColliderState& collider); // after a change of whom it may touch
    const ContactTable& Contacts() const { return *m_Contacts; }
    bool MayTouch(const ColliderState& one, const ColliderState& other) const;
    bool MayTouch(btCollisionObject& one, btCollisionObject& other) const;
    static ColliderState& StateOf(const Collider& collider) { return *collider.m_State; }

    void Add(JointState& joint);
    void Remove(JointState& joint);
    void Loosen(JointState& joint);
    void SyncJoints();
    static JointState& StateOf(const Joint& joint) { return *joint.m_State; }
    void SettleAnew() { m_IsStructureDue = true; }

    void TakeTransform(BodyState& body); // what was written into it since it was last shown

    btDiscreteDynamicsWorld& Bullet();
    btBroadphaseInterface& Broadphase();
    void Near(const Bounds& bounds, const std::function<void(btCollisionObject&)>& visit);
    static void EachCollider(btCollisionObject& object, const std::function<void(ColliderState&)>& visit);

    std::vector<BodyState*> bodies;        // parents first
    std::vector<ColliderState*> colliders; // free places are null
    std::vector<JointState*> joints;
    std::vector<RagdollRig*> rigs;
    float shownPart = 1; // how far between the last two steps the frame lies

private:
    void Step(bool isFirstInFrame);
    void ShowExactly();
    void TakeTransforms();
    void ShapeAll();
    void Settle(); // which body each collider belongs to

    void TakeFields(BodyState& body);
    void Switch(BodyState& body, bool dynamic);
    void SetMass(BodyState& body);
    void MoveTriggers(BodyState& body);
    void WakeTouching(const BodyState& body);
    void WakeNear(const Bounds& bounds);
    void Refresh(btCollisionObject& object);

    void TakeFields(ColliderState& collider);
    void TakeSize(ColliderState& collider);
    void TakeTransform(ColliderState& collider);
    void Attach(ColliderState& collider);
    void Detach(ColliderState& collider);
    void Reshape(ColliderState& collider);
    void Place(ColliderState& collider);

    void Sync(JointState& joint);
    JointState::Settings SettingsOf(const JointState& joint) const;
    void Join(JointState& joint, const JointState::Settings& settings);
    void Build(JointState& joint);
    void Aim(JointState& joint);

    struct Simulation;
    std::unique_ptr<Simulation> m_Simulation;
    std::unique_ptr<ContactTable> m_Contacts;
    std::vector<SizeWatch> m_Sizes; // of `colliders`
    bool m_IsStructureDue = false;
    uint64_t m_SeenChanges = 0, m_SeenParentings = 0;
    Vector3 m_SeenGravity{0};
    double m_Time = 0;                         // of the last step's end
    double m_WrittenAt = 0, m_StepWroteAt = 0; // game time of the last frame, and of the last one that a step has followed
};
}
