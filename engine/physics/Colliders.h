#pragma once
#include "engine/data/Mesh.h"
#include "engine/data/Registry.h"

namespace engine {
class RigidBody;
struct ColliderForm;
struct ColliderState;

// How a surface slides and bounces. Of a pair the friction is √(a·b), so what has none slides everywhere, and the larger bounce counts.
class PhysicsMaterial : public Asset {
public:
    static constexpr float usualFriction = .6f;
    float friction = usualFriction, bounce = 0;

    CLASS(PhysicsMaterial, Asset, friction, bounce)
};

// A shape that others touch. It belongs to the nearest body on its object or above; without one it is level.
class Collider : public Component {
public:
    bool trigger = false; // felt, but nothing bounces off it
    Ref<PhysicsMaterial> material;

    Ref<RigidBody> Body() const;
    Bounds WorldBounds() const;

    Collider();
    ~Collider() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct World;
    virtual ColliderForm OwnForm() const = 0; // before the object's scale
    const std::unique_ptr<ColliderState> m_State;

    CLASS(Collider, Component, trigger, material)
};

class SphereCollider : public Collider {
public:
    Vector3 center{0};
    float radius = .5f;

private:
    ColliderForm OwnForm() const override;

    CLASS(SphereCollider, Collider, center, radius)
};

enum class Axis { X, Y, Z };

class CapsuleCollider : public Collider {
public:
    Vector3 center{0};
    float radius = .5f, height = 2; // with both caps
    Axis direction = Axis::Y;

private:
    ColliderForm OwnForm() const override;

    CLASS(CapsuleCollider, Collider, center, radius, height, direction)
};

class BoxCollider : public Collider {
public:
    Vector3 center{0}, size{1};

private:
    ColliderForm OwnForm() const override;

    CLASS(BoxCollider, Collider, center, size)
};

// The triangles of a mesh, hit from their front only; on a body that is simulated, its hull.
class MeshCollider : public Collider {
public:
    Ref<Mesh> mesh;

private:
    ColliderForm OwnForm() const override;

    CLASS(MeshCollider, Collider, mesh)
};
}
