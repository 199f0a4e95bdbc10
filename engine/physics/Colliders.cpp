#include "ContactTable.h"
#include "Triangles.h"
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
        return engine::WorldBounds(m_State->form, m_State->WorldCenter());
    }
    const ColliderForm form = OwnForm().Scaled(transform().WorldScale());
    return engine::WorldBounds(form, BodyPose{transform().Position(), transform().Rotation()} * BodyPose{form.center});
}

ColliderForm SphereCollider::OwnForm() const { return {.kind = ColliderForm::Kind::Sphere, .center = center, .radius = radius}; }
ColliderForm CapsuleCollider::OwnForm() const
{
    Vector3 size(0);
    size[static_cast<int>(direction)] = height;
    return {.kind = ColliderForm::Kind::Capsule, .axis = direction, .center = center, .size = size, .radius = radius};
}
ColliderForm BoxCollider::OwnForm() const { return {.kind = ColliderForm::Kind::Box, .center = center, .size = size}; }
ColliderForm MeshCollider::OwnForm() const
{
    const Mesh* triangles = mesh.Get();
    return {.kind = ColliderForm::Kind::Mesh, .size = Vector3(1), .mesh = triangles, .meshVersion = triangles ? triangles->version : 0};
}

ColliderState::ColliderState(Collider& collider) : collider(collider) {}
ColliderState::~ColliderState() = default;

BodyPose ColliderState::WorldCenter() const { return body ? body->now * center : center; }

// The simulation's shape

static std::unique_ptr<btCollisionShape> MakeHull(const Mesh& mesh, Vector3 stretch)
{
    auto hull = std::make_unique<btConvexHullShape>();
    for (Vector3 vertex : mesh.vertices)
        hull->addPoint(ToBullet(vertex * stretch), false);
    hull->setMargin(.005f);
    hull->recalcLocalAabb();
    hull->optimizeConvexHull();
    return hull;
}

static std::unique_ptr<btCollisionShape> MakeShape(const ColliderForm& form, const TriangleTree* triangles, bool isSimulated)
{
    switch (form.kind) {
    case ColliderForm::Kind::Sphere:
        return std::make_unique<btSphereShape>(std::max(form.radius, 1e-4f));
    case ColliderForm::Kind::Capsule: {
        const float radius = std::max(form.radius, 1e-4f), length = 2 * glm::length(form.HalfSegment());
        if (form.axis == Axis::X)
            return std::make_unique<btCapsuleShapeX>(radius, length);
        if (form.axis == Axis::Z)
            return std::make_unique<btCapsuleShapeZ>(radius, length);
        return std::make_unique<btCapsuleShape>(radius, length);
    }
    case ColliderForm::Kind::Box:
        return std::make_unique<btBoxShape>(ToBullet(glm::max(form.size / 2.f, Vector3(1e-4f))));
    case ColliderForm::Kind::Mesh:
        break;
    }
    if (!triangles)
        return std::make_unique<btEmptyShape>();
    if (isSimulated)
        return MakeHull(*form.mesh, form.size);
    auto shape = std::make_unique<btScaledBvhTriangleMeshShape>(triangles->tree.get(), ToBullet(form.size));
    shape->setMargin(0);
    return shape;
}

void World::Reshape(ColliderState& solid)
{
    solid.triangles = solid.form.mesh ? TriangleTree::Of(const_cast<Mesh&>(*solid.form.mesh)) : nullptr;
    auto shape = MakeShape(solid.form, solid.triangles.get(), solid.body && solid.body->isDynamic && !solid.trigger);
    shape->setUserPointer(&solid);
    if (solid.object) {
        solid.object->setCollisionShape(shape.get());
        Place(solid);
        Refresh(*solid.object);
    } else if (solid.body) {
        solid.body->isShapeDue = true;
        solid.oldShapes.push_back(std::move(solid.shape)); // the body still has it
    }
    solid.shape = std::move(shape);
}

void World::Place(ColliderState& solid)
{
    if (!solid.object)
        return;
    solid.object->setWorldTransform(ToBullet(solid.WorldCenter()));
    Bullet().updateSingleAabb(solid.object.get());
}

void World::MoveTriggers(BodyState& body)
{
    for (ColliderState* trigger : body.triggers)
        Place(*trigger);
}

// Coming and going

// Gives it its place in the simulation: an object of its own, or a part of its body's.
void World::Attach(ColliderState& solid)
{
    solid.isAttached = true;
    solid.seen = Matrix4(0); // its place now counts against something else
    TakeTransform(solid);
    if (!solid.shape || solid.form.kind == ColliderForm::Kind::Mesh)
        Reshape(solid);

    if (solid.body && !solid.trigger) {
        auto& parts = solid.body->solids;
        parts.push_back(&solid);
        std::sort(parts.begin(), parts.end(),
                  [](const ColliderState* a, const ColliderState* b) { return a->collider.id < b->collider.id; });
        solid.body->isShapeDue = true;
        return;
    }
    if (solid.body)
        solid.body->triggers.push_back(&solid);
    solid.object = std::make_unique<btCollisionObject>();
    btCollisionObject& object = *solid.object;
    object.setUserIndex(0);
    object.setUserPointer(&solid);
    object.setContactProcessingThreshold(.001f);
    object.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK |
                             (solid.trigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE : 0));
    // A trigger never sleeps, so that it feels who sleeps in it.
    object.forceActivationState(solid.trigger ? DISABLE_DEACTIVATION : ISLAND_SLEEPING);
    object.setCollisionShape(solid.shape.get());
    object.setWorldTransform(ToBullet(solid.WorldCenter()));
    Bullet().addCollisionObject(&object, 1, -1);
    if (!solid.trigger)
        WakeNear(engine::WorldBounds(solid.form, solid.WorldCenter()));
}

