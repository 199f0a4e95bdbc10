#pragma once
#include "engine/data/Registry.h"

namespace engine {
// Touch, mouse, gamepad and keyboard input since the last frame. Filled by platform/ before each frame, or by a test.
struct InputFrame {
    enum class Change { Down, Move, Up };
    struct Pointer {
        Change change;
        int id = 0;
        Vector2 position; // in pixels of the frame, y down, as returned by Display::FromWindow
    };
    std::vector<Pointer> pointers;       // in chronological order
    float wheel = 0;                     // notches, up is positive
    Vector2 move{0};                     // stick, D-pad or arrow keys
    bool submit = false, cancel = false; // pressed since the last frame

    std::string typed;                  // '\b' deletes the last letter, '\n' ends editing
    std::optional<std::string> newText; // replaces the whole text, because phone keyboards also correct earlier words
};

// Event data for handlers. All of these are plain values, so they can be passed on in other events.
struct ControlEvent {
    bool used = false; // a handler has acted on it, so nothing else needs to
};
struct PointerEvent : ControlEvent {
    int id = 0;
    Vector2 position;         // in pixels of the frame, y up
    Ref<SceneObject> pressed; // the object that received the press
};
struct MoveEvent : ControlEvent {
    enum class Direction { Up, Down, Left, Right } direction = Direction::Up;
};

// A component receives events by deriving from these classes, even if it is not interactable: buttons check that themselves.
struct PointerDownHandler {
    virtual void OnPointerDown(PointerEvent&) = 0;
};
struct PointerUpHandler {
    virtual void OnPointerUp(PointerEvent&) = 0;
}; // even if the finger is no longer over the object
struct ClickHandler {
    virtual void OnClick(PointerEvent&) = 0;
}; // pressed and released over the same object
struct DragBeginHandler {
    virtual void OnDragBegin(PointerEvent&) = 0;
};
struct DragHandler {
    virtual void OnDrag(PointerEvent&) = 0;
};
struct DragEndHandler {
    virtual void OnDragEnd(PointerEvent&) = 0;
};
struct SelectHandler {
    virtual void OnSelect(ControlEvent&) = 0;
};
struct DeselectHandler {
    virtual void OnDeselect(ControlEvent&) = 0;
};
struct UpdateSelectedHandler {
    virtual void OnUpdateSelected(ControlEvent&) = 0;
}; // every frame, before Move and Submit
struct MoveHandler {
    virtual void OnMove(MoveEvent&) = 0;
};
struct SubmitHandler {
    virtual void OnSubmit(ControlEvent&) = 0;
};
struct CancelHandler {
    virtual void OnCancel(ControlEvent&) = 0;
};

// Holds the selection and dispatches input events. A scene has one; without it, nothing can be pressed.
class EventSystem : public Component {
public:
    static inline InputFrame input;
    static void Update(); // called once a frame, before all frame hooks; clears `input`

    bool sendNavigationEvents = true;

    // Null once the selected object is destroyed. An inactive object stays selected until the selection is changed or cleared.
    Ref<SceneObject> Selected() const { return m_Selected; }
    void Select(Ref<SceneObject> object);                  // inside a select or deselect handler, it takes effect afterwards
    bool ShowsSelection() const { return !m_IsByPointer; } // false after a press: a finger needs no selection ring
    void ShowSelection() { m_IsByPointer = false; }        // until the next press
    static Ref<EventSystem> Current();

    // The topmost object at this position that blocks the pointer. In pixels of the frame, y up.
    static Ref<SceneObject> ObjectAt(Vector2 position);

    // Calls every component of the object that has this handler. An error ends only the handler that caused it.
    // Returns false if no component has it.
    template<class Handler, class Event>
    static bool Send(SceneObject& object, void (Handler::*call)(Event&), Event& event)
    {
        bool any = false;
        for (const Ref<Handler>& handler : object.GetAll<Handler>())
            if (handler) { // an earlier one may have destroyed it
                any = true;
                Guard(dynamic_cast<Object*>(handler.Get()), "event", [&] { (handler.Get()->*call)(event); });
            }
        return any;
    }

private:
    friend class InputModule;

    Ref<SceneObject> m_Selected, m_Next;
    bool m_IsSelecting = false, m_HasNext = false, m_IsByPointer = false;

    CLASS(EventSystem, Component, sendNavigationEvents)
};

// Turns the frame's input into events. Belongs on the EventSystem's object. Subclasses can override Process and call the same parts.
class InputModule : public Component {
public:
    float horizontal = 0, vertical = 0; // direction of the stick, D-pad or arrow keys
    float repeatDelay = .5f;            // seconds until a held direction repeats
    float actionsPerSecond = 10;        // repeat rate after that

    virtual void Process();
    // These three return true if the input was used.
    bool SendUpdateToSelected();
    bool SendMove();
    bool SendSubmitOrCancel();
    void ProcessPointers();

private:
    void Press(const PointerEvent& finger);
    void Move(const PointerEvent& finger);
    void Release(const PointerEvent& finger);
    void SendRelease(PointerEvent event); // sends the release to the pressed object
    static float UnitsToPixels();

    std::optional<int> m_Finger; // the finger being tracked; while it presses something, others are ignored
    Vector2 m_PressedAt{0}, m_LastAt{0};
    Ref<SceneObject> m_Hit, m_Pressed, m_Dragged;
    bool m_IsDragging = false, m_CanClick = false;
    struct {
        Ref<SceneObject> object;
        Vector2 place{0};
        double time = -1; // of Time::real
    } m_LastClick;
    bool m_IsSecondTap = false; // of a double tap: it must not press what the first tap has just opened
    int m_LastDirection = -1;
    double m_NextMove = 0;

    CLASS(InputModule, Component, repeatDelay, actionsPerSecond)
};
}
