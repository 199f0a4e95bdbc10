#include "WindowFocusManager.h"
#include "engine/ui/Events.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/net/NetworkTypeHandler.h"

REGISTER(WindowFocusManager)
REGISTER(FocusableUI, PushVisible)

static std::string NameOf(const Ref<ISelectableNavigation>& window)
{
    const auto component = dynamic_cast<const Component*>(window.Get());
    return component ? component->object->name : "";
}

WindowFocusManager& WindowFocusManager::Instance()
{
    static Ref<WindowFocusManager> instance;
    if (!instance)
        instance = CreateInvincibleInstance<WindowFocusManager>();
    return *instance;
}

Ref<ISelectableNavigation> WindowFocusManager::CurrentWindowRoot() const
{
    return m_Windows.empty() ? Ref<ISelectableNavigation>() : m_Windows.back();
}

bool WindowFocusManager::CanPush(const Ref<ISelectableNavigation>& window) const
{
    const auto top = CurrentWindowRoot();
    if (window ? window == top : !top)
        D::UIWarning("Window '" + NameOf(window) + "' is already in focus");
    else if (!window)
        D::UIWarning("Window is null!");
    else
        return true;
    return false;
}

void WindowFocusManager::PushFocus(Ref<ISelectableNavigation> window)
{
    if (!CanPush(window))
        return;
    if (const auto last = CurrentWindowRoot()) {
        D::UILog("Disabling navigation on: " + NameOf(last));
        last->DisableNavigation();
    }
    m_Windows.push_back(window);
    D::UILog("Focusing on window: " + NameOf(window));
    ShiftFocus();
}

void WindowFocusManager::PushFocusBelow(Ref<ISelectableNavigation> window, const Windows& belowWindows)
{
    if (!CanPush(window))
        return;
    auto lowest = m_Windows.end();
    for (const auto& other : belowWindows)
        if (other)
            lowest = std::min(lowest, std::find(m_Windows.begin(), m_Windows.end(), other));
    if (lowest == m_Windows.end())
        PushFocus(window);
    else
        m_Windows.insert(lowest, window);
}

void WindowFocusManager::PopFocus(Ref<ISelectableNavigation> window)
{
    if (PopWithoutFocus(window))
        ShiftFocus();
}

bool WindowFocusManager::PopWithoutFocus(Ref<ISelectableNavigation> window)
{
    const auto found = window ? std::find(m_Windows.begin(), m_Windows.end(), window) : m_Windows.end();
    if (found == m_Windows.end())
        return false;
    bool isOtherOnTop = found + 1 == m_Windows.end();
    m_Windows.erase(found);
    if (isOtherOnTop)
        window->DisableNavigation();
    while (!m_Windows.empty() && !(m_Windows.back() && m_Windows.back()->IsVisible())) {
        D::CoreLog("Skipping root " + NameOf(m_Windows.back()));
        m_Windows.pop_back();
        isOtherOnTop = true;
    }
    return isOtherOnTop;
}

void WindowFocusManager::RemoveFromFocusables(Ref<ISelectableNavigation> window)
{
    if (window && window == CurrentWindowRoot())
        PopFocus(window);
    else
        std::erase(m_Windows, window);
}

void WindowFocusManager::ShiftFocus()
{
    if (!m_EnableTopWindowCR.IsActive())
        m_EnableTopWindowCR = StartRoutine(EnableTopWindowCR());
}

Routine WindowFocusManager::EnableTopWindowCR()
{
    co_await EndOfFrame(); // several windows may open and close in one frame
    m_EnableTopWindowCR = {};
    if (const auto top = CurrentWindowRoot())
        top->EnableNavigation();
    if (const Ref<EventSystem> events = EventSystem::Current(); events && NetworkTypeHandler::IsServer())
        events->ShowSelection(); // a phone may have to answer a window that was opened with the mouse
}

void WindowFocusManager::OnFrame()
{
    const Windows windows = m_Windows; // a copy, because windows may close while they handle input
    for (size_t i = windows.size(); i-- > 0;) {
        const auto& window = windows[i];
        if (!CanListenToInput() || !window || !window->IsVisible() || !window->ListenToKeysUpdate())
            return;
    }
}

// Window

void FocusableUI::EnableNavigation() { D::UILog("Focused UI: " + object->name); }
void FocusableUI::DisableNavigation() { D::UILog("UI lost focus: " + object->name); }

void FocusableUI::PushVisible(bool visible)
{
    if (visible)
        WindowFocusManager::Instance().PushFocus(this);
    else
        WindowFocusManager::Instance().PopFocus(this);
}
