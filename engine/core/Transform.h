#pragma once
#include "Component.h"
#include "Maths.h"

namespace engine {
// Position, rotation and scale of a scene object, and its place in the tree. Every object has one from the start.
// World poses are computed when read, and cached until this object or one of its parents changes.
class Transform : public Component {
public:
    Vector3 Position() const;
    Quaternion Rotation() const;
    Vector3 EulerAngles() const;
    Vector3 WorldScale() const;
    Vector3 LocalPosition() const;
    Quaternion LocalRotation() const { return m_Rotation; }
    Vector3 LocalEulerAngles() const;
    Vector3 LocalScale() const { return m_Scale; }

    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetEulerAngles(Vector3 degrees);
    virtual void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalEulerAngles(Vector3 degrees);
    void SetLocalScale(Vector3 scale);
    void CopyLocalPose(const Transform& from); // copies the stored position, rotation and scale
    void LookAt(Vector3 point, Vector3 up = engine::Up);
    void Rotate(Vector3 degrees, bool aboutOwnAxes = true);

    Vector3 Right() const { return Rotation() * engine::Right; }
    Vector3 Up() const { return Rotation() * engine::Up; }
    Vector3 Forward() const { return Rotation() * engine::Forward; }

    const Matrix4& ToWorld() const; // for points; includes mirroring by negative scale, unlike `Rotation`
    Vector3 ToWorldPoint(Vector3 local) const;
    Vector3 ToWorldDirection(Vector3 local) const; // rotated only
    Vector3 ToWorldVector(Vector3 local) const;    // rotated and scaled
    Vector3 ToLocalPoint(Vector3 world) const;
    Vector3 ToLocalDirection(Vector3 world) const;
    Vector3 ToLocalVector(Vector3 world) const;

    Ref<Transform> Parent() const;
    Ref<Transform> Root() const;
    Ref<Transform> Child(int index) const;            // null when there is no such child
    Ref<Transform> Find(std::string_view path) const; // "Head/Hat", inactive ones included
    std::vector<Ref<Transform>> Children() const;
    int ChildCount() const;
    int SiblingIndex() const;
    void SetSiblingIndex(int index);            // out of range: first or last
    bool IsBelow(const Transform& other) const; // true for itself as well

    virtual bool IsRectangle() const { return false; } // true for a Rectangle of the UI

    // The only way to change the parent. If the object becomes active or inactive by this, its hooks run inside the call.
    void SetParent(Ref<Transform> parent, bool keepWorldPose = true);

    // Increases with every write. Physics queries look for moved bodies only if it has changed.
    static inline uint64_t changes = 0;
    static inline uint64_t parentChanges = 0; // increases with every change of a parent: physics then reassigns colliders to bodies

protected:
    // Position in the parent. UI rectangles compute it from their neighbours, so world poses are not cached for them and their children.
    virtual Vector3 LayoutPosition() const { return m_Position; }
    virtual bool CanCacheWorldPose() const { return true; } // false: the world pose is computed each time
    // World matrix of an object that ignores its parents. Only called when CanCacheWorldPose returns false.
    virtual std::optional<Matrix4> OwnWorldMatrix() const { return {}; }
    virtual Vector2 RectangleSize() const { return Vector2(0); } // preserved with the world pose when the parent changes
    virtual void SetRectangleSize(Vector2) {}
    void Changed(); // call after changing the pose: drops the cached world poses of this object and its children

    Vector3 m_Position{0}, m_Scale{1};
    Quaternion m_Rotation{1, 0, 0, 0};

private:
    friend class SceneObject;

    struct World {
        Matrix4 matrix{1};
        Quaternion rotation{1, 0, 0, 0};
    };
    const World& WorldPose() const;

    mutable World m_World;
    mutable bool m_IsWorldCached = false;
};
}
