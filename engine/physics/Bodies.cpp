#include "RigState.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
static constexpr float farthestMove = 1; // metres per step or frame; a kinematic body that moves further was teleported
static constexpr int frozenPosition = 2, frozenRotation = 16;

BodyState::BodyState(SceneObject& object, RigidBody* component) : sceneObject(object), component(component) {}
BodyState::~BodyState() = default;

bool BodyState::IsAwake() const { return object && object->isActive(); }

void BodyState::Wake()
{
    isHeld = false;
    if (object)
        object->activate(true);
}

Vector3 BodyState::FreeAxes(int firstFlag) const
{
    const int frozen = component ? component->constraints.bits : 0;
    return {frozen & firstFlag ? 0 : 1, frozen & firstFlag * 2 ? 0 : 1, frozen & firstFlag * 4 ? 0 : 1};
}

Vector3 BodyState::Velocity() const { return object ? FromBullet(object->getLinearVelocity()) : velocityWhileOff; }
Vector3 BodyState::Spin() const { return object ? FromBullet(object->getAngularVelocity()) : spinWhileOff; }
void BodyState::SetVelocity(Vector3 velocity)
{
    velocity *= FreeAxes(frozenPosition);
    object ? object->setLinearVelocity(ToBullet(velocity)) : void(velocityWhileOff = velocity);
}
void BodyState::SetSpin(Vector3 spin)
{
    spin *= FreeAxes(frozenRotation);
    object ? object->setAngularVelocity(ToBullet(spin)) : void(spinWhileOff = spin);
}

bool CheckFinite(bool isFinite, const Component& component, bool& isReported, const char* what)
{
    if (!isFinite && !std::exchange(isReported, true))
        Log::Write(LogKind::Error, "'" + component.object->Path() + "' was given a " + what + " that is infinite or NaN; it is ignored",
                   &component);
    return isFinite;
}
bool BodyState::CheckFinite(bool isFinite, const char* what)
{
    return engine::CheckFinite(isFinite, sceneObject.transform(), isReported, what);
}

// A step

static void Move(const BodyState& body, const BodyPose& to, float seconds, Vector3& velocity, Vector3& spin)
{
    const Vector3 way = to * body.massPose.position - body.lastStepped * body.massPose.position;
    if (glm::dot(way, way) > farthestMove * farthestMove)
        return;
    velocity += way / seconds;
    spin += RotationVector(to.rotation * glm::conjugate(body.lastStepped.rotation)) / seconds;
}

// Frames may be longer or shorter than steps. So the velocity of a body that a frame has moved applies to all steps until the next frame
// moves it again. Otherwise, a platform would jerk the players who stand on it.
void BodyState::ReadFrameMotion(float passed)
{
    frameVelocity = frameSpin = Vector3(0);
    if (isGuided || (above && above->isDynamic)) // moves in steps, not in frames, so frames give it no velocity
        return;
    Move(*this, now, passed, frameVelocity, frameSpin);
    lastStepped = now;
}

void BodyState::MoveKinematic()
{
    Vector3 velocity = frameVelocity, spin = frameSpin;
    if (above && above->isDynamic) {
        // Follow the carrier's velocity, not its displacement. The displacement includes being pushed out of other objects, so an object
        // caught between the carrier and this body would fling both away.
        lastStepped = above->now * (above->before.Inverse() * lastStepped);
        spin += above->Spin();
        velocity += above->Velocity() + glm::cross(above->Spin(), now * massPose.position - above->now * above->massPose.position);
    }
    Move(*this, now, Time::step, velocity, spin);
    object->setLinearVelocity(ToBullet(velocity));
    object->setAngularVelocity(ToBullet(spin));
    velocityBefore = velocity;
    if (velocity != Vector3(0) || spin != Vector3(0))
        for (BodyState* other : joined)
            if (other->isDynamic)
                other->Wake();
}

void BodyState::ApplyForces()
{
    if (!IsAwake())
        return;
    constexpr float step = Time::step;
    const float left = std::max(0.f, 1 - component->drag * step), leftSpin = std::max(0.f, 1 - component->angularDrag * step);
    const btVector3 turned = object->getInvInertiaTensorWorld() * ToBullet(angularImpulse);
    SetVelocity((Velocity() + push) * left);
    SetSpin((Spin() + spin + FromBullet(turned)) * leftSpin);
    velocityBefore = Velocity();
    // Apply gravity as a force, not as a change of velocity. Otherwise, bodies at rest on the floor would bounce.
    const Vector3 gravity = component->usesGravity && IsFinite(Physics::gravity) ? Physics::gravity : Vector3(0);
    object->applyCentralForce(ToBullet((acceleration + gravity) * (left * mass)));
    push = spin = acceleration = angularImpulse = Vector3(0);
}

