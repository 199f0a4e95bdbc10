#pragma once
#include "engine/ui/Controls.h"
#include "game/foundation/BRMonoBehaviour.h"

// On an entry of a list: when the pad comes to it, the list scrolls there and it clicks.
class FocusingSelectable : public BRGameObject, public SelectHandler {
public:
    Ref<ScrollBar> itemScrollbar;
    int ListIndex = 0, ListTotal = 0;
    bool UseInverted = true; // vertical bars begin at 1, horizontal ones at 0

    void Initialize(int index, int totalItems, bool useInverted);
    void ScrollIntoFocus();

    void OnSelect(ControlEvent&) override;

private:
    bool m_ScrollFocus = true;

    CLASS(FocusingSelectable, BRGameObject, itemScrollbar, ListIndex, ListTotal, UseInverted, m_ScrollFocus)
};

// Beside the event system of the television: the pad always has something to start from.
class EventSystemFocusHandler : public BRGameObject {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    Ref<EventSystem> m_EventSystem;
    Ref<InputModule> m_InputModule;

    CLASS(EventSystemFocusHandler, BRGameObject)
};

// Wires single directions by hand; all others stay as they are.
namespace UIExtensions {
void NormalizeHighlight(Selectable& control); // being chosen does not change its look
void LinkNavigationToDown(const Ref<Selectable>& control, const Ref<Selectable>& other, bool topToBottom, bool bottomToTop);
void LinkNavigationToRight(const Ref<Selectable>& control, const Ref<Selectable>& other, bool leftToRight, bool rightToLeft);
void LinkNavigationOnwards(const Ref<Selectable>& control, const Ref<Selectable>& next); // the way that people read, and back
}