void World::Detach(ColliderState& solid)
{
    if (!std::exchange(solid.isAttached, false))
        return;
    if (!solid.trigger)
        WakeNear(engine::WorldBounds(solid.form, solid.WorldCenter()));
    if (solid.object) {
        Bullet().removeCollisionObject(solid.object.get());
        solid.object = nullptr;
    }
    if (solid.body) {
        std::erase(solid.body->triggers, &solid);
        if (std::erase(solid.body->solids, &solid)) {
            solid.body->isShapeDue = true;
            Shape(*solid.body);
        }
    }
}

static SizeWatch WatchSize(const Collider& collider)
{
    const auto between = [](const void* first, const void* end) {
        SizeWatch watch{first, static_cast<int>(static_cast<const char*>(end) - static_cast<const char*>(first))};
        watch.Take();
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

void World::Add(ColliderState& solid)
{
    solid.isOn = true;
    const auto place = std::find(solids.begin(), solids.end(), nullptr);
    solid.number = place - solids.begin();
    if (place == solids.end())
        solids.push_back(&solid);
    else
        *place = &solid;
    solid.trigger = solid.collider.trigger;
    solid.layer = solid.collider.object->layer;
    solid.own = solid.collider.OwnForm();
    m_Sizes.resize(solids.size());
    m_Sizes[solid.number] = WatchSize(solid.collider);
    solid.body = BodyOf(*solid.collider.object);
    Attach(solid);
    TakeFields(solid);
}

// Without an exit for anyone: who counts what is inside relies on it.
void World::Remove(ColliderState& solid)
{
    m_Contacts->Forget(solid);
    Detach(solid);
    solid.isOn = false;
    solid.body = nullptr;
    solid.shape = nullptr;
    solid.oldShapes.clear();
    solid.triangles = nullptr;
    solids[solid.number] = nullptr;
    m_Sizes[solid.number] = {};
}

// What the game wrote

void World::TakeFields(ColliderState& solid)
{
    const Collider& collider = solid.collider;
    const PhysicsMaterial* material = collider.material.Get();
    solid.friction = material ? material->friction : PhysicsMaterial::usualFriction;
    solid.bounce = material ? material->bounce : 0;
    if (collider.trigger != solid.trigger) {
        Detach(solid);
        solid.trigger = collider.trigger;
        Attach(solid);
    }
    if (collider.object->layer != solid.layer) {
        solid.layer = collider.object->layer;
        TouchAnew(solid);
    }
    if (m_Sizes[solid.number].IsNews() || (solid.own.mesh && solid.own.mesh->version != solid.own.meshVersion))
        TakeSize(solid);
}

void World::TakeSize(ColliderState& solid)
{
    m_Sizes[solid.number].Take();
    solid.own = solid.collider.OwnForm();
    solid.seen = Matrix4(0);
    TakeTransform(solid);
}

void World::TouchAnew(ColliderState& solid)
{
    btCollisionObject* object = solid.object ? solid.object.get() : solid.body ? solid.body->object.get() : nullptr;
    if (!object || !solid.isOn)
        return;
    Refresh(*object);
    if (!solid.trigger)
        WakeNear(engine::WorldBounds(solid.form, solid.WorldCenter()));
}

void World::TakeTransform(ColliderState& solid)
{
    const Transform& transform = solid.collider.transform();
    const BodyState* body = solid.body;
    BodyPose place;
    Vector3 size;
    if (!body) {
        if (transform.ToWorld() == solid.seen)
            return;
        solid.seen = transform.ToWorld();
        place = {transform.Position(), transform.Rotation()};
        size = transform.WorldScale();
        if (!IsFinite(place.position) || !IsFinite(place.rotation) || !IsFinite(size))
            return;
    } else {
        // From the transforms in between, not from world poses: those differ by a rounding in every step.
        Matrix4 matrix = glm::scale(Matrix4(1), body->size);
        const auto walk = [&](const auto& self, const SceneObject& at) -> void {
            if (&at == &body->sceneObject)
                return;
            self(self, *at.Parent());
            const Transform& own = at.transform();
            matrix *= glm::translate(Matrix4(1), own.LocalPosition()) * glm::mat4_cast(own.LocalRotation()) *
                      glm::scale(Matrix4(1), own.LocalScale());
            place.rotation = place.rotation * own.LocalRotation();
        };
        walk(walk, *solid.collider.object);
        if (matrix == solid.seen)
            return;
        solid.seen = matrix;
        place.position = Vector3(matrix[3]);
        const glm::mat3 unturned = glm::mat3_cast(glm::conjugate(place.rotation)) * glm::mat3(matrix);
        size = {unturned[0][0], unturned[1][1], unturned[2][2]};
    }
    if (IsOther(size, solid.size))
        solid.size = size;
    const ColliderForm form = solid.own.Scaled(solid.size);
    solid.center = {place * form.center, place.rotation};
    const bool isResized = !(form == solid.form);
    solid.form = form;
    if (!solid.shape)
        return;
    if (isResized)
        Reshape(solid);
    if (solid.object) {
        Place(solid);
        if (!solid.trigger)
            WakeNear(engine::WorldBounds(form, solid.center));
    } else if (solid.body)
        solid.body->isShapeDue = true;
}
}
