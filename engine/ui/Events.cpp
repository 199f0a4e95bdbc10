#include "Events.h"
#include "Canvas.h"
#include "Controls.h"
#include "engine/render/Display.h"

namespace engine {
REGISTER(EventSystem)
REGISTER(InputModule)

Ref<EventSystem> EventSystem::Current()
{
    static Ref<EventSystem> current;
    if (!current || !current->IsActiveAndEnabled())
        current = Find<EventSystem>();
    return current;
}

void EventSystem::Update()
{
    if (const Ref<EventSystem> current = Current())
        if (const auto module = current->object->Get<InputModule>(); module && module->IsActiveAndEnabled()) {
            module->horizontal = input.move.x;
            module->vertical = input.move.y;
            Guard(module.Get(), "Process", [&] { module->Process(); });
        }
    input = {};
}

void EventSystem::Select(Ref<SceneObject> object)
{
    m_Next = object;
    m_HasNext = true;
    if (m_IsSelecting)
        return;
    m_IsSelecting = true;
    // Handlers may select another object. The limit ends a cycle of handlers that keep doing so.
    for (int i = 0; m_HasNext && i < 20; ++i) {
        m_HasNext = false;
        const Ref<SceneObject> next = m_Next, last = m_Selected;
        if (next == last)
            continue;
        m_Selected = next;
        ControlEvent event;
        if (last)
            Send(*last, &DeselectHandler::OnDeselect, event);
        event = {};
        if (next)
            Send(*next, &SelectHandler::OnSelect, event);
    }
    m_IsSelecting = false;
}

Ref<SceneObject> EventSystem::ObjectAt(Vector2 position)
{
    const auto canvases = Canvas::OnScreen();
    for (size_t i = canvases.size(); i-- > 0;) {
        Ref<SceneObject> hit;
        canvases[i]->Walk([&](SceneObject& object, const DrawContext& context) {
            if (!context.blocksPointer || (context.clip && !context.clip->Contains(position)))
                return;
            const glm::mat2 axes(Vector2(context.right), Vector2(context.up));
            if (std::abs(glm::determinant(axes)) < 1e-12f)
                return;
            const Vector2 there = glm::inverse(axes) * (position - Vector2(context.origin));
            for (const Ref<Graphic>& graphic : object.GetAll<Graphic>()) {
                Rect seen = context.area;
                seen.y -= graphic->Lip();
                seen.height += graphic->Lip();
                if (graphic->IsEnabled() && graphic->blocksPointer && seen.Contains(there))
                    hit = object;
            }
        });
        if (hit)
            return hit;
    }
    return {};
}

namespace {
// The nearest object with a handler of this kind, from here upwards. An EventTrigger only counts if it has an entry for the event.
template<class Handler>
Ref<SceneObject> FindHandler(Ref<SceneObject> from)
{
    for (SceneObject* at = from.Get(); at; at = at->Parent())
        for (const Ref<Handler>& handler : at->GetAll<Handler>()) {
            const auto trigger = dynamic_cast<EventTrigger*>(handler.Get());
            constexpr EventKind kind = std::is_same_v<Handler, PointerUpHandler> ? EventKind::PointerUp : EventKind::PointerDown;
            if (!trigger || trigger->Has(kind))
                return at;
        }
    return {};
}

bool IsThere(const Ref<SceneObject>& object) { return object && object->IsActive(); }
}

void InputModule::Process()
{
    const Ref<EventSystem> system = EventSystem::Current();
    bool used = SendUpdateToSelected();
    if (system->sendNavigationEvents) {
        used = used || SendMove();
        if (!used)
            SendSubmitOrCancel();
    }
    ProcessPointers();
}

bool InputModule::SendUpdateToSelected()
{
    const Ref<SceneObject> selected = EventSystem::Current()->Selected();
    ControlEvent event;
    if (IsThere(selected))
        EventSystem::Send(*selected, &UpdateSelectedHandler::OnUpdateSelected, event);
    return event.used;
}

bool InputModule::SendMove()
{
    using Direction = MoveEvent::Direction;
    if (std::abs(horizontal) < .5f && std::abs(vertical) < .5f) {
        m_LastDirection = -1;
        return false;
    }
    const Direction direction = std::abs(horizontal) > std::abs(vertical) ? (horizontal > 0 ? Direction::Right : Direction::Left)
                                                                          : (vertical > 0 ? Direction::Up : Direction::Down);
    const bool isNew = m_LastDirection != static_cast<int>(direction);
    if (!isNew && Time::real < m_NextMove)
        return false;
    m_NextMove = Time::real + (isNew ? repeatDelay : 1 / std::max(.1f, actionsPerSecond));
    m_LastDirection = static_cast<int>(direction);

    const Ref<EventSystem> system = EventSystem::Current();
    system->ShowSelection();
    const Ref<SceneObject> selected = system->Selected();
    if (!IsThere(selected))
        return false;
    MoveEvent event;
    event.direction = direction;
    EventSystem::Send(*selected, &MoveHandler::OnMove, event);
    if (event.used)
        return true;
    const auto control = selected->Get<Selectable>();
    if (!control)
        return false;
    const Navigation ways = control->Neighbours();
    const Ref<Selectable> next = direction == Direction::Up     ? ways.up
                                 : direction == Direction::Down ? ways.down
                                 : direction == Direction::Left ? ways.left
                                                                : ways.right;
    if (!next || !next->object->IsActive())
        return false;
    next->Select();
    return true;
}

bool InputModule::SendSubmitOrCancel()
{
    const InputFrame& input = EventSystem::input;
    const Ref<SceneObject> selected = EventSystem::Current()->Selected();
    if (!IsThere(selected) || (!input.submit && !input.cancel))
        return false;
    ControlEvent event;
    if (input.submit)
        EventSystem::Send(*selected, &SubmitHandler::OnSubmit, event);
    else
        EventSystem::Send(*selected, &CancelHandler::OnCancel, event);
    return event.used;
}

void InputModule::ProcessPointers()
{
    const std::vector<InputFrame::Pointer> pointers = EventSystem::input.pointers;
    for (const InputFrame::Pointer& pointer : pointers) {
        PointerEvent finger;
        finger.id = pointer.id;
        finger.position = {pointer.position.x, Display::size.y - pointer.position.y};
        if (!m_Finger)
            m_LastAt = finger.position;
        const bool isOurs = m_Finger == pointer.id;
        // A finger that presses nothing may be a palm resting beside the buttons, so the next finger replaces it.
        const bool doesNothing = !m_Pressed && !m_Dragged;
        if (pointer.change == InputFrame::Change::Down && (!m_Finger || doesNothing))
            Press(finger);
        else if (pointer.change == InputFrame::Change::Move && isOurs)
            Move(finger);
        else if (pointer.change == InputFrame::Change::Up && isOurs)
            Release(finger);
    }
    if (const float wheel = EventSystem::input.wheel; wheel != 0)
        for (SceneObject* at = EventSystem::ObjectAt(m_LastAt).Get(); at; at = at->Parent())
            if (const auto view = at->Get<ScrollView>()) {
                const float by = wheel * 120;
                view->Scroll({view->IsRightToLeft() ? -by : by, -by});
                break;
            }
}

void InputModule::Press(const PointerEvent& finger)
{
    m_Finger = finger.id;
    m_PressedAt = m_LastAt = finger.position;
    m_IsDragging = false;
    m_Dragged = nullptr;
    m_Hit = EventSystem::ObjectAt(finger.position);
    m_IsSecondTap = Time::real < m_LastClick.time + .3 && glm::distance(finger.position, m_LastClick.place) < 60 * UnitsToPixels();
    if (const auto list = m_Hit ? m_Hit->InParents<ScrollView>() : Ref<ScrollView>())
        list->Stop();
    m_Pressed = FindHandler<PointerDownHandler>(m_Hit);
    const Ref<SceneObject> clicked = FindHandler<ClickHandler>(m_Hit);
    m_CanClick = static_cast<bool>(clicked);
    if (!m_Pressed)
        m_Pressed = clicked ? clicked : FindHandler<PointerUpHandler>(m_Hit);

    const Ref<EventSystem> system = EventSystem::Current();
    const auto control = m_Hit ? m_Hit->InParents<Selectable>() : Ref<Selectable>();
    const bool isUsable = control && control->IsInteractable();
    if (isUsable)
        control->SetPressed(true);
    // A click beside all controls keeps the gamepad's selection: it may only be meant to focus the window.
    if (isUsable || InputField::Edited()) {
        system->m_IsByPointer = true;
        system->Select(isUsable ? control->object : nullptr);
    }

    if (!IsThere(m_Pressed))
        return;
    PointerEvent event = finger;
    event.pressed = m_Pressed;
    EventSystem::Send(*m_Pressed, &PointerDownHandler::OnPointerDown, event);
}

// Pixels per canvas unit of an upright phone. The value stays the same when the phone is rotated, because fingers don't change their size.
float InputModule::UnitsToPixels() { return std::min(Display::size.x, Display::size.y) / 1080; }

void InputModule::Move(const PointerEvent& finger)
{
    m_LastAt = finger.position;
    PointerEvent event = finger;
    event.pressed = m_Pressed;
    if (!m_IsDragging) {
        const Ref<SceneObject> dragged = FindHandler<DragHandler>(m_Hit), begun = FindHandler<DragBeginHandler>(m_Hit);
        const Ref<SceneObject> owner = dragged ? dragged : begun;
        // Canvas units that a finger may move before it starts to drag. More if the drag cancels a press.
        const float jitter = owner == m_Pressed ? 12 : 30;
        Vector2 way = finger.position - m_PressedAt;
        if (const auto list = owner ? owner->Get<ScrollView>() : Ref<ScrollView>())
            way *= glm::sign(list->Overflow()); // ignore movement along axes that cannot scroll
        if (glm::length(way) < jitter * UnitsToPixels())
            return;
        m_IsDragging = true;
        m_Dragged = dragged;
        if (owner && owner != m_Pressed) // the press has become a scroll, so don't press the list entry under the finger
            SendRelease(event);
        if (IsThere(begun))
            EventSystem::Send(*begun, &DragBeginHandler::OnDragBegin, event);
    }
    if (IsThere(m_Dragged))
        EventSystem::Send(*m_Dragged, &DragHandler::OnDrag, event);
}

void InputModule::SendRelease(PointerEvent event)
{
    const Ref<SceneObject> pressed = m_Pressed;
    m_Pressed = nullptr;
    m_CanClick = false;
    if (const auto control = m_Hit ? m_Hit->InParents<Selectable>(true) : Ref<Selectable>())
        control->SetPressed(false);
    if (IsThere(pressed))
        EventSystem::Send(*pressed, &PointerUpHandler::OnPointerUp, event);
}

void InputModule::Release(const PointerEvent& finger)
{
    m_Finger.reset();
    m_LastAt = finger.position;
    PointerEvent event = finger;
    event.pressed = m_Pressed;
    const bool canClick = m_CanClick;
    const Ref<SceneObject> clicked = FindHandler<ClickHandler>(m_Hit);
    SendRelease(event);
    if (m_IsSecondTap)
        m_LastClick.time = Time::real; // a third quick tap must not press what the first one opened, either
    if (canClick && IsThere(clicked) && FindHandler<ClickHandler>(EventSystem::ObjectAt(finger.position)) == clicked &&
        (!m_IsSecondTap || clicked == m_LastClick.object)) {
        m_LastClick = {clicked, finger.position, Time::real};
        EventSystem::Send(*clicked, &ClickHandler::OnClick, event);
    }
    if (m_IsDragging)
        if (const Ref<SceneObject> ended = m_Dragged ? m_Dragged : FindHandler<DragEndHandler>(m_Hit); IsThere(ended))
            EventSystem::Send(*ended, &DragEndHandler::OnDragEnd, event);
    m_Hit = m_Dragged = nullptr;
}
}
