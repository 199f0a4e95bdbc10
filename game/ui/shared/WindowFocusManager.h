#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// A menu, dialog or panel that can have the input focus.
struct ISelectableNavigation {
    virtual ~ISelectableNavigation() = default;
    virtual void EnableNavigation() = 0;   // called when it gains the focus
    virtual void DisableNavigation() = 0;  // called when it loses the focus
    virtual bool ListenToKeysUpdate() = 0; // handles this frame's keys; true: the window below receives them too
    virtual bool IsVisible() const = 0;
};

// The stack of open windows. The top one has the focus. There is one instance for the whole run of the program.
class WindowFocusManager : public BRGameObject {
public:
    static WindowFocusManager& Instance(); // created on first use

    void PushFocus(Ref<ISelectableNavigation> window);
    // Inserts the window directly below the lowest open one of `belowWindows`, without taking the focus. If none is open, pushes it on top.
    void PushFocusBelow(Ref<ISelectableNavigation> window, const std::vector<Ref<ISelectableNavigation>>& belowWindows);
    void PopFocus(Ref<ISelectableNavigation> window);
    bool PopWithoutFocus(Ref<ISelectableNavigation> window); // true if the top window has changed
    void RemoveFromFocusables(Ref<ISelectableNavigation> window);

    Ref<ISelectableNavigation> CurrentWindowRoot() const; // null if there is no window, or the top one was destroyed
    bool CanListenToInput() const { return !m_EnableTopWindowCR.IsActive(); }

    void OnFrame() override;

private:
    using Windows = std::vector<Ref<ISelectableNavigation>>;

    bool CanPush(const Ref<ISelectableNavigation>& window) const;
    void ShiftFocus();
    Routine EnableTopWindowCR();

    Windows m_Windows;                 // top window last; a window may be in it twice
    RoutineHandle m_EnableTopWindowCR; // while active, no window receives keys: the press that opened one must not act in it

    CLASS(WindowFocusManager, BRGameObject)
};

// Base class of most windows.
class FocusableUI : public BRGameObject, public ISelectableNavigation {
public:
    void EnableNavigation() override;
    void DisableNavigation() override;
    bool ListenToKeysUpdate() override { return false; }
    virtual bool AllowsOpeningOptions() const { return true; }
    bool IsVisible() const override { return IsActiveAndEnabled(); }
    void PushVisible(bool visible); // adds this window to the stack, or removes it

    CLASS(FocusableUI, BRGameObject)
};
