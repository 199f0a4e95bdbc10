#include "ContactTable.h"
#include "TriangleTree.h"
#include "World.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
REGISTER(PhysicsMaterial)
REGISTER(Collider)
REGISTER(SphereCollider)
REGISTER(CapsuleCollider)
REGISTER(BoxCollider)
REGISTER(MeshCollider)

Collider::Collider() : m_State(std::make_unique<ColliderState>(*this)) {}
Collider::~Collider()
{
    if (m_State->isOn)
        World::Get().Remove(*m_State);
}
void Collider::OnEnable() { World::Get().Add(*m_State); }
void Collider::OnDisable() { World::Get().Remove(*m_State); }

Ref<RigidBody> Collider::Body() const
{
    for (const SceneObject* at = object; at; at = at->Parent())
        for (const Ref<RigidBody>& body : at->GetAll<RigidBody>())
            if (body->IsEnabled())
                return body;
    return {};
}

Bounds Collider::WorldBounds() const
{
    if (m_State->isOn) {
        World::Get().Sync();
        return engine::WorldBounds(m_State->scaledShape, m_State->WorldCenter());
    }
    const ColliderShape shape = LocalShape().Scaled(transform().WorldScale());
    return engine::WorldBounds(shape, BodyPose{transform().Position(), transform().Rotation()} * BodyPose{shape.center});
}

ColliderShape SphereCollider::LocalShape() const { return {.kind = ColliderShape::Kind::Sphere, .center = center, .radius = radius}; }
ColliderShape CapsuleCollider::LocalShape() const
{
    Vector3 size(0);
    size[static_cast<int>(direction)] = height;
    return {.kind = ColliderShape::Kind::Capsule, .axis = direction, .center = center, .size = size, .radius = radius};
}
ColliderShape BoxCollider::LocalShape() const { return {.kind = ColliderShape::Kind::Box, .center = center, .size = size}; }
ColliderShape MeshCollider::LocalShape() const
{
    ColliderShape shape{.kind = ColliderShape::Kind::Mesh, .size = Vector3(1)};
    if (mesh) {
        shape.meshBounds = mesh->ColliderMesh().LocalBounds();
        shape.mesh = mesh->id;
        shape.meshVersion = mesh->version;
    }
    return shape;
}

ColliderState::ColliderState(Collider& component) : component(component) {}
ColliderState::~ColliderState() = default;

BodyPose ColliderState::WorldCenter() const { return body ? body->now * center : center; }

// Shapes for the simulation

static std::unique_ptr<btCollisionShape> MakeHull(const TriangleTree& triangles, Vector3 scale)
{
    auto hull = std::make_unique<btConvexHullShape>();
    for (Vector3 vertex : triangles.vertices)
        hull->addPoint(ToBullet(vertex * scale), false);
    hull->setMargin(.005f);
    hull->recalcLocalAabb();
    hull->optimizeConvexHull();
    return hull;
}

static std::unique_ptr<btCollisionShape> MakeShape(const ColliderShape& from, const TriangleTree* triangles, bool isSimulated)
{
    switch (from.kind) {
    case ColliderShape::Kind::Sphere:
        return std::make_unique<btSphereShape>(std::max(from.radius, 1e-4f));
    case ColliderShape::Kind::Capsule: {
        const float radius = std::max(from.radius, 1e-4f), length = 2 * glm::length(from.HalfSegment());
        if (from.axis == Axis::X)
            return std::make_unique<btCapsuleShapeX>(radius, length);
        if (from.axis == Axis::Z)
            return std::make_unique<btCapsuleShapeZ>(radius, length);
        return std::make_unique<btCapsuleShape>(radius, length);
    }
    case ColliderShape::Kind::Box:
        return std::make_unique<btBoxShape>(ToBullet(glm::max(from.size / 2.f, Vector3(1e-4f))));
    case ColliderShape::Kind::Mesh:
        break;
    }
    if (!triangles)
        return std::make_unique<btEmptyShape>();
    if (isSimulated)
        return MakeHull(*triangles, from.size);
    auto shape = std::make_unique<btScaledBvhTriangleMeshShape>(triangles->tree.get(), ToBullet(from.size));
    shape->setMargin(0);
    return shape;
}

