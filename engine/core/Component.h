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

// What the engine knows about a component class: which hooks it overrides, in which order they run, and how to create an instance.
struct ComponentType {
    const std::type_info* info;
    int number; // consecutive, for use as an array index
    int order;  // of the step, frame and after-frame hooks: lower ones run first
    bool firstFrame, physicsStep, frame, afterFrame;
    Component* (*make)();       // null for abstract classes; called by SceneObject::Add
    mutable uint8_t uiPart = 0; // set and used only by Canvas: the kind of UI component, needed thousands of times a frame

    template<class T>
    static const ComponentType& Of();

private:
    static int NextNumber();
};

// Behaviour of a scene object. A constructor must not touch other objects, as it may run long before the component is in the scene.
class Component : public Object {
public:
    // When the hooks of a class run in each frame: after those of all classes with a lower order.
    enum Step {
        BeforeOthers = -100, // other components use its results in the same frame
        WithOthers = 0,
        AllHaveMoved = 100,         // cameras aim, ragdolls pose their characters
        CharactersAreShown = 150,   // characters may be drawn away from their physics bodies
        CharactersAreInPlace = 200, // arms reach for things, overlapping characters are sorted by depth
        CamerasAreInPlace = 300,    // widgets follow characters on the screen
        AllIsInPlace = 400,         // effects that depend on final positions: trails, fur, transitions
        WidgetsAreInPlace = 410
    };
    static constexpr int order = WithOthers;

    SceneObject* const object; // lives as long as the component
    const ComponentType& type;
    const char* label = nullptr; // distinguishes components of the same class in files: "hands" in `BoxCollider.hands`

    Component();
    ~Component() override;

    Transform& transform() const;
    bool IsEnabled() const { return m_IsEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const; // it is in the scene, and its hooks are called

    // Hooks. On a disabled component, the first-frame, step, frame and after-frame hooks are not called; all others are.
    virtual void OnCreate() {} // once, when the object is first active, inside the call that created or activated it
    virtual void OnEnable() {}
    virtual void OnFirstFrame() {} // before the first call of the hooks below; the creator has set the fields by then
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

    // Runs the routine up to its first wait, then returns. It is stopped when this component is destroyed or its object becomes inactive.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutines();
    // Calls once after `seconds` of game time, then again every `every` seconds unless that is 0. It also calls when the object is
    // inactive.
    void CallLater(float seconds, Callback<void()> call, float every = 0);
    void CancelCalls();

    int routineCount = 0; // running routines; updated by the routines themselves

private:
    friend class SceneObject;
    friend struct Lifecycle;

    bool m_IsEnabled = true;
    bool m_WasCreated = false, m_WasStarted = false; // OnCreate was called; OnFirstFrame was called
    bool m_IsOn = false;                             // between OnEnable and OnDisable
    bool m_IsDying = false;
};

// The constant `order` of a component class. Classes with an unrelated field of that name, such as a canvas's draw order, get the default.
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
    // T has a hook if the member pointer (`&T::OnFrame` and so on) belongs to another class than Component.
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