void BodyState::ReadResult()
{
    if (!isDynamic) {
        lastStepped = now;
        return;
    }
    before = now;
    if (!object->isActive())
        return;
    isHeld = false;
    const btTransform& result = object->getWorldTransform();
    const btQuaternion turn = result.getRotation();
    now.rotation = glm::normalize(Quaternion(turn.w(), turn.x(), turn.y(), turn.z()) * glm::conjugate(massPose.rotation));
    now.position = FromBullet(result.getOrigin()) - now.rotation * massPose.position;
}

// Transforms

void World::RememberTransform(BodyState& body)
{
    const Transform& transform = body.sceneObject.transform();
    const SceneObject* parent = body.sceneObject.Parent();
    body.seen = transform.ToWorld();
    body.seenParent = parent ? parent->transform().ToWorld() : Matrix4(1);
    body.seenLocalPosition = transform.LocalPosition();
    body.seenLocalRotation = transform.LocalRotation();
    body.shown = body.written = {transform.Position(), transform.Rotation()};
}

void World::WriteTransform(BodyState& body, const BodyPose& pose)
{
    Transform& transform = body.sceneObject.transform();
    if (pose == body.written && transform.ToWorld() == body.seen)
        return;
    const bool wasUpToDate = m_SeenChanges == Transform::changes;
    transform.SetPosition(pose.position);
    transform.SetRotation(pose.rotation);
    RememberTransform(body);
    body.written = pose;
    if (wasUpToDate && body.sceneObject.Children().empty())
        m_SeenChanges = Transform::changes;
}

// The game has written only those parts of the pose that differ from the shown one. The rest still belongs to the simulation.
void World::ReadTransform(BodyState& body)
{
    const Transform& transform = body.sceneObject.transform();
    const Matrix4& seen = transform.ToWorld();
    if (seen == body.seen)
        return;
    const BodyPose placed{transform.Position(), transform.Rotation()};
    if (!body.CheckFinite(IsFinite(placed.position) && IsFinite(placed.rotation), "pose")) {
        body.written.position.x = std::numeric_limits<float>::quiet_NaN();
        WriteTransform(body, body.now);
        return;
    }
    const Vector3 size = transform.WorldScale();
    if (HasChanged(size, body.size)) {
        body.size = size;
        body.isShapeDue = true;
    }
    if (!body.WritesTransform())
        body.now = body.before = placed;
    else {
        const SceneObject* parent = body.sceneObject.Parent();
        const Matrix4 above = parent ? parent->transform().ToWorld() : Matrix4(1);
        BodyPose carried = body.shown;
        if (above != body.seenParent) {
            carried.position = Vector3(above * Vector4(body.seenLocalPosition, 1));
            carried.rotation = parent ? parent->transform().Rotation() * body.seenLocalRotation : body.seenLocalRotation;
            const Quaternion turn = carried.rotation * glm::conjugate(body.shown.rotation);
            for (BodyPose* pose : {&body.now, &body.before}) {
                pose->position = carried.position + turn * (pose->position - body.shown.position);
                pose->rotation = glm::normalize(turn * pose->rotation);
            }
        }
        const Vector3 far = glm::abs(placed.position);
        const float rounding = 1e-6f * (1 + std::max({far.x, far.y, far.z})); // from converting positions to the parent's space and back
        for (int i = 0; i < 3; ++i)
            if (std::abs(placed.position[i] - carried.position[i]) > rounding)
                body.now.position[i] = body.before.position[i] = placed.position[i];
        if (1 - std::abs(glm::dot(placed.rotation, carried.rotation)) > 1e-6f)
            body.now.rotation = body.before.rotation = glm::normalize(placed.rotation);
    }
    RememberTransform(body);
    UpdatePose(body);
}

void World::UpdatePose(BodyState& body)
{
    if (!body.object)
        return;
    const btTransform place = ToBullet(body.now * body.massPose);
    body.object->setCenterOfMassTransform(place);
    body.object->setInterpolationWorldTransform(place); // otherwise the jump would count as velocity
    Bullet().updateSingleAabb(body.object.get());
    if (body.isDynamic && !body.isHeld)
        body.Wake();
    MoveTriggers(body);
}

// Fields