void World::RebuildShape(ColliderState& collider)
{
    const auto meshed = dynamic_cast<const MeshCollider*>(&collider.component);
    collider.triangles = meshed && meshed->mesh ? TriangleTree::Of(*meshed->mesh) : nullptr;
    auto shape = MakeShape(collider.scaledShape, collider.triangles.get(), collider.body && collider.body->isDynamic && !collider.trigger);
    shape->setUserPointer(&collider);
    if (collider.object) {
        collider.object->setCollisionShape(shape.get());
        UpdatePose(collider);
        Refresh(*collider.object);
    } else if (collider.body) {
        collider.body->isShapeDue = true;
        collider.oldShapes.push_back(std::move(collider.shape)); // the body still uses the old one
    }
    collider.shape = std::move(shape);
}

void World::UpdatePose(ColliderState& collider)
{
    if (!collider.object)
        return;
    collider.object->setWorldTransform(ToBullet(collider.WorldCenter()));
    Bullet().updateSingleAabb(collider.object.get());
}

void World::MoveTriggers(BodyState& body)
{
    for (ColliderState* trigger : body.triggers)
        UpdatePose(*trigger);
}

// Adding and removing

// Adds the collider to the simulation, either as an object of its own (triggers and colliders without a body) or as a part of its body's.
void World::Attach(ColliderState& collider)
{
    collider.isAttached = true;
    collider.seen = Matrix4(0); // force an update: the pose may now be relative to another body
    ReadTransform(collider);
    if (!collider.shape || collider.scaledShape.kind == ColliderShape::Kind::Mesh)
        RebuildShape(collider);

    if (collider.body && !collider.trigger) {
        auto& parts = collider.body->solids;
        parts.push_back(&collider);
        std::sort(parts.begin(), parts.end(),
                  [](const ColliderState* a, const ColliderState* b) { return a->component.id < b->component.id; });
        collider.body->isShapeDue = true;
        return;
    }
    if (collider.body)
        collider.body->triggers.push_back(&collider);
    collider.object = std::make_unique<btCollisionObject>();
    btCollisionObject& object = *collider.object;
    object.setUserIndex(0);
    object.setUserPointer(&collider);
    object.setContactProcessingThreshold(.001f);
    object.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK |
                             (collider.trigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE : 0));
    // A trigger never sleeps, so that it also detects sleeping bodies.
    object.forceActivationState(collider.trigger ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
    object.setCollisionShape(collider.shape.get());
    object.setWorldTransform(ToBullet(collider.WorldCenter()));
    Bullet().addCollisionObject(&object, 1, -1);
    if (!collider.trigger)
        WakeNear(engine::WorldBounds(collider.scaledShape, collider.WorldCenter()));
}

void World::Detach(ColliderState& collider)
{
    if (!std::exchange(collider.isAttached, false))
        return;
    if (!collider.trigger)
        WakeNear(engine::WorldBounds(collider.scaledShape, collider.WorldCenter()));
    if (collider.object) {
        Bullet().removeCollisionObject(collider.object.get());
        collider.object = nullptr;
    }
    if (collider.body) {
        std::erase(collider.body->triggers, &collider);
        if (std::erase(collider.body->solids, &collider)) {
            collider.body->isShapeDue = true;
            UpdateShape(*collider.body);
        }
    }
}

static SizeWatch WatchSize(const Collider& collider)
{
    const auto between = [](const void* first, const void* end) {
        SizeWatch watch{first, static_cast<int>(static_cast<const char*>(end) - static_cast<const char*>(first))};
        watch.Update();
        return watch;
    };
    if (auto sphere = dynamic_cast<const SphereCollider*>(&collider))
        return between(&sphere->center, &sphere->radius + 1);
    if (auto capsule = dynamic_cast<const CapsuleCollider*>(&collider))
        return between(&capsule->center, &capsule->direction + 1);
    if (auto box = dynamic_cast<const BoxCollider*>(&collider))
        return between(&box->center, &box->size + 1);
    const auto& mesh = static_cast<const MeshCollider&>(collider).mesh;
    return between(&mesh, &mesh + 1);
}

void World::Add(ColliderState& collider)
{
    collider.isOn = true;
    const auto place = std::find(colliders.begin(), colliders.end(), nullptr);
    collider.number = place - colliders.begin();
    if (place == colliders.end())
        colliders.push_back(&collider);
    else
        *place = &collider;
    collider.trigger = collider.component.trigger;
    collider.layer = collider.component.object->layer;
    collider.localShape = collider.component.LocalShape();
    m_Sizes.resize(colliders.size());
    m_Sizes[collider.number] = WatchSize(collider.component);
    collider.body = BodyOf(*collider.component.object);
    Attach(collider);
    ReadFields(collider);
}

