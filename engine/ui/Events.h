#pragma once
#include "engine/data/Registry.h"

namespace engine {
// What a finger, the pad and the keyboard did since the last frame. Filled by platform/ before each frame, or by a test.
struct InputFrame {
    enum class Change { Down, Move, Up };
    struct Pointer {
        Change change;
        int id = 0;
        Vector2 position; // on the picture, y down: as Display::FromWindow gives it
    };
    std::vector<Pointer> pointers;       // in the order in which it happened
    float wheel = 0;                     // notches, up is positive
    Vector2 move{0};                     // stick, cross or arrows
    bool submit = false, cancel = false; // went down

    std::string typed;                  // '\b' takes the last letter away, '\n' ends the editing
    std::optional<std::string> newText; // phone keyboards correct words: they hand over the whole text
};

// What handlers are told. All of them are values, so that they can travel on in other events.
struct ControlEvent {
    bool used = false; // nobody else needs to act on it
};
struct PointerEvent : ControlEvent {
    int id = 0;
    Vector2 position;         // on the picture, y up
    Ref<SceneObject> pressed; // that got the press
};
struct MoveEvent : ControlEvent {
    enum class Direction { Up, Down, Left, Right } direction = Direction::Up;
};

// Any component takes part by deriving from one of these. Interactable or not: buttons decide for themselves.
struct PointerDownHandler {
    virtual void OnPointerDown(PointerEvent&) = 0;
};
struct PointerUpHandler {
    virtual void OnPointerUp(PointerEvent&) = 0;
}; // wherever the finger is by then
struct ClickHandler {
    virtual void OnClick(PointerEvent&) = 0;
}; // released over what was pressed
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

// The selection, and where events come in. One in the scene; without any, nothing can be pressed.
class EventSystem : public Component {
public:
    static inline InputFrame input;
    static void Update(); // once a frame, before all frame hooks; uses the input up

    bool sendNavigationEvents = true;

    // A destroyed selection reads as none; an inactive one stays until somebody clears it.
    Ref<SceneObject> Selected() const { return m_Selected; }
    void Select(Ref<SceneObject> object);                  // inside a select handler it takes effect after it
    bool ShowsSelection() const { return !m_IsByPointer; } // a finger sees what it presses
    void ShowSelection() { m_IsByPointer = false; }        // until the next one comes
    static Ref<EventSystem> Current();

    // The topmost thing there that blocks the pointer. The place is on the picture, y up.
    static Ref<SceneObject> At(Vector2 position);

    // Calls every component of the object that handles this kind; an error in one ends that one. False: none does.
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

// Turns the frame's input into events. On the event system's object; the game's own one overrides Process and calls the same parts.
class InputModule : public Component {
public:
    float horizontal = 0, vertical = 0; // where the stick or the arrows point
    float repeatDelay = .5f;            // seconds until a held direction moves on
    float actionsPerSecond = 10;        // from then on

    virtual void Process();
    // True: somebody has used it.
    bool SendUpdateToSelected();
    bool SendMove();
    bool SendSubmitOrCancel();
    void ProcessPointers();

private:
    void Press(const PointerEvent& finger);
    void Move(const PointerEvent& finger);
    void Release(const PointerEvent& finger);
    void LetGo(PointerEvent event); // of what was pressed
    static float UnitsToPixels();

    std::optional<int> m_Finger; // the one that counts; while it presses something, others are ignored
    Vector2 m_PressedAt{0}, m_LastAt{0};
    Ref<SceneObject> m_Hit, m_Pressed, m_Dragged;
    bool m_IsDragging = false, m_CanClick = false;
    struct {
        Ref<SceneObject> object;
        Vector2 place{0};
        double time = -1; // of Time::real
    } m_LastClick;
    bool m_IsSecondTap = false; // of a double one: it does not mean what the first has just opened
    int m_LastDirection = -1;
    double m_NextMove = 0;

    CLASS(InputModule, Component, repeatDelay, actionsPerSecond)
};
}
