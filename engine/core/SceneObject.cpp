#include "SceneObject.h"
#include "Frame.h"

namespace engine {
SceneObject::SceneObject(std::string name, SceneObject* parent, bool isInScene) : name(std::move(name)), m_IsInScene(isInScene)
{
    Lifecycle::Attach(*this, parent);
    Add(ComponentType::Of<Transform>());
}

SceneObject::~SceneObject()
{
    while (!m_Children.empty())
        delete m_Children.back();
    Lifecycle::Detach(*this);
    for (size_t i = m_Components.size(); i-- > 0;)
        delete m_Components[i];
}

SceneObject& SceneObject::MakeDormant(std::string name, SceneObject* parent)
{
    return *new SceneObject(std::move(name), parent, parent && parent->m_IsInScene);
}

void SceneObject::RemoveDormant(Component& component)
{
    if (m_IsInScene || &component == m_Transform)
        throw Error("a Transform cannot be removed, and a component in the scene only with Destroy");
    if (std::erase(m_Components, &component))
        delete &component;
}

Ref<SceneObject> NewSceneObject(std::string name, Ref<Transform> parent)
{
    return new SceneObject(std::move(name), parent ? parent->object : nullptr, parent ? parent->object->IsInScene() : true);
}

bool SceneObject::IsActive() const
{
    for (const SceneObject* at = this; at; at = at->m_Parent)
        if (!at->m_IsActive)
            return false;
    return true;
}

bool SceneObject::IsDestroyed() const
{
    for (const SceneObject* at = this; at; at = at->m_Parent)
        if (at->m_IsDestroyed)
            return true;
    return false;
}

void SceneObject::SetActive(bool active)
{
    if (active == m_IsActive)
        return;
    m_IsActive = active;
    ++Transform::changes; // layout rows and columns skip inactive objects
    if (!m_IsInScene || (m_Parent && !m_Parent->IsActive()))
        return;
    if (active)
        Lifecycle::Activate(*this);
    else
        Lifecycle::Deactivate(*this);
}

void SceneObject::SurviveScenes()
{
    if (m_Parent)
        m_Transform->SetParent(nullptr);
    m_SurvivesScenes = true;
}

std::string SceneObject::Path() const { return m_Parent ? m_Parent->Path() + "/" + name : name; }

bool SceneObject::Walk(bool inactiveToo, const std::function<bool(SceneObject&)>& visit) const
{
    if (!inactiveToo && !IsActive())
        return true;
    const auto walk = [&](const auto& self, const SceneObject& at) -> bool {
        if (!visit(const_cast<SceneObject&>(at)))
            return false;
        for (size_t i = 0; i < at.m_Children.size(); ++i)
            if ((inactiveToo || at.m_Children[i]->m_IsActive) && !self(self, *at.m_Children[i]))
                return false;
        return true;
    };
    return walk(walk, *this);
}

Ref<SceneObject> FindByTag(std::string_view tag)
{
    Ref<SceneObject> found;
    for (SceneObject* root : SceneRoots())
        if (!root->Walk(false, [&](SceneObject& at) { return at.tag == tag ? (found = at, false) : true; }))
            break;
    return found;
}

// Read by the constructor of the component that is being created.
struct Creation {
    SceneObject* object = nullptr;
    const ComponentType* type = nullptr;
};
static Creation creation;

static SceneObject* ObjectOfNewComponent()
{
    if (!creation.object)
        throw Error("components must be created by SceneObject::Add");
    return creation.object;
}

Component::Component() : object(ObjectOfNewComponent()), type(*creation.type) { creation = {}; }
Component::~Component() = default;

int ComponentType::NextNumber()
{
    static int next = 0;
    return next++;
}

Component& SceneObject::Add(const ComponentType& type)
{
    if (!type.make)
        throw Error("a component of an abstract class cannot be added to '" + name + "'");
    creation = {this, &type};
    Component* component;
    try {
        component = type.make();
    } catch (...) {
        creation = {};
        throw;
    }
    if (auto transform = dynamic_cast<Transform*>(component)) {
        if (m_Transform) { // a Rectangle replaces the plain Transform and takes over its pose
            transform->m_Position = m_Transform->m_Position;
            transform->m_Rotation = m_Transform->m_Rotation;
            transform->m_Scale = m_Transform->m_Scale;
            m_Transform->Changed();
            delete m_Transform;
            m_Components.erase(m_Components.begin());
        }
        m_Transform = transform;
        m_Components.insert(m_Components.begin(), transform);
    } else
        m_Components.push_back(component);
    if (m_IsInScene && IsActive()) {
        Lifecycle::Create(*component);
        if (component->m_IsEnabled && IsActive())
            Lifecycle::Enable(*component);
    }
    return *component;
}

Transform& Component::transform() const { return object->transform(); }

bool Component::IsActiveAndEnabled() const { return m_IsOn; }

void Component::SetEnabled(bool enabled)
{
    if (enabled == m_IsEnabled)
        return;
    m_IsEnabled = enabled;
    if (!object->m_IsInScene || !m_WasCreated || !object->IsActive())
        return;
    if (enabled)
        Lifecycle::Enable(*this);
    else
        Lifecycle::Disable(*this);
}
}
