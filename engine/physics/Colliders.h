#pragma once
#include "engine/data/Mesh.h"
#include "engine/data/Registry.h"

namespace engine {
class RigidBody;
struct ColliderShape;
struct ColliderState;

// How a surface slides and bounces. The friction between two surfaces is √(a·b), so a surface without friction slides on everything. Their
// bounce is the larger of the two values.
class PhysicsMaterial : public Asset {
public:
    static constexpr float defaultFriction = .6f;
    float friction = defaultFriction, bounce = 0;

    CLASS(PhysicsMaterial, Asset, friction, bounce)
};

// A collision shape. It belongs to the nearest enabled rigid body on its own object or an ancestor. Without one it is static level
// geometry.
class Collider : public Component {
public:
    bool trigger = false; // sends trigger events, but blocks nothing
    Ref<PhysicsMaterial> material;

    Ref<RigidBody> Body() const; // the body that it belongs to, or null
    Bounds WorldBounds() const;

    Collider();
    ~Collider() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct World;
    virtual ColliderShape LocalShape() const = 0; // before the object's scale
    const std::unique_ptr<ColliderState> m_State;

    CLASS(Collider, Component, trigger, material)
};

class SphereCollider : public Collider {
public:
    Vector3 center{0};
    float radius = .5f;

private:
    ColliderShape LocalShape() const override;

    CLASS(SphereCollider, Collider, center, radius)
};

enum class Axis { X, Y, Z };

class CapsuleCollider : public Collider {
public:
    Vector3 center{0};
    float radius = .5f, height = 2; // the height includes both caps
    Axis direction = Axis::Y;

private:
    ColliderShape LocalShape() const override;

    CLASS(CapsuleCollider, Collider, center, radius, height, direction)
};

class BoxCollider : public Collider {
public:
    Vector3 center{0}, size{1};

private:
    ColliderShape LocalShape() const override;

    CLASS(BoxCollider, Collider, center, size)
};

// The triangles of a mesh. Ray and sphere casts hit only their front. On a body that is not kinematic, collisions use the mesh's convex
// hull.
class MeshCollider : public Collider {
public:
    Ref<Mesh> mesh;

private:
    ColliderShape LocalShape() const override;

    CLASS(MeshCollider, Collider, mesh)
};
}
