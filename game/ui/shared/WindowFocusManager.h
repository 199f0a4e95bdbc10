#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// A menu, dialog or panel that the pad can be in.
struct ISelectableNavigation {
    virtual ~ISelectableNavigation() = default;
    virtual void EnableNavigation() = 0;   // it has got the focus
    virtual void DisableNavigation() = 0;  // … and lost it
    virtual bool ListenToKeysUpdate() = 0; // this frame's keys; true: the window below may have them too
    virtual bool IsVisible() const = 0;
};

// The stack of open windows. The one on top has the focus. One for the whole run.
class WindowFocusManager : public BRGameObject {
public:
    static WindowFocusManager& Instance(); // made on first use

    void PushFocus(Ref<ISelectableNavigation> window);
    // Directly beneath the lowest of those that are open, without taking the focus; on top when none is.
    void PushFocusBelow(Ref<ISelectableNavigation> window, const std::vector<Ref<ISelectableNavigation>>& belowWindows);
    void PopFocus(Ref<ISelectableNavigation> window);
    bool PopWithoutFocus(Ref<ISelectableNavigation> window); // true: another one is on top now
    void RemoveFromFocusables(Ref<ISelectableNavigation> window);

    Ref<ISelectableNavigation> CurrentWindowRoot() const; // none when there is no window, or it is gone
    bool CanListenToInput() const { return !m_EnableTopWindowCR.IsActive(); }

    void OnFrame() override;

private:
    using Windows = std::vector<Ref<ISelectableNavigation>>;

    bool CanPush(const Ref<ISelectableNavigation>& window) const;
    void ShiftFocus();
    Routine EnableTopWindowCR();

    Windows m_Windows;                 // the top one last; one may be in it twice
    RoutineHandle m_EnableTopWindowCR; // until then no window has keys: the press that opened one must not press something in it

    CLASS(WindowFocusManager, BRGameObject)
};

// What most windows are made from.
class FocusableUI : public BRGameObject, public ISelectableNavigation {
public:
    void EnableNavigation() override;
    void DisableNavigation() override;
    bool ListenToKeysUpdate() override { return false; }
    virtual bool AllowsOpeningOptions() const { return true; }
    bool IsVisible() const override { return IsActiveAndEnabled(); }
    void PushVisible(bool visible); // onto the stack, or off it

    CLASS(FocusableUI, BRGameObject)
};
