#include "Transform.h"
#include "Frame.h"

namespace engine {
const Transform::World& Transform::WorldPose() const
{
    if (m_IsWorldCached)
        return m_World;
    if (!CanCacheWorldPose())
        if (const auto own = OwnWorldMatrix()) {
            m_World = {*own, Quaternion(1, 0, 0, 0)};
            return m_World;
        }
    const SceneObject* parent = object->Parent();
    const Matrix4 local = glm::translate(Matrix4(1), LayoutPosition()) * glm::mat4_cast(m_Rotation) * glm::scale(Matrix4(1), m_Scale);
    bool isParentCached = true;
    if (parent) {
        const World& above = parent->transform().WorldPose();
        isParentCached = parent->transform().m_IsWorldCached;
        m_World.matrix = above.matrix * local;
        m_World.rotation = above.rotation * m_Rotation;
    } else {
        m_World.matrix = local;
        m_World.rotation = m_Rotation;
    }
    m_IsWorldCached = isParentCached && CanCacheWorldPose();
    return m_World;
}

void Transform::Changed()
{
    ++changes;
    const auto forget = [](const auto& self, const SceneObject& at) -> void {
        if (!at.transform().m_IsWorldCached) // then its children have no cached pose either
            return;
        at.transform().m_IsWorldCached = false;
        for (const SceneObject* child : at.Children())
            self(self, *child);
    };
    forget(forget, *object);
}

const Matrix4& Transform::ToWorld() const { return WorldPose().matrix; }
Vector3 Transform::Position() const { return Vector3(WorldPose().matrix[3]); }
Quaternion Transform::Rotation() const { return WorldPose().rotation; }
Vector3 Transform::EulerAngles() const { return engine::EulerAngles(Rotation()); }
Vector3 Transform::LocalPosition() const { return LayoutPosition(); }
Vector3 Transform::LocalEulerAngles() const { return engine::EulerAngles(m_Rotation); }

Vector3 Transform::WorldScale() const
{
    const World& world = WorldPose();
    const glm::mat3 unturned = glm::mat3_cast(glm::conjugate(world.rotation)) * glm::mat3(world.matrix);
    return {unturned[0][0], unturned[1][1], unturned[2][2]};
}

void Transform::SetLocalPosition(Vector3 position)
{
    m_Position = position;
    Changed();
}
void Transform::SetLocalRotation(Quaternion rotation)
{
    m_Rotation = rotation;
    Changed();
}
void Transform::SetLocalScale(Vector3 scale)
{
    m_Scale = scale;
    Changed();
}
void Transform::SetLocalEulerAngles(Vector3 degrees) { SetLocalRotation(Euler(degrees)); }
void Transform::SetEulerAngles(Vector3 degrees) { SetRotation(Euler(degrees)); }

void Transform::SetPosition(Vector3 position)
{
    const SceneObject* parent = object->Parent();
    SetLocalPosition(parent ? parent->transform().ToLocalPoint(position) : position);
}
void Transform::SetRotation(Quaternion rotation)
{
    const SceneObject* parent = object->Parent();
    SetLocalRotation(parent ? glm::normalize(glm::conjugate(parent->transform().Rotation()) * rotation) : rotation);
}
void Transform::CopyLocalPose(const Transform& from)
{
    m_Position = from.m_Position;
    m_Rotation = from.m_Rotation;
    m_Scale = from.m_Scale;
    Changed();
}
void Transform::LookAt(Vector3 point, Vector3 up) { SetRotation(LookRotation(point - Position(), up, Rotation())); }
void Transform::Rotate(Vector3 degrees, bool aboutOwnAxes)
{
    if (aboutOwnAxes)
        SetLocalRotation(glm::normalize(m_Rotation * Euler(degrees)));
    else
        SetRotation(glm::normalize(Euler(degrees) * Rotation()));
}

Vector3 Transform::ToWorldPoint(Vector3 local) const { return Vector3(ToWorld() * Vector4(local, 1)); }
Vector3 Transform::ToWorldDirection(Vector3 local) const { return Rotation() * local; }
Vector3 Transform::ToWorldVector(Vector3 local) const { return glm::mat3(ToWorld()) * local; }
Vector3 Transform::ToLocalDirection(Vector3 world) const { return glm::conjugate(Rotation()) * world; }

// A matrix with a scale of 0 has no inverse: returns the identity instead.
static glm::mat3 Inverse(const Matrix4& matrix)
{
    const glm::mat3 turned(matrix);
    return std::abs(glm::determinant(turned)) > 1e-20f ? glm::inverse(turned) : glm::mat3(1);
}
Vector3 Transform::ToLocalPoint(Vector3 world) const { return Inverse(ToWorld()) * (world - Position()); }
Vector3 Transform::ToLocalVector(Vector3 world) const { return Inverse(ToWorld()) * world; }

Ref<Transform> Transform::Parent() const { return object->m_Parent ? object->m_Parent->m_Transform : nullptr; }
Ref<Transform> Transform::Root() const
{
    const SceneObject* at = object;
    while (at->m_Parent)
        at = at->m_Parent;
    return at->m_Transform;
}
Ref<Transform> Transform::Child(int index) const
{
    return index >= 0 && index < ChildCount() ? object->m_Children[index]->m_Transform : nullptr;
}
int Transform::ChildCount() const { return object->m_Children.size(); }
std::vector<Ref<Transform>> Transform::Children() const
{
    std::vector<Ref<Transform>> all;
    for (const SceneObject* child : object->m_Children)
        all.push_back(child->m_Transform);
    return all;
}

Ref<Transform> Transform::Find(std::string_view path) const
{
    const size_t slash = path.find('/');
    for (const SceneObject* child : object->m_Children)
        if (child->name == path.substr(0, slash)) {
            if (slash == path.npos)
                return child->m_Transform;
            if (Ref<Transform> found = child->transform().Find(path.substr(slash + 1)))
                return found;
        }
    return {};
}

bool Transform::IsBelow(const Transform& other) const
{
    for (const SceneObject* at = object; at; at = at->m_Parent)
        if (at == other.object)
            return true;
    return false;
}

int Transform::SiblingIndex() const
{
    const auto siblings = object->m_Parent ? object->m_Parent->Children() : SceneRoots();
    return std::find(siblings.begin(), siblings.end(), object) - siblings.begin();
}

void Transform::SetSiblingIndex(int index)
{
    SceneObject* parent = object->m_Parent;
    if (!parent && !object->IsInScene())
        return;
    Lifecycle::Detach(*object);
    Lifecycle::Attach(*object, parent, std::max(0, index));
    Changed(); // layout rows and columns depend on the order of siblings
}

void Transform::SetParent(Ref<Transform> parent, bool keepWorldPose)
{
    SceneObject* target = parent ? parent->object : nullptr;
    if (target == object->m_Parent)
        return;
    if (target && target->transform().IsBelow(*this))
        throw Error("'" + object->name + "' cannot become a child of itself or of an object below it");
    // Once destruction has begun, an object can no longer change its parent or get new children.
    if (object->m_IsDying || (target && target->m_IsDying))
        return;

    const Vector3 position = Position(), scale = WorldScale();
    const Quaternion rotation = Rotation();
    const Vector2 size = RectangleSize();
    const bool wasActive = object->IsInScene() && object->IsActive();

    Lifecycle::Detach(*object);
    Lifecycle::Attach(*object, target);
    ++parentChanges;
    if (keepWorldPose) {
        m_Rotation = target ? glm::normalize(glm::conjugate(target->transform().Rotation()) * rotation) : rotation;
        const Vector3 above = target ? target->transform().WorldScale() : Vector3(1);
        for (int i = 0; i < 3; ++i)
            m_Scale[i] = std::abs(above[i]) > 1e-12f ? scale[i] / above[i] : scale[i];
        SetRectangleSize(size);
        SetPosition(position);
    }
    Changed();

    if (target && target->IsInScene() && !object->IsInScene())
        Lifecycle::AddToScene(*object);
    const bool isActive = object->IsInScene() && object->IsActive();
    if (isActive && !wasActive)
        Lifecycle::Activate(*object);
    else if (!isActive && wasActive)
        Lifecycle::Deactivate(*object);
}
}
