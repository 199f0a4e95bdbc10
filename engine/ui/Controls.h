#pragma once
#include "engine/data/Calls.h"
#include "Events.h"
#include "Graphic.h"
#include "Label.h"

namespace engine {
class Selectable;

// Where the pad goes from a control. A value: it is saved, replaced and given back.
struct Navigation {
    enum class Mode { None, Automatic, Explicit };
    Mode mode = Mode::Automatic;
    Ref<Selectable> up, down, left, right;

    RECORD(mode, up, down, left, right)
};

// How a control shows that the pad has chosen it.
enum class Transition { None, Grow, Picture }; // larger and with a white ring, or by its highlighted picture

// What a finger can press and the pad can reach. The game derives its controls from it and adds the handlers that it needs.
class Selectable : public Component {
public:
    bool interactable = true;
    Ref<Graphic> targetGraphic; // that looks pressed or chosen; none: the one on the own object
    Ref<Sprite> highlightedPicture;
    Transition transition = Transition::Grow;
    Navigation navigation;

    bool IsInteractable() const; // its own flag and all groups above
    void Select();
    bool IsSelected() const;
    Navigation Neighbours() const;             // its navigation; when that is automatic, with its present neighbours filled in
    static std::vector<Ref<Selectable>> All(); // active ones, in drawing order

    void SetPressed(bool pressed);
    Ref<Graphic> Target() const;

    // For the canvas.
    float Growth() const { return 1 + .06f * m_Chosen; }
    void Paint(Painter& painter, const Sight& sight);

private:
    bool m_IsPressed = false;
    float m_Chosen = 0; // 0 … 1, eased

    CLASS(Selectable, Component, interactable, targetGraphic, highlightedPicture, transition, navigation)
};

class Button : public Selectable, public ClickHandler, public SubmitHandler {
public:
    CallList onClick;

    void OnClick(PointerEvent& event) override;
    void OnSubmit(ControlEvent& event) override;

    CLASS(Button, Selectable, onClick)
};

// A value along a bar. It tells of changes by the player, not of those by code.
class Slider : public Selectable, public MoveHandler, public PointerDownHandler, public DragHandler {
public:
    float minimum = 0, maximum = 1, value = 0;
    Ref<Image> meter;      // filled up to the value
    Ref<Rectangle> handle; // moved there, along its parent
    Delegate<float> onValueChanged;

    void OnMove(MoveEvent& event) override; // a tenth of the range
    void OnPointerDown(PointerEvent& event) override { Follow(event); }
    void OnDrag(PointerEvent& event) override { Follow(event); }
    void OnAfterFrame() override;

private:
    void Follow(PointerEvent& event);
    void Change(float wanted);

    CLASS(Slider, Selectable, minimum, maximum, value, meter, handle)
};

// How far a list is scrolled: 0 left, 1 top.
class ScrollBar : public Selectable, public PointerDownHandler, public DragHandler {
public:
    float value = 0; // 0: at the list's left or lower end; at its right where it begins there
    float share = 1; // of the list that can be seen
    bool isVertical = true;
    bool fromRight = false; // like its list
    Ref<Rectangle> handle;

    void OnPointerDown(PointerEvent& event) override { Follow(event); }
    void OnDrag(PointerEvent& event) override { Follow(event); }
    void OnAfterFrame() override;

private:
    void Follow(PointerEvent& event);

    CLASS(ScrollBar, Selectable, value, isVertical, handle)
};

// Shows a part of its content, moved by a finger, by the wheel, or by its bars. Nothing of it is seen outside.
class ScrollView : public Component, public DragBeginHandler, public DragHandler, public DragEndHandler {
public:
    Ref<Rectangle> content;
    Ref<ScrollBar> horizontal, vertical;

    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
    void OnEnable() override;
    void OnAfterFrame() override;
    void Scroll(Vector2 by);  // moves the content, in canvas units
    bool IsFromRight() const; // it begins there
    void Stop() { m_Speed = Vector2(0); }
    Vector2 Room() const { return Measured().room; } // how much larger the content is

private:
    struct Range {
        Vector2 room, at; // how much larger the content is; how much of that lies beyond the left and the upper edge
    };
    Range Measured() const;

    Vector2 m_Last{0}, m_Speed{0}; // of the finger, pixels; of the content, units a second
    Vector2 m_BarValues{0};        // as they were written last
    bool m_IsDragged = false;

    CLASS(ScrollView, Component, content, horizontal, vertical)
};

// A line of text that the player writes. Its label is written anew at every change.
class InputField : public Selectable,
                   public UpdateSelectedHandler,
                   public SubmitHandler,
                   public DeselectHandler,
                   public PointerDownHandler {
public:
    std::string text;
    int mostLetters = 0; // 0: any number
    Ref<Label> label;
    Ref<Font> font;
    Delegate<std::string> onValueChanged;

    static Ref<InputField> Edited(); // keys only type meanwhile, and phones show their keyboard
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

    CLASS(InputField, Selectable, text, mostLetters, label, font)
};

enum class EventKind { PointerDown, PointerUp };

// Calls anything when its object is pressed or let go. The list may grow at run time.
class EventTrigger : public Component, public PointerDownHandler, public PointerUpHandler {
public:
    struct Entry {
        EventKind kind = EventKind::PointerDown;
        CallList calls;
        Delegate<ControlEvent&> onEvent; // added by code; of a pointer it is a PointerEvent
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
