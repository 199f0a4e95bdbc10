#pragma once
#include "Component.h"
#include "Maths.h"

namespace engine {
// Place, turn and size of a scene object, and its place in the tree. Every object has one from the start.
// World poses are worked out when read and kept until something above changes.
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
    void TakeLocalPose(const Transform& from); // place, turn and size as they are written there
    void LookAt(Vector3 point, Vector3 up = engine::Up);
    void Rotate(Vector3 degrees, bool aboutOwnAxes = true);

    Vector3 Right() const { return Rotation() * engine::Right; }
    Vector3 Up() const { return Rotation() * engine::Up; }
    Vector3 Forward() const { return Rotation() * engine::Forward; }

    const Matrix4& ToWorld() const; // of points; mirroring shows only here
    Vector3 ToWorldPoint(Vector3 local) const;
    Vector3 ToWorldDirection(Vector3 local) const; // turned only
    Vector3 ToWorldVector(Vector3 local) const;    // turned and scaled
    Vector3 ToLocalPoint(Vector3 world) const;
    Vector3 ToLocalDirection(Vector3 world) const;
    Vector3 ToLocalVector(Vector3 world) const;

    Ref<Transform> Parent() const;
    Ref<Transform> Root() const;
    Ref<Transform> Child(int index) const;            // none when there is no such child
    Ref<Transform> Find(std::string_view path) const; // "Head/Hat", inactive ones included
    std::vector<Ref<Transform>> Children() const;
    int ChildCount() const;
    int SiblingIndex() const;
    void SetSiblingIndex(int index);            // out of range: first or last
    bool IsBelow(const Transform& other) const; // or the same

    virtual bool IsFlat() const { return false; } // a Rectangle of the interface

    // The only way to another parent; waking or sleeping that follows from it happens inside the call.
    void SetParent(Ref<Transform> parent, bool keepWorldPose = true);

    // Rises with every write: queries compare it before they look for moved bodies.
    static inline uint64_t changes = 0;
    static inline uint64_t parentings = 0; // with every change of a parent: bodies then find anew what belongs to them

protected:
    // Where the object stands in its parent. Flat things work it out from their neighbours, so nothing below them is kept.
    virtual Vector3 PlacedPosition() const { return m_Position; }
    virtual bool IsKept() const { return true; }
    virtual std::optional<Matrix4> OwnPlace() const { return {}; } // of what stands in the world by itself, whatever is above it
    virtual Vector2 FlatSize() const { return Vector2(0); }        // kept with the world pose when the parent changes
    virtual void SetFlatSize(Vector2) {}
    void Changed(); // the pose is other than it was: forgets what was kept here and below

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
    mutable bool m_IsWorldKept = false;
};
}