void World::ReadFields(BodyState& body)
{
    if (!body.component)
        return;
    const RigidBody& component = *body.component;
    if (component.kinematic == body.isDynamic)
        SetDynamic(body, !component.kinematic);
    if (component.mass != body.shapedMass)
        body.isCenterDue = true;
    if (component.constraints != body.frozen) {
        body.frozen = component.constraints;
        body.object->setLinearFactor(ToBullet(body.FreeAxes(frozenPosition)));
        body.object->setAngularFactor(ToBullet(body.FreeAxes(frozenRotation)));
        body.SetVelocity(body.Velocity());
        body.SetSpin(body.Spin());
    }
}

void World::SetDynamic(BodyState& body, bool dynamic)
{
    btRigidBody& object = *body.object;
    body.isDynamic = dynamic;
    object.setLinearVelocity({0, 0, 0});
    object.setAngularVelocity({0, 0, 0});
    body.push = body.spin = body.acceleration = body.angularImpulse = Vector3(0);
    body.before = body.lastStepped = body.now;
    body.isHeld = false;
    for (ColliderState* collider : body.solids)
        if (collider->scaledShape.kind == ColliderShape::Kind::Mesh) // on dynamic bodies, meshes collide as convex hulls
            RebuildShape(*collider);
    SetMass(body);
    object.forceActivationState(dynamic ? ACTIVE_TAG : DISABLE_DEACTIVATION);
    object.setDeactivationTime(0);
    Refresh(object);
    WakeTouching(body);
}

void World::SetMass(BodyState& body)
{
    btRigidBody& object = *body.object;
    const int flags = object.getCollisionFlags() & ~(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_KINEMATIC_OBJECT);
    if (body.isDynamic) {
        object.setMassProps(body.mass, ToBullet(body.inertia * body.mass));
        object.updateInertiaTensor();
        object.setCollisionFlags(flags);
    } else {
        object.setMassProps(0, {0, 0, 0}); // also sets the static flag, which a kinematic body must not have
        object.setCollisionFlags(flags | btCollisionObject::CF_KINEMATIC_OBJECT);
    }
}

static float WeightOf(const ColliderState& collider) { return std::max(collider.scaledShape.Volume(), 1e-9f); }

// Computes the centre of mass and the inertia per kilogram. Each collider counts by its volume.
static void Weigh(BodyState& body)
{
    float all = 0;
    Vector3 center(0);
    for (const ColliderState* collider : body.solids) {
        const float weight = WeightOf(*collider);
        all += weight;
        center += collider->center * collider->scaledShape.LocalBounds().center * weight;
    }
    body.naturalCenter = all > 0 ? center / all : Vector3(0);
    body.inertia = Vector3(all > 0 ? 0 : .1f);
    for (const ColliderState* collider : body.solids) {
        const glm::mat3 turn = glm::mat3_cast(collider->center.rotation);
        const Vector3 own = collider->scaledShape.Inertia(),
                      away = collider->center * collider->scaledShape.LocalBounds().center - body.naturalCenter;
        for (int axis = 0; axis < 3; ++axis) {
            const Vector3 across(turn[0][axis], turn[1][axis], turn[2][axis]);
            body.inertia[axis] +=
                (glm::dot(across * across, own) + glm::dot(away, away) - away[axis] * away[axis]) * WeightOf(*collider) / all;
        }
    }
}

// Several colliders become the parts of one shape, placed about the body's centre of mass.
static std::unique_ptr<btCompoundShape> JoinParts(const BodyState& body)
{
    auto compound = std::make_unique<btCompoundShape>();
    for (const ColliderState* collider : body.solids)
        compound->addChildShape(btTransform::getIdentity(), collider->shape.get());
    return compound;
}
static void PlaceParts(const BodyState& body, btCompoundShape& compound)
{
    const BodyPose back = body.massPose.Inverse();
    for (size_t i = 0; i < body.solids.size(); ++i)
        compound.updateChildTransform(i, ToBullet(back * body.solids[i]->center), false);
    compound.recalculateLocalAabb();
}

