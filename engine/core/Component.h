#pragma once
#include "Callback.h"
#include "Maths.h"
#include "Routine.h"

namespace engine {
class Collider;
class Component;
class SceneObject;
class Transform;
struct Contact;

// Where a particle hit something.
struct ParticleHit {
    Vector3 point, normal;
};

// What the engine must know of a component's class: which hooks it has, in which order they come, and how to make one.
struct ComponentType {
    const std::type_info* info;
    int number; // small and dense, for look-ups
    int order;  // among step, frame and after-frame hooks
    bool firstFrame, physicsStep, frame, afterFrame;
    Component* (*make)();         // null for abstract ones; SceneObject::Add calls it
    mutable uint8_t flatPart = 0; // what it is to the interface, which walks thousands each frame

    template<class T>
    static const ComponentType& Of();

private:
    static int NextNumber();
};

// Behaviour of a scene object. Constructors touch nothing but their own object: it may be made long before it lives.
class Component : public Object {
public:
    // When its hooks come in each frame: after those of all classes with a lower order.
    enum Step {
        BeforeOthers = -100, // they ask it in the same frame
        WithOthers = 0,
        AllHaveMoved = 100,         // cameras look, ragdolls show their bodies
        CharactersAreShown = 150,   // … and may be shown in other places
        CharactersAreInPlace = 200, // arms reach for things, whoever is nearer hides the others
        CamerasAreInPlace = 300,    // what follows somebody on the screen
        AllIsInPlace = 400,         // what is drawn from where all are: trails, fur, transitions
        WidgetsAreInPlace = 410
    };
    static constexpr int order = WithOthers;

    SceneObject* const object; // lives as long as the component
    const ComponentType& type;
    const char* label = nullptr; // tells several of one class apart in files: "hands" in `BoxCollider.hands`

    Component();
    ~Component() override;

    Transform& transform() const;
    bool IsEnabled() const { return m_IsEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const; // it lives, and its hooks are called

    // Hooks. A disabled component gets no first-frame, step, frame and after-frame hooks; all others go on.
    virtual void OnCreate() {} // once, when the object is first active, inside the call that made or activated it
    virtual void OnEnable() {}
    virtual void OnFirstFrame() {} // before the first of the hooks below; callers have set the fields by then
    virtual void OnPhysicsStep() {}
    virtual void OnFrame() {}
    virtual void OnAfterFrame() {}
    virtual void OnDisable() {}

    virtual void OnContactStart(const Contact&) {}
    virtual void OnContactStay(const Contact&) {}
    virtual void OnContactEnd(const Contact&) {}
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}
    virtual void OnBecameVisible() {}
    virtual void OnBecameInvisible() {}
    virtual void OnParticleHits(SceneObject& other, std::span<const ParticleHit> hits) {}

    // The first stretch runs inside the call. It ends when this component is destroyed or its object becomes inactive.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutines();
    void CallLater(float seconds, Callback<void()> call, float every = 0); // game time; reaches inactive objects too
    void CancelCalls();

    int routineCount = 0; // of those that run; kept by them

private:
    friend class SceneObject;
    friend struct Life;

    bool m_IsEnabled = true;
    bool m_WasCreated = false, m_WasStarted = false; // OnCreate, OnFirstFrame
    bool m_IsOn = false;                             // between OnEnable and OnDisable
    bool m_IsDying = false;
};

// Some classes have a field of their own called `order`: a canvas says by it what lies on top.
template<class T>
constexpr int OrderOf()
{
    if constexpr (requires { std::integral_constant<int, T::order>(); })
        return T::order;
    else
        return Component::order;
}

template<class T>
const ComponentType& ComponentType::Of()
{
    // A class that overrides no hook still has Component's own member pointer type for it.
    static const ComponentType type{
        &typeid(T),
        NextNumber(),
        OrderOf<T>(),
        !std::is_same_v<decltype(&T::OnFirstFrame), void (Component::*)()>,
        !std::is_same_v<decltype(&T::OnPhysicsStep), void (Component::*)()>,
        !std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>,
        !std::is_same_v<decltype(&T::OnAfterFrame), void (Component::*)()>,
        [] {
            if constexpr (std::is_abstract_v<T>)
                return static_cast<Component* (*)()>(nullptr);
            else
                return static_cast<Component* (*)()>([]() -> Component* { return new T; });
        }(),
    };
    return type;
}
}