// Sends no exit events. Handlers that count the objects inside a trigger rely on this.
void World::Remove(ColliderState& collider)
{
    m_Contacts->Forget(collider);
    Detach(collider);
    collider.isOn = false;
    collider.body = nullptr;
    collider.shape = nullptr;
    collider.oldShapes.clear();
    collider.triangles = nullptr;
    colliders[collider.number] = nullptr;
    m_Sizes[collider.number] = {};
}

// Changes made by the game

// True if the mesh has other triangles than before, or no longer exists.
static bool HasOtherMesh(const ColliderState& collider)
{
    if (!collider.localShape.mesh)
        return false;
    const Mesh* mesh = static_cast<const MeshCollider&>(collider.component).mesh.Get();
    return !mesh || mesh->version != collider.localShape.meshVersion;
}

void World::ReadFields(ColliderState& collider)
{
    const Collider& component = collider.component;
    const PhysicsMaterial* material = component.material.Get();
    collider.friction = material ? material->friction : PhysicsMaterial::defaultFriction;
    collider.bounce = material ? material->bounce : 0;
    if (component.trigger != collider.trigger) {
        Detach(collider);
        collider.trigger = component.trigger;
        Attach(collider);
    }
    if (component.object->layer != collider.layer) {
        collider.layer = component.object->layer;
        RefreshContacts(collider);
    }
    if (m_Sizes[collider.number].HasChanged() || HasOtherMesh(collider))
        ReadSize(collider);
}

void World::ReadSize(ColliderState& collider)
{
    m_Sizes[collider.number].Update();
    collider.localShape = collider.component.LocalShape();
    collider.seen = Matrix4(0);
    ReadTransform(collider);
}

void World::RefreshContacts(ColliderState& collider)
{
    btCollisionObject* object = collider.object ? collider.object.get() : collider.body ? collider.body->object.get() : nullptr;
    if (!object || !collider.isOn)
        return;
    Refresh(*object);
    if (!collider.trigger)
        WakeNear(engine::WorldBounds(collider.scaledShape, collider.WorldCenter()));
}

// Finds the pose and scale of the collider's object, relative to its body or, without one, to the world. Returns false if neither changed.
static bool FindPlace(ColliderState& collider, BodyPose& place, Vector3& size)
{
    const Transform& transform = collider.component.transform();
    if (!collider.body) {
        place = {transform.Position(), transform.Rotation()};
        size = transform.WorldScale();
        return std::exchange(collider.seen, transform.ToWorld()) != collider.seen;
    }
    // Combine the local transforms between the collider and its body. World poses would differ by a rounding error in every step.
    Matrix4 matrix = glm::scale(Matrix4(1), collider.body->size);
    const auto walk = [&](const auto& self, const SceneObject& at) -> void {
        if (&at == &collider.body->sceneObject)
            return;
        self(self, *at.Parent());
        const Transform& own = at.transform();
        matrix *= glm::translate(Matrix4(1), own.LocalPosition()) * glm::mat4_cast(own.LocalRotation()) *
                  glm::scale(Matrix4(1), own.LocalScale());
        place.rotation = place.rotation * own.LocalRotation();
    };
    walk(walk, *collider.component.object);
    place.position = Vector3(matrix[3]);
    const glm::mat3 unturned = glm::mat3_cast(glm::conjugate(place.rotation)) * glm::mat3(matrix);
    size = {unturned[0][0], unturned[1][1], unturned[2][2]};
    return std::exchange(collider.seen, matrix) != matrix;
}

void World::ReadTransform(ColliderState& collider)
{
    BodyPose place;
    Vector3 size;
    if (!FindPlace(collider, place, size))
        return;
    if (!HasChanged(size, collider.size))
        size = collider.size;
    const ColliderShape shape = collider.localShape.Scaled(size);
    const bool isFinite =
        IsFinite(place.position) && IsFinite(place.rotation) && IsFinite(shape.center) && IsFinite(shape.size) && IsFinite(shape.radius);
    if (!CheckFinite(isFinite, collider.component, collider.isReported, "position, rotation or size"))
        return;
    collider.size = size;
    collider.center = {place * shape.center, place.rotation};
    const bool isResized = !(std::exchange(collider.scaledShape, shape) == shape);
    if (!collider.shape)
        return;
    if (isResized)
        RebuildShape(collider);
    if (collider.object) {
        UpdatePose(collider);
        if (!collider.trigger)
            WakeNear(engine::WorldBounds(shape, collider.center));
    } else if (collider.body)
        collider.body->isShapeDue = true;
}
}