void World::UpdateShape(BodyState& body)
{
    static btEmptyShape nothing;
    const RigidBody* component = body.component;
    const bool isNew = std::exchange(body.isShapeDue, false);
    body.isCenterDue = false;
    Weigh(body);
    // A centre of mass that is set by code changes the point about which the body rotates, not its inertia. Code will probably move it
    // again, so the body keeps a compound shape, whose centre can move freely.
    const bool hasOwnCenter = component && component->m_HasOwnCenter;
    body.hasMovedCenter |= hasOwnCenter;
    body.massPose = {hasOwnCenter ? component->m_CenterOfMass * body.size : body.naturalCenter, {1, 0, 0, 0}};

    btCollisionShape* shape = &nothing;
    std::unique_ptr<btCollisionShape> old; // keeps the old shape alive until the simulation has the new one
    float smallest = 0;
    if (body.solids.size() == 1 && !body.hasMovedCenter && body.solids[0]->scaledShape.kind != ColliderShape::Kind::Mesh) {
        // Use a single collider directly as the body's shape, and include its offset in `massPose`. Continuous collision detection, which
        // keeps fast bodies from passing through floors, does not work on compound shapes.
        const ColliderState& only = *body.solids[0];
        shape = only.shape.get();
        body.massPose = only.center;
        body.inertia = only.scaledShape.Inertia();
        const Vector3 half = only.scaledShape.LocalBounds().extents;
        smallest = std::min({half.x, half.y, half.z});
    } else if (!body.solids.empty()) {
        if (isNew || !body.compound)
            old = std::exchange(body.compound, JoinParts(body));
        PlaceParts(body, static_cast<btCompoundShape&>(*body.compound));
        shape = body.compound.get();
    }
    if (body.family) // a ragdoll's thin limbs would whip around with less inertia
        body.inertia = glm::max(body.inertia, Vector3(.01f));

    btRigidBody& object = *body.object;
    if (isNew || object.getCollisionShape() != shape) {
        object.setCollisionShape(shape);
        Refresh(object);
        if (shape != body.compound.get())
            body.compound = nullptr;
        for (ColliderState* collider : body.solids)
            collider->oldShapes.clear();
    }
    object.setCcdMotionThreshold(smallest / 2);
    object.setCcdSweptSphereRadius(smallest * .8f);
    object.setSleepingThresholds(body.family ? .3f : .05f, body.family ? 1 : .1f);
    if (component) {
        body.shapedMass = component->mass;
        body.mass = std::isfinite(component->mass) ? std::max(component->mass, 1e-4f) : 1;
    }
    SetMass(body);
    UpdatePose(body);
    for (JointState* joint : joints)
        if (joint->own == &body || joint->other == &body)
            joint->isBuildDue = true;
}

// Adding and removing

void World::Add(BodyState& body)
{
    static btEmptyShape nothing;
    btRigidBody::btRigidBodyConstructionInfo info(0, nullptr, &nothing);
    info.m_linearDamping = info.m_angularDamping = 0;
    body.object = std::make_unique<btRigidBody>(info);
    btRigidBody& object = *body.object;
    object.setUserIndex(1);
    object.setUserPointer(&body);
    object.setFlags(object.getFlags() | BT_DISABLE_WORLD_GRAVITY);
    object.setContactProcessingThreshold(.001f); // otherwise fast balls slow down before they bounce, and sliding bodies trip over seams
    object.setCollisionFlags(object.getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    body.isDynamic = false;
    body.mass = 1;
    body.frozen = 0;
    body.isShapeDue = true;
    body.hasMovedCenter = false;
    const Transform& transform = body.sceneObject.transform();
    body.size = transform.WorldScale();
    body.now = body.before = body.lastStepped = {transform.Position(), transform.Rotation()};
    RememberTransform(body);
    SetMass(body);
    object.forceActivationState(DISABLE_DEACTIVATION);
    Bullet().addRigidBody(&object, 1, -1);
    bodies.push_back(&body);
    m_IsHierarchyDue = true;
    const bool isHeld = body.isHeld;
    ReadFields(body);
    if (!body.isDynamic)
        return;
    body.SetVelocity(body.velocityWhileOff);
    body.SetSpin(body.spinWhileOff);
    body.isHeld = isHeld;
    if (isHeld)
        object.forceActivationState(ISLAND_SLEEPING);
}

void World::Remove(BodyState& body)
{
    for (JointState* joint : joints)
        if (joint->own == &body || joint->other == &body)
            Disconnect(*joint);
    for (RagdollRig* rig : rigs)
        rig->m_State->Forget(body);
    WakeTouching(body);
    for (std::vector<ColliderState*> parts : {body.solids, body.triggers})
        for (ColliderState* collider : parts) {
            Detach(*collider);
            collider->body = nullptr;
        }
    std::erase(bodies, &body);
    for (BodyState* other : bodies)
        if (other->above == &body)
            other->above = nullptr;
    Bullet().removeRigidBody(body.object.get());
    body.object = nullptr;
    body.compound = nullptr;
    body.isHeld = false;
    body.velocityWhileOff = body.spinWhileOff = body.push = body.spin = body.acceleration = body.angularImpulse = Vector3(0);
    m_IsHierarchyDue = true;
}
}
