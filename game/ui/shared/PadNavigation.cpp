#include "PadNavigation.h"
#include "engine/platform/Input.h"
#include "game/audio/AudioHelper.h"
#include "game/loc/BriLoc.h"
#include "game/net/NetworkTypeHandler.h"

REGISTER(FocusingSelectable, ScrollIntoFocus)
REGISTER(EventSystemFocusHandler)

void FocusingSelectable::Initialize(int index, int totalItems, bool useInverted)
{
    ListIndex = index;
    ListTotal = totalItems;
    UseInverted = useInverted;
}

void FocusingSelectable::ScrollIntoFocus()
{
    if (!itemScrollbar)
        return;
    const float along = ListTotal > 0 ? static_cast<float>(ListIndex) / ListTotal : 1;
    itemScrollbar->value = UseInverted ? 1 - along : along;
}

void FocusingSelectable::OnSelect(ControlEvent&)
{
    if (!IsEnabled() || !NetworkTypeHandler::IsServer())
        return;
    // With a mouse, scrolling would move the pressed item away from the pointer.
    if (m_ScrollFocus && EventSystem::Current()->ShowsSelection())
        ScrollIntoFocus();
    AudioHelper::PlayControl(AudioList::Sounds::MENU_BUTTON);
}

void EventSystemFocusHandler::OnCreate()
{
    BRGameObject::OnCreate();
    m_EventSystem = object->Get<EventSystem>();
    m_InputModule = object->Get<InputModule>();
}

static bool IsDirectionPressed(const InputModule& module)
{
    return module.horizontal != 0 || module.vertical != 0 || Input::Down(Key::Up) || Input::Down(Key::Down) || Input::Down(Key::Left) ||
           Input::Down(Key::Right);
}

void EventSystemFocusHandler::OnFrame()
{
    if (!NetworkTypeHandler::IsServer())
        return;
    const Ref<SceneObject> selected = m_EventSystem->Selected();
    if (selected) {
        if (!selected->IsActive())
            m_EventSystem->Select(nullptr);
    } else if (IsDirectionPressed(*m_InputModule)) {
        for (const Ref<Selectable>& control : Selectable::All())
            if (control->IsInteractable()) {
                control->Select();
                break;
            }
    }
}

void UIExtensions::NormalizeHighlight(Selectable& control)
{
    if (const auto image = control.Target().As<Image>())
        control.highlightedPicture = image->picture;
    control.transition = Transition::None;
}

static void Lead(const Ref<Selectable>& from, Ref<Selectable> Navigation::* direction, const Ref<Selectable>& to)
{
    if (!from)
        return;
    Navigation ways = from->Neighbours(); // keep the neighbours that were found automatically
    ways.mode = Navigation::Mode::Explicit;
    ways.*direction = to;
    from->navigation = ways;
}

void UIExtensions::LinkNavigationToDown(const Ref<Selectable>& control, const Ref<Selectable>& other, bool topToBottom, bool bottomToTop)
{
    if (topToBottom)
        Lead(control, &Navigation::down, other);
    if (bottomToTop)
        Lead(other, &Navigation::up, control);
}

void UIExtensions::LinkNavigationToRight(const Ref<Selectable>& control, const Ref<Selectable>& other, bool leftToRight, bool rightToLeft)
{
    if (leftToRight)
        Lead(control, &Navigation::right, other);
    if (rightToLeft)
        Lead(other, &Navigation::left, control);
}

void UIExtensions::LinkNavigationOnwards(const Ref<Selectable>& control, const Ref<Selectable>& next)
{
    const bool isFromRight = BriLoc::Instance().CurrentLanguageConfig().IsRightToLeft;
    LinkNavigationToRight(isFromRight ? next : control, isFromRight ? control : next, true, true);
}
