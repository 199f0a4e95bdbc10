#pragma once
#include "engine/data/Calls.h"
#include "Events.h"
#include "Graphic.h"
#include "Label.h"

namespace engine {
class Selectable;

// The controls that the gamepad reaches from this one. A plain value, so code can save, replace and restore it.
struct Navigation {
    enum class Mode { None, Automatic, Explicit };
    Mode mode = Mode::Automatic;
    Ref<Selectable> up, down, left, right;

    RECORD(mode, up, down, left, right)
};

// How a control shows that the gamepad has selected it.
enum class Transition { None, Grow, Picture }; // Grow: larger, with a white ring. Picture: shows highlightedPicture

// A control that a finger can press and the gamepad can select. The game derives its own controls from it and adds event handlers.
class Selectable : public Component {
public:
    bool interactable = true;
    Ref<Graphic> targetGraphic; // shows the pressed or selected state; null: the graphic on the same object
    Ref<Sprite> highlightedPicture;
    Transition transition = Transition::Grow;
    Navigation navigation;

    bool IsInteractable() const; // checks its own flag and all groups above it
    void Select();
    bool IsSelected() const;
    Navigation Neighbours() const;             // `navigation`; in automatic mode, with the current neighbours filled in
    static std::vector<Ref<Selectable>> All(); // active ones on screen canvases, in drawing order

    void SetPressed(bool pressed);
    Ref<Graphic> Target() const;

    // Called by the canvas.
    float SelectionScale() const { return 1 + .06f * m_Selection; }
    void Paint(Painter& painter, const DrawContext& context);

private:
    bool m_IsPressed = false;
    float m_Selection = 0; // 0 … 1, eased

    CLASS(Selectable, Component, interactable, targetGraphic, highlightedPicture, transition, navigation)
};

class Button : public Selectable, public ClickHandler, public SubmitHandler {
public:
    CallList onClick;

    void OnClick(PointerEvent& event) override;
    void OnSubmit(ControlEvent& event) override;

    CLASS(Button, Selectable, onClick)
};

// A value that is chosen along a bar. onValueChanged is called when the player changes the value, not when code does.
class Slider : public Selectable, public MoveHandler, public PointerDownHandler, public DragHandler {
public:
    float minimum = 0, maximum = 1, value = 0;
    Ref<Image> meter;      // filled up to the value
    Ref<Rectangle> handle; // moved to the value, along its parent
    Delegate<float> onValueChanged;

    void OnMove(MoveEvent& event) override; // changes the value by a tenth of the range
    void OnPointerDown(PointerEvent& event) override { Follow(event); }
    void OnDrag(PointerEvent& event) override { Follow(event); }
    void OnAfterFrame() override;

private:
    void Follow(PointerEvent& event);
    void Change(float wanted);

    CLASS(Slider, Selectable, minimum, maximum, value, meter, handle)
};

// Shows and changes how far a list is scrolled.
class ScrollBar : public Selectable, public PointerDownHandler, public DragHandler {
public:
    float value = 0; // 0: at the list's left or lower end; with rightToLeft, at its right end
    float share = 1; // visible fraction of the list
    bool isVertical = true;
    bool rightToLeft = false; // the list begins at the right; set by its ScrollView
    Ref<Rectangle> handle;

    void OnPointerDown(PointerEvent& event) override { Follow(event); }
    void OnDrag(PointerEvent& event) override { Follow(event); }
    void OnAfterFrame() override;

private:
    void Follow(PointerEvent& event);

    CLASS(ScrollBar, Selectable, value, isVertical, handle)
};

// Shows a part of its content, scrolled by finger, mouse wheel or scroll bars. Content outside its rectangle is clipped.
class ScrollView : public Component, public DragBeginHandler, public DragHandler, public DragEndHandler {
public:
    Ref<Rectangle> content;
    Ref<ScrollBar> horizontal, vertical;

    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
    void OnEnable() override;
    void OnAfterFrame() override;
    void Scroll(Vector2 by);    // moves the content, in canvas units
    bool IsRightToLeft() const; // the content begins at the right
    void Stop() { m_Speed = Vector2(0); }
    Vector2 Overflow() const { return Measured().overflow; } // how much larger the content is than the view

private:
    struct Range {
        // `overflow`: how much larger the content is than the view. `at`: how much of that lies beyond the view's left and upper edge.
        Vector2 overflow, at;
    };
    Range Measured() const;

    Vector2 m_Last{0}, m_Speed{0}; // position of the finger, in pixels; speed of the content, in canvas units per second
    Vector2 m_BarValues{0};        // values that this view last gave its bars: a bar with another value was moved
    bool m_IsDragged = false;

    CLASS(ScrollView, Component, content, horizontal, vertical)
};

// A line of text that the player edits. Its label is updated at every change.
class InputField : public Selectable,
                   public UpdateSelectedHandler,
                   public SubmitHandler,
                   public DeselectHandler,
                   public PointerDownHandler {
public:
    std::string text;
    int maxLength = 0; // letters; 0: unlimited
    Ref<Label> label;
    Ref<Font> font;
    Delegate<std::string> onValueChanged;

    static Ref<InputField> Edited(); // null if none. During editing, keys only type, and phones show their keyboard
    void SetText(std::string value);

    void OnPointerDown(PointerEvent&) override { Edit(true); }
    void OnSubmit(ControlEvent&) override { Edit(true); }
    void OnDeselect(ControlEvent&) override { Edit(false); }
    void OnUpdateSelected(ControlEvent& event) override;
    void OnCreate() override;
    void OnDisable() override { Edit(false); }

private:
    void Edit(bool begins);
    void Show();

    CLASS(InputField, Selectable, text, maxLength, label, font)
};

enum class EventKind { PointerDown, PointerUp };

// Runs calls when its object is pressed or released. Entries can be added at run time.
class EventTrigger : public Component, public PointerDownHandler, public PointerUpHandler {
public:
    struct Entry {
        EventKind kind = EventKind::PointerDown;
        CallList calls;
        Delegate<ControlEvent&> onEvent; // callbacks added by code; the event is a PointerEvent
        RECORD(kind, calls)
    };
    std::vector<Entry> entries;

    void Add(EventKind kind, Callback<void(ControlEvent&)> call);
    bool Has(EventKind kind) const;

    void OnPointerDown(PointerEvent& event) override { Run(EventKind::PointerDown, event); }
    void OnPointerUp(PointerEvent& event) override { Run(EventKind::PointerUp, event); }

private:
    void Run(EventKind kind, ControlEvent& event);

    CLASS(EventTrigger, Component, entries)
};
}
