#pragma once
#include "engine/ui/Controls.h"
#include "game/foundation/BRMonoBehaviour.h"

// For list entries: when the gamepad selects the entry, scrolls the list to it and plays a click.
class FocusingSelectable : public BRGameObject, public SelectHandler {
public:
    Ref<ScrollBar> itemScrollbar;
    int ListIndex = 0, ListTotal = 0;
    bool UseInverted = true; // true for vertical scroll bars, which start at 1; horizontal ones start at 0

    void Initialize(int index, int totalItems, bool useInverted);
    void ScrollIntoFocus();

    void OnSelect(ControlEvent&) override;

private:
    bool m_ScrollFocus = true;

    CLASS(FocusingSelectable, BRGameObject, itemScrollbar, ListIndex, ListTotal, UseInverted, m_ScrollFocus)
};

// On the object of the television's event system. If nothing is selected when the player presses a direction, it selects a control, so
// that gamepad navigation always has a starting point.
class EventSystemFocusHandler : public BRGameObject {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    Ref<EventSystem> m_EventSystem;
    Ref<InputModule> m_InputModule;

    CLASS(EventSystemFocusHandler, BRGameObject)
};

// Links controls in single directions. Their links in all other directions stay as they are.
namespace UIExtensions {
void NormalizeHighlight(Selectable& control); // selecting it no longer changes its appearance
void LinkNavigationToDown(const Ref<Selectable>& control, const Ref<Selectable>& other, bool topToBottom, bool bottomToTop);
void LinkNavigationToRight(const Ref<Selectable>& control, const Ref<Selectable>& other, bool leftToRight, bool rightToLeft);
void LinkNavigationOnwards(const Ref<Selectable>& control, const Ref<Selectable>& next); // in reading direction, and back
}
