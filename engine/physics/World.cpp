#include "World.h"
#include "BoxContactAlgorithm.h"
#include "ContactTable.h"
#include "RigState.h"
#include <btBulletDynamicsCommon.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

namespace engine {
static constexpr int maxSteps = 6;       // in one frame
static constexpr double sameTime = 1e-4; // seconds

namespace {
struct StepWorld : btDiscreteDynamicsWorld {
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
    void saveKinematicState(btScalar) override {} // BodyState::MoveKinematic sets velocities instead: frames move kinematic bodies, too
};

// Bullet calls this for objects that come near each other, and for those in the path of fast bodies.
struct TouchFilter : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* one, btBroadphaseProxy* other) const override
    {
        return World::Get().MayTouch(*static_cast<btCollisionObject*>(one->m_clientObject),
                                     *static_cast<btCollisionObject*>(other->m_clientObject));
    }
};

// Bullet calls this for colliders of two bodies that come near each other, if one of the bodies has several colliders.
bool MayPartsTouch(const btCollisionShape* one, const btCollisionShape* other)
{
    const auto a = static_cast<const ColliderState*>(one->getUserPointer()), b = static_cast<const ColliderState*>(other->getUserPointer());
    return !a || !b || World::Get().MayTouch(*a, *b);
}
}

// Pools with room for the touching pairs of a full level. Further pairs are allocated one by one. The default pools would take 4 MB.
static btDefaultCollisionConstructionInfo SmallPools()
{
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = pools.m_defaultMaxCollisionAlgorithmPoolSize = 512;
    return pools;
}

struct World::Simulation {
    btDefaultCollisionConfiguration configuration{SmallPools()};
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    TouchFilter filter;
    StepWorld world{&dispatcher, &broadphase, &solver, &configuration};

    Simulation()
    {
        AddBoxContactAlgorithm(dispatcher);
        broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&filter);
        world.setForceUpdateAllAabbs(false); // sleeping and static objects keep their bounds
        btContactSolverInfo& solving = world.getSolverInfo();
        solving.m_numIterations = 10;
        solving.m_splitImpulsePenetrationThreshold = 0; // otherwise bounces gain up to 0.5 m/s
        gContactAddedCallback = ContactTable::OnContactPoint;
        gCompoundChildShapePairCallback = MayPartsTouch;
        gCompoundCompoundChildShapePairCallback = MayPartsTouch;
    }
};

btDiscreteDynamicsWorld& World::Bullet() { return m_Simulation->world; }
btBroadphaseInterface& World::Broadphase() { return m_Simulation->broadphase; }

World& World::Get()
{
    static auto* world = new World; // outlives every component
    return *world;
}
World::World() : m_Simulation(std::make_unique<Simulation>()), m_Contacts(std::make_unique<ContactTable>()) {}
World::~World() = default;

// Steps

void Physics::Advance(double gameTime) { World::Get().Advance(gameTime); }

void Physics::BeginScene()
{
    gravity = Vector3(0, -9.81f, 0);
    World::Get().Reset();
}

void World::Advance(double gameTime)
{
    // A frame that lasts a whole number of steps ends exactly with a step, even after slow motion. The shown pose then equals the body's.
    const double passed = (gameTime - m_WrittenAt) * 60;
    if (std::abs(passed - std::round(passed)) < 1e-3 && passed > .5)
        m_Time = gameTime - std::round(passed) / 60;
    Sync();
    const float frameDelta = std::exchange(Time::delta, Time::step);
    for (int steps = 0; steps < maxSteps && m_Time < gameTime - sameTime; ++steps) {
        Step(steps == 0);
        m_Time += 1 / 60.;
    }
    Time::delta = frameDelta;
    if (m_Time < gameTime - sameTime)
        m_Time = gameTime;
    m_WrittenAt = gameTime;

    // The frame's position between the last two steps, for interpolation.
    const float part = 1 - static_cast<float>((m_Time - gameTime) * 60);
    interpolation = part > .99f ? 1 : std::max(0.f, part);
    for (BodyState* body : bodies)
        if (body->WritesTransform())
            WriteTransform(*body, InterpolatedPose(*body));
}

BodyPose World::InterpolatedPose(const BodyState& body) const
{
    if (interpolation == 1)
        return body.now;
    return {Lerp(body.before.position, body.now.position, interpolation), Slerp(body.before.rotation, body.now.rotation, interpolation)};
}

void World::WriteExactPoses()
{
    for (BodyState* body : bodies)
        if (body->WritesTransform())
            WriteTransform(*body, body->now);
}

