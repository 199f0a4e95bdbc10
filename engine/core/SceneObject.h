#pragma once
#include "Component.h"
#include "Log.h"
#include "Transform.h"

namespace engine {
namespace detail {
// A dynamic_cast that caches the offset of T for each component class, so that searching thousands of objects is fast.
template<class T>
T* CastTo(Component& component)
{
    if constexpr (std::is_same_v<T, Component>)
        return &component;
    else {
        constexpr ptrdiff_t unknown = std::numeric_limits<ptrdiff_t>::max(), none = unknown - 1;
        static std::vector<ptrdiff_t> offsets;
        const size_t number = component.type.number;
        if (number >= offsets.size())
            offsets.resize(number + 64, unknown);
        ptrdiff_t& offset = offsets[number];
        if (offset == unknown) {
            T* found = dynamic_cast<T*>(&component);
            offset = found ? reinterpret_cast<char*>(found) - reinterpret_cast<char*>(&component) : none;
        }
        return offset == none ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(&component) + offset);
    }
}
}

// An object in the scene: a name, a position in the tree, and components that define what it does.
// Searches include the object itself, run depth first, find by class, base class or interface, and skip inactive objects unless
// `inactiveToo` is true.
class SceneObject : public Object {
public:
    std::string name, tag;
    int layer = 0;
    bool outlivesParent = false; // for pooled effects: becomes a root object when its parent is destroyed

    Transform& transform() const { return *m_Transform; }
    void SetActive(bool active);
    bool OwnActive() const { return m_IsActive; }       // ignores its parents
    bool IsActive() const;                              // it and all its parents
    bool IsDestroyed() const;                           // `Destroy` was called for it or a parent; it exists until the frame ends
    bool OwnDestroyed() const { return m_IsDestroyed; } // ignores its parents
    bool IsInScene() const { return m_IsInScene; }      // false: part of a template or of a scene in preparation, so no hooks run
    void SurviveScenes();     // makes it a root object with the same world pose, and keeps it when the scene changes
    std::string Path() const; // "Room/Couch/Cushion", for messages

    template<class T>
    Ref<T> Add()
    {
        return static_cast<T*>(&Add(ComponentType::Of<T>()));
    }
    Component& Add(const ComponentType& type); // a Rectangle replaces the Transform

    template<class T>
    Ref<T> Get() const
    {
        for (Component* component : m_Components)
            if (T* found = detail::CastTo<T>(*component))
                return found;
        return {};
    }
    template<class T>
    Ref<T> GetOrAdd()
    {
        Ref<T> found = Get<T>();
        return found ? found : Add<T>();
    }
    template<class T>
    std::vector<Ref<T>> GetAll() const
    {
        std::vector<Ref<T>> all;
        for (Component* component : m_Components)
            if (T* found = detail::CastTo<T>(*component))
                all.push_back(found);
        return all;
    }
    template<class T>
    Ref<T> InParents(bool inactiveToo = false) const
    {
        for (const SceneObject* at = this; at; at = at->m_Parent)
            if (inactiveToo || at->IsActive())
                if (Ref<T> found = at->Get<T>())
                    return found;
        return {};
    }
    template<class T>
    std::vector<Ref<T>> AllInParents(bool inactiveToo = false) const
    {
        std::vector<Ref<T>> all;
        for (const SceneObject* at = this; at; at = at->m_Parent)
            if (inactiveToo || at->IsActive())
                for (Ref<T> found : at->GetAll<T>())
                    all.push_back(found);
        return all;
    }
    template<class T>
    Ref<T> InChildren(bool inactiveToo = false) const
    {
        Ref<T> result;
        Walk(inactiveToo, [&](SceneObject& at) { return !(result = at.Get<T>()); });
        return result;
    }
    template<class T>
    std::vector<Ref<T>> AllInChildren(bool inactiveToo = false) const
    {
        std::vector<Ref<T>> all;
        Walk(inactiveToo, [&](SceneObject& at) {
            for (Component* component : at.m_Components)
                if (T* found = detail::CastTo<T>(*component))
                    all.push_back(found);
            return true;
        });
        return all;
    }

    // Visits this object and everything below it, depth first, until `visit` returns false.
    bool Walk(bool inactiveToo, const std::function<bool(SceneObject&)>& visit) const;

    std::span<Component* const> Components() const { return m_Components; }
    std::span<SceneObject* const> Children() const { return m_Children; }
    SceneObject* Parent() const { return m_Parent; }

    // Starts a tree outside the scene, in which no hook runs before `Wake` or `SwitchScene`. `New` can add objects to such a tree, too.
    static SceneObject& MakeDormant(std::string name, SceneObject* parent = nullptr);
    void RemoveDormant(Component& component); // only in such a dormant tree; in the scene, use `Destroy`

    SceneObject(std::string name, SceneObject* parent, bool isInScene);
    ~SceneObject() override;

private:
    friend class Component;
    friend class Transform;
    friend struct Lifecycle;
    friend void Destroy(Ref<Object> target, float afterSeconds);

    std::vector<Component*> m_Components; // the Transform is always first
    std::vector<SceneObject*> m_Children;
    SceneObject* m_Parent = nullptr;
    Transform* m_Transform = nullptr;
    bool m_IsActive = true, m_IsInScene = false, m_IsDestroyed = false, m_SurvivesScenes = false;
    bool m_IsDying = false; // destruction has begun
};

// The root objects of the scene, in order. Those that survive a scene change keep their order.
std::span<SceneObject* const> SceneRoots();

// Creates a scene object (name, parent) or an asset. Create components with `SceneObject::Add`.
template<class T, class... Args>
    requires(!std::is_same_v<T, SceneObject>)
Ref<T> New(Args&&... args)
{
    static_assert(!std::is_base_of_v<Component, T>, "create components with SceneObject::Add");
    return new T(std::forward<Args>(args)...);
}
Ref<SceneObject> NewSceneObject(std::string name, Ref<Transform> parent = {});
template<class T>
    requires std::is_same_v<T, SceneObject>
Ref<T> New(std::string name, Ref<Transform> parent = {})
{
    return NewSceneObject(std::move(name), parent);
}

// The first T in the scene, or all of them, in tree order.
template<class T>
Ref<T> Find(bool inactiveToo = false)
{
    for (SceneObject* root : std::vector<SceneObject*>(SceneRoots().begin(), SceneRoots().end()))
        if (Ref<T> found = root->InChildren<T>(inactiveToo))
            return found;
    return {};
}
template<class T>
std::vector<Ref<T>> FindAll(bool inactiveToo = false)
{
    std::vector<Ref<T>> all;
    for (SceneObject* root : SceneRoots())
        for (Ref<T> found : root->AllInChildren<T>(inactiveToo))
            all.push_back(found);
    return all;
}
Ref<SceneObject> FindByTag(std::string_view tag);

// Destroys the target at the end of this frame, or after some seconds of game time. Refuses templates and assets from files.
void Destroy(Ref<Object> target, float afterSeconds = 0);
}
