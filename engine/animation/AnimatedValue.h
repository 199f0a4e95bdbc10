#pragma once
#include "engine/data/Registry.h"

namespace engine {
// A value of a scene object that a track animates, found by its name in clip files: `scale`, `Star.turn`, `Camera.fieldOfView`.
class AnimatedValue {
public:
    enum class Kind { None, Shift, Turn, Scale, Active, Number, Vector2, Vector3, Vector4, Color, Alpha, Asset };

    AnimatedValue() = default;
    AnimatedValue(SceneObject& object, std::string_view path); // a value of the object or of a child at any depth, inactive ones included

    explicit operator bool() const { return m_Kind != Kind::None && m_Object; }
    Kind GetKind() const { return m_Kind; }
    const Ref<SceneObject>& Owner() const { return m_Object; }

    Vector4 Read(int count) const; // `count`: how many numbers the clip file gives
    void Write(const Vector4& value, int count) const;
    void Write(std::string_view asset) const;

    // The values `shift`, `turn` and `scale` are relative to this pose, which the object had when its animator was first used.
    struct RestPose {
        Ref<SceneObject> object;
        Vector3 position, scale;
        Quaternion rotation;
        RestPose() = default;
        explicit RestPose(SceneObject& object);
    };
    void SetRestPose(const RestPose& pose) { m_RestPose = pose; }
    bool NeedsRestPose() const { return m_Kind == Kind::Shift || m_Kind == Kind::Turn || m_Kind == Kind::Scale; }

    bool operator==(const AnimatedValue& other) const
    {
        return m_Object == other.m_Object && m_Kind == other.m_Kind && m_Field.address == other.m_Field.address;
    }

private:
    void FindWord(std::string_view word);
    void FindIn(Component& component, std::string_view field, Kind kind = Kind::None);

    Kind m_Kind = Kind::None;
    Ref<SceneObject> m_Object;
    Ref<Object> m_Component; // the component that contains `m_Field`
    FieldRef m_Field;
    RestPose m_RestPose;
};
}
