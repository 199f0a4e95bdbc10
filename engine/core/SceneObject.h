#pragma once
#include "Component.h"
#include "Log.h"
#include "Transform.h"

namespace engine {
namespace detail {
// Where a T begins in a component of each class, found out once: a look-up through thousands of objects costs no casts.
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

// A thing in the scene: a name, a place in the tree, and components that make it what it is.
// Look-ups include the object itself, go depth first, find by class, base class or interface, and skip inactive objects unless told
// otherwise.
class SceneObject : public Object {
public:
    std::string name, tag;
    int layer = 0;
    bool outlivesParent = false; // pooled effects: leaves a dying parent for the top

    Transform& transform() const { return *m_Transform; }
    void SetActive(bool active);
    bool OwnActive() const { return m_IsActive; }
    bool IsActive() const;    // with all above it
    bool IsDestroyed() const; // asked for, here or above, but still there until the frame ends
    bool OwnDestroyed() const { return m_IsDestroyed; }
    bool IsAlive() const { return m_IsAlive; } // false: a template or a scene that is being prepared; no hook runs on it
    void SurviveScenes();                      // takes it to the top, keeping its place
    std::string Path() const;                  // "Room/Couch/Cushion", for messages

    template<class T>
    Ref<T> Add()
    {
        return static_cast<T*>(&Add(ComponentType::Of<T>()));
    }
    Component& Add(const ComponentType& type); // a Rectangle takes the place of the Transform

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

    // Everything from here down, depth first, until `visit` says false.
    bool Walk(bool inactiveToo, const std::function<bool(SceneObject&)>& visit) const;

    std::span<Component* const> Components() const { return m_Components; }
    std::span<SceneObject* const> Children() const { return m_Children; }
    SceneObject* Parent() const { return m_Parent; }

    // A tree that is built in silence: no hook runs before Wake. Parts of such a tree and of living ones are made by New.
    static SceneObject& MakeSilent(std::string name, SceneObject* parent = nullptr);
    void RemoveSilent(Component& component); // from such a tree; living ones go by Destroy

    SceneObject(std::string name, SceneObject* parent, bool isAlive);
    ~SceneObject() override;

private:
    friend class Component;
    friend class Transform;
    friend struct Life;
    friend void Destroy(Ref<Object> target, float afterSeconds);

    std::vector<Component*> m_Components; // the Transform first
    std::vector<SceneObject*> m_Children;
    SceneObject* m_Parent = nullptr;
    Transform* m_Transform = nullptr;
    bool m_IsActive = true, m_IsAlive = false, m_IsDestroyed = false, m_SurvivesScenes = false;
    bool m_IsDying = false; // destruction has begun
};

// The tops of the scene, in order: those that survive scenes keep their place among them.
std::span<SceneObject* const> SceneRoots();

// A scene object (name, parent) or an asset made by code; components come by Add.
template<class T, class... Args>
    requires(!std::is_same_v<T, SceneObject>)
Ref<T> New(Args&&... args)
{
    static_assert(!std::is_base_of_v<Component, T>, "components come by Add");
    return new T(std::forward<Args>(args)...);
}
Ref<SceneObject> NewSceneObject(std::string name, Ref<Transform> parent = {});
template<class T>
    requires std::is_same_v<T, SceneObject>
Ref<T> New(std::string name, Ref<Transform> parent = {})
{
    return NewSceneObject(std::move(name), parent);
}

// The first in the scene, or all, in the order of the tree.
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

// At the end of this frame, or of a later one (game time). What came from a file refuses.
void Destroy(Ref<Object> target, float afterSeconds = 0);
}
