#include "AnimatedValue.h"
#include "engine/data/Resources.h"

namespace engine {
namespace {
FieldRef FieldOf(Component& component, std::string_view path)
{
    return Class::Find(typeid(component)) ? FindField(component, path) : FieldRef();
}

// Rectangles are moved by their anchored position, because layouts and anchors don't overwrite it.
FieldRef AnchoredPosition(const SceneObject& object) { return FieldOf(object.transform(), "anchoredPosition"); }

SceneObject* FindBelow(const SceneObject& object, std::string_view name)
{
    for (SceneObject* child : object.Children())
        if (child->name == name)
            return child;
    for (SceneObject* child : object.Children())
        if (SceneObject* found = FindBelow(*child, name))
            return found;
    return nullptr;
}

Component* FindComponent(const SceneObject& object, std::string_view name)
{
    const Class* wanted = Class::Find(name);
    for (Component* component : object.Components())
        if (const Class* own = Class::Find(typeid(*component)); wanted && own && own->Is(*wanted))
            return component;
    return nullptr;
}
}

AnimatedValue::RestPose::RestPose(SceneObject& object)
    : object(object),
      position(object.transform().LocalPosition()),
      scale(object.transform().LocalScale()),
      rotation(object.transform().LocalRotation())
{
    if (const FieldRef flat = AnchoredPosition(object))
        position = Vector3(flat.As<engine::Vector2>(), 0);
    for (int axis = 0; axis < 3; ++axis)
        if (scale[axis] == 0) // code hides the object with scale 0 until a clip shows it, so its normal scale is 1
            scale[axis] = 1;
}

AnimatedValue::AnimatedValue(SceneObject& object, std::string_view path) : m_Object(object)
{
    for (size_t dot; (dot = path.find('.')) != path.npos; path.remove_prefix(dot + 1))
        if (SceneObject* child = FindBelow(*m_Object, path.substr(0, dot)))
            m_Object = child;
        else {
            if (Component* component = FindComponent(*m_Object, path.substr(0, dot)))
                FindIn(*component, path.substr(dot + 1));
            return;
        }
    FindWord(path);
}

void AnimatedValue::FindWord(std::string_view word)
{
    static constexpr std::pair<std::string_view, Kind> words[] = {
        {"shift", Kind::Shift}, {"turn", Kind::Turn}, {"scale", Kind::Scale}, {"active", Kind::Active}};
    for (const auto& [name, kind] : words)
        if (name == word) {
            m_Kind = kind;
            return;
        }
    if (word == "size")
        return FindIn(m_Object->transform(), "sizeDelta");
    for (std::string_view field : {word, word == "alpha" ? std::string_view("color") : std::string_view()})
        for (Component* component : m_Object->Components())
            if (m_Kind == Kind::None)
                FindIn(*component, field, field == word ? Kind::None : Kind::Alpha);
}

void AnimatedValue::FindIn(Component& component, std::string_view field, Kind kind)
{
    m_Field = FieldOf(component, field);
    if (!m_Field)
        return;
    m_Component = component;
    const std::type_info& type = *m_Field.type->info;
    if (kind != Kind::None)
        m_Kind = kind;
    else if (type == typeid(engine::Color))
        m_Kind = Kind::Color;
    else if (type == typeid(engine::Vector2))
        m_Kind = Kind::Vector2;
    else if (type == typeid(engine::Vector3))
        m_Kind = Kind::Vector3;
    else if (type == typeid(engine::Vector4) || type == typeid(Rect))
        m_Kind = Kind::Vector4;
    else if (m_Field.type->kind == Type::Kind::Reference)
        m_Kind = Kind::Asset;
    else if (m_Field.type->kind <= Type::Kind::Float || m_Field.type->kind == Type::Kind::Enum)
        m_Kind = Kind::Number;
}

Vector4 AnimatedValue::Read(int count) const
{
    if (!*this || (m_Field && !m_Component))
        return Vector4(0);
    const Transform& transform = m_Object->transform();
    switch (m_Kind) {
    case Kind::Shift: {
        const FieldRef flat = AnchoredPosition(*m_Object);
        return Vector4((flat ? Vector3(flat.As<engine::Vector2>(), 0) : transform.LocalPosition()) - m_RestPose.position, 0);
    }
    case Kind::Turn: {
        const Vector3 angles = EulerAngles(glm::conjugate(m_RestPose.rotation) * transform.LocalRotation());
        if (count == 1)
            return Vector4(DeltaAngle(0, AnchoredPosition(*m_Object) ? angles.z : angles.y));
        return Vector4(DeltaAngle(0, angles.x), DeltaAngle(0, angles.y), DeltaAngle(0, angles.z), 0);
    }
    case Kind::Scale: {
        Vector3 scale = transform.LocalScale();
        for (int i = 0; i < 3; ++i)
            scale[i] = m_RestPose.scale[i] != 0 ? scale[i] / m_RestPose.scale[i] : 1;
        return Vector4(scale, 0);
    }
    case Kind::Active:
        return Vector4(m_Object->OwnActive());
    case Kind::Number:
        return Vector4(m_Field.Number());
    case Kind::Vector2:
        return Vector4(m_Field.As<engine::Vector2>(), 0, 0);
    case Kind::Vector3:
        return Vector4(m_Field.As<engine::Vector3>(), 0);
    case Kind::Alpha:
        return Vector4(m_Field.As<engine::Color>().a);
    case Kind::Vector4:
    case Kind::Color: {
        Vector4 value;
        std::memcpy(&value, m_Field.address, sizeof value); // a colour and a rectangle are four numbers too
        return value;
    }
    case Kind::None:
    case Kind::Asset:
        break;
    }
    return Vector4(0);
}

void AnimatedValue::Write(const Vector4& value, int count) const
{
    if (!*this || (m_Field && !m_Component))
        return;
    Transform& transform = m_Object->transform();
    switch (m_Kind) {
    case Kind::Shift:
        if (const FieldRef flat = AnchoredPosition(*m_Object)) {
            flat.As<engine::Vector2>() = engine::Vector2(m_RestPose.position) + engine::Vector2(value);
            ++Transform::changes;
        } else
            transform.SetLocalPosition(m_RestPose.position + Vector3(value));
        break;
    case Kind::Turn: // a single number rotates a rectangle in its plane, and other objects about the vertical axis
        if (count == 1)
            transform.SetLocalRotation(m_RestPose.rotation * (AnchoredPosition(*m_Object) ? Euler(0, 0, value.x) : Euler(0, value.x, 0)));
        else
            transform.SetLocalRotation(m_RestPose.rotation * Euler(Vector3(value)));
        break;
    case Kind::Scale:
        transform.SetLocalScale(m_RestPose.scale * (count == 1   ? Vector3(value.x)
                                                    : count == 2 ? Vector3(value.x, value.y, 1)
                                                                 : Vector3(value)));
        break;
    case Kind::Active:
        m_Object->SetActive(value.x > .5f);
        break;
    case Kind::Number:
        m_Field.SetNumber(value.x);
        break;
    case Kind::Vector2:
        m_Field.As<engine::Vector2>() = engine::Vector2(value);
        ++Transform::changes;
        break;
    case Kind::Vector3:
        m_Field.As<engine::Vector3>() = Vector3(value);
        break;
    case Kind::Alpha:
        m_Field.As<engine::Color>().a = value.x;
        break;
    case Kind::Vector4:
    case Kind::Color:
        std::memcpy(m_Field.address, &value, sizeof value);
        break;
    case Kind::None:
    case Kind::Asset:
        break;
    }
}

void AnimatedValue::Write(std::string_view asset) const
{
    if (*this && m_Component && m_Kind == Kind::Asset)
        m_Field.type->set(m_Field.address, asset == "none" ? nullptr : Resources::Load(m_Field.type->target(), asset));
}
}