void World::Step(bool isFirstInFrame)
{
    WriteExactPoses();
    Sync();
    if (isFirstInFrame) {
        const float written = m_WrittenAt - std::exchange(m_StepWroteAt, m_WrittenAt);
        const float passed = written > sameTime ? written : Time::step; // objects may also have been moved while game time stood still
        for (BodyState* body : bodies)
            if (!body->isDynamic)
                body->ReadFrameMotion(passed);
    }
    Frame::RunPhysicsStepHooks();
    Sync();
    for (RagdollRig* rig : rigs)
        rig->m_State->BeforeForces();

    const bool isGravityNew = std::exchange(m_SeenGravity, Physics::gravity) != Physics::gravity;
    for (BodyState* body : bodies)
        if (!body->isDynamic)
            body->MoveKinematic();
        else {
            if (isGravityNew && !body->isHeld)
                body->Wake();
            body->ApplyForces();
        }
    for (RagdollRig* rig : rigs)
        rig->m_State->AfterForces();
    SyncJoints();
    for (JointState* joint : joints)
        UpdateConstraint(*joint);

    m_Simulation->world.stepSimulation(Time::step, 0);

    for (BodyState* body : bodies)
        body->ReadResult();
    for (RagdollRig* rig : rigs)
        rig->m_State->AfterStep();
    for (BodyState* body : bodies)
        if (body->WritesTransform() && body->IsAwake()) {
            m_Simulation->world.updateSingleAabb(body->object.get());
            MoveTriggers(*body);
        }
    WriteExactPoses();
    m_Contacts->Collect(m_Simulation->dispatcher);
    m_Contacts->SendEvents();
    Frame::ResumeAtPhysicsStep();
    // Take over the transforms that handlers and routines wrote, before interpolated poses replace them. Colliders may have new parents.
    UpdateHierarchy();
    ReadTransforms();
}

void World::Reset()
{
    for (JointState* joint : joints)
        Disconnect(*joint);
    const auto old = std::move(m_Simulation);
    for (BodyState* body : bodies)
        old->world.removeRigidBody(body->object.get());
    for (ColliderState* collider : colliders)
        if (collider && collider->object)
            old->world.removeCollisionObject(collider->object.get());
    m_Simulation = std::make_unique<Simulation>();
    for (BodyState* body : bodies)
        m_Simulation->world.addRigidBody(body->object.get(), 1, -1);
    for (ColliderState* collider : colliders)
        if (collider && collider->object)
            m_Simulation->world.addCollisionObject(collider->object.get(), 1, -1);
    while (!colliders.empty() && !colliders.back())
        colliders.pop_back();
    m_Sizes.resize(colliders.size());
}

// Changes made by the game

void World::Sync()
{
    UpdateHierarchy();
    for (BodyState* body : bodies)
        ReadFields(*body);
    for (ColliderState* collider : colliders)
        if (collider)
            ReadFields(*collider);
    ReadTransforms();
    UpdateShapes();
    SyncJoints();
}

void World::ReadTransforms()
{
    if (m_SeenChanges == Transform::changes)
        return;
    for (BodyState* body : bodies)
        ReadTransform(*body);
    for (ColliderState* collider : colliders)
        if (collider)
            ReadTransform(*collider);
    m_SeenChanges = Transform::changes;
}

void World::UpdateShapes()
{
    for (BodyState* body : bodies)
        if (body->isShapeDue || body->isCenterDue)
            UpdateShape(*body);
}

void World::SyncForQuery()
{
    UpdateHierarchy();
    bool isAnyNew = m_SeenChanges != Transform::changes;
    for (size_t i = 0; i < m_Sizes.size(); ++i)
        if (m_Sizes[i].HasChanged()) {
            ReadSize(*colliders[i]);
            isAnyNew = true;
        }
    if (!isAnyNew)
        return;
    ReadTransforms();
    UpdateShapes();
}

void World::SyncFor(BodyState& body)
{
    UpdateHierarchy();
    ReadFields(body);
    ReadTransform(body);
    if (body.isShapeDue || body.isCenterDue)
        UpdateShape(body);
}

// Finds the nearest enabled body on the object or its ancestors.
BodyState* World::BodyOf(const SceneObject& object)
{
    for (const SceneObject* at = &object; at; at = at->Parent())
        if (const RigidBody* body = at->Get<RigidBody>().Get(); body && body->m_State->object)
            return body->m_State.get();
    return nullptr;
}

// Assigns colliders to their bodies again after parents have changed, or bodies were added or removed.
void World::UpdateHierarchy()
{
    if (!m_IsHierarchyDue && m_SeenParentChanges == Transform::parentChanges)
        return;
    m_IsHierarchyDue = false;
    m_SeenParentChanges = Transform::parentChanges;
    for (BodyState* body : bodies) {
        const SceneObject* parent = body->sceneObject.Parent();
        body->above = parent ? BodyOf(*parent) : nullptr;
        body->depth = 0;
        for (; parent; parent = parent->Parent())
            ++body->depth;
    }
    std::sort(bodies.begin(), bodies.end(), [](const BodyState* a, const BodyState* b) {
        return a->depth != b->depth ? a->depth < b->depth : a->sceneObject.id < b->sceneObject.id;
    });
    for (ColliderState* collider : colliders)
        if (collider) {
            BodyState* body = BodyOf(*collider->component.object);
            if (body != collider->body || !collider->isAttached) {
                Detach(*collider);
                collider->body = body;
                Attach(*collider);
            }
        }
    for (RagdollRig* rig : rigs)
        rig->m_State->FindBodies();
}
}
