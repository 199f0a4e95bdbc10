#include "Controls.h"
#include "Canvas.h"

namespace engine {
REGISTER(Selectable, Select)
REGISTER(Button)
REGISTER(Slider)
REGISTER(ScrollBar)
REGISTER(ScrollView)
REGISTER(InputField)
REGISTER(EventTrigger)

static float Finite(float value) { return std::isfinite(value) ? value : 0; } // for divisions by zero, as in lists with one entry

// Position of a screen point within a rectangle, 0 … 1 on each axis.
static Vector2 ShareOf(const Transform& transform, Vector2 position)
{
    if (!transform.IsRectangle())
        return Vector2(0);
    const auto corners = static_cast<const Rectangle&>(transform).WorldCorners();
    const Vector2 from = position - Vector2(corners[0]), right(corners[3] - corners[0]), up(corners[1] - corners[0]);
    return {Finite(glm::dot(from, right) / glm::dot(right, right)), Finite(glm::dot(from, up) / glm::dot(up, up))};
}

// Selectable

bool Selectable::IsInteractable() const
{
    if (!interactable)
        return false;
    for (const SceneObject* at = object; at; at = at->Parent())
        if (auto group = at->Get<WidgetGroup>(); group && !group->interactable)
            return false;
    return true;
}

void Selectable::Select()
{
    if (const Ref<EventSystem> system = EventSystem::Current())
        system->Select(object);
}

bool Selectable::IsSelected() const
{
    const Ref<EventSystem> system = EventSystem::Current();
    return system && system->Selected() == object;
}

std::vector<Ref<Selectable>> Selectable::All()
{
    std::vector<Ref<Selectable>> all;
    for (const Ref<Canvas>& canvas : Canvas::OnScreen())
        canvas->Walk([&](SceneObject& object, const DrawContext&) {
            for (const Ref<Selectable>& control : object.GetAll<Selectable>())
                if (control->IsEnabled())
                    all.push_back(control);
        });
    return all;
}

// The nearest control in that direction. Controls straight ahead are preferred to those off to the side.
static Ref<Selectable> Neighbour(const Selectable& from, std::span<const Ref<Selectable>> all, Vector2 way)
{
    const auto middleOf = [](const Selectable& control) {
        const auto corners = static_cast<Rectangle&>(control.transform()).WorldCorners();
        return Vector2(corners[0] + corners[2]) / 2.f;
    };
    if (!from.transform().IsRectangle())
        return {};
    const auto corners = static_cast<Rectangle&>(from.transform()).WorldCorners();
    const Vector2 edge = middleOf(from) + way * glm::abs(Vector2(corners[2] - corners[0])) / 2.f;
    Ref<Selectable> best;
    float most = 0;
    for (const Ref<Selectable>& other : all) {
        if (other == &from || other->navigation.mode == Navigation::Mode::None || !other->transform().IsRectangle() ||
            !other->IsInteractable())
            continue;
        const Vector2 there = middleOf(*other) - edge;
        const float ahead = glm::dot(there, way), score = ahead / std::max(1.f, glm::dot(there, there));
        if (ahead > 0 && score > most) {
            most = score;
            best = other;
        }
    }
    return best;
}

Navigation Selectable::Neighbours() const
{
    Navigation ways = navigation;
    if (ways.mode != Navigation::Mode::Automatic)
        return ways;
    const auto all = All();
    ways.up = Neighbour(*this, all, {0, 1});
    ways.down = Neighbour(*this, all, {0, -1});
    ways.left = Neighbour(*this, all, {-1, 0});
    ways.right = Neighbour(*this, all, {1, 0});
    return ways;
}

Ref<Graphic> Selectable::Target() const { return targetGraphic ? targetGraphic : object->Get<Graphic>(); }

void Selectable::SetPressed(bool pressed)
{
    m_IsPressed = pressed;
    if (const auto image = Target().As<Image>(); image && pressed)
        image->pressDepth = 1; // sinks in the same frame, but rises smoothly
}

void Selectable::Paint(Painter& painter, const DrawContext& context)
{
    static constexpr float seconds = .12f; // for a released button to rise, and for the selected control to grow
    static constexpr float distance = 10, width = 12;

    const Ref<EventSystem> system = EventSystem::Current();
    const bool isChosen = system && system->Selected() == object && system->ShowsSelection();
    m_Selection = MoveTowards(m_Selection, isChosen && transition == Transition::Grow, Time::realDelta / seconds);
    const auto image = Target().As<Image>();
    if (image) {
        if (!m_IsPressed && image->pressDepth > 0)
            image->pressDepth = MoveTowards(image->pressDepth, 0, Time::realDelta / seconds);
        image->highlight = isChosen && transition == Transition::Picture ? highlightedPicture : nullptr;
    }
    if (m_Selection <= 0)
        return;
    const float lip = image ? image->Lip() : 0, beyond = distance + width, radius = image ? image->Radius() : 0;
    const Rect& area = context.area;
    painter.Line(context, {area.x - beyond, area.y - beyond - lip, area.width + 2 * beyond, area.height + 2 * beyond + lip},
                 radius < 0 ? -1 : radius + beyond, width, Color{1, 1, 1, m_Selection});
}

// Button

void Button::OnClick(PointerEvent& event)
{
    event.used = true;
    if (IsInteractable())
        onClick();
}
void Button::OnSubmit(ControlEvent& event)
{
    event.used = true;
    if (!IsInteractable())
        return;
    if (const auto image = Target().As<Image>())
        image->pressDepth = 1;
    onClick();
}

// Slider and scroll bar

static const Transform& TrackOf(const Slider& slider) { return slider.handle ? *slider.handle->Parent() : slider.transform(); }

void Slider::OnMove(MoveEvent& event)
{
    const int way = event.direction == MoveEvent::Direction::Right ? 1 : event.direction == MoveEvent::Direction::Left ? -1 : 0;
    if (!way || !IsInteractable())
        return;
    event.used = true;
    const Transform& track = TrackOf(*this);
    const Vector2 middle(track.Position());
    const bool isMirrored = ShareOf(track, middle + Vector2(1, 0)).x < ShareOf(track, middle).x;
    Change(value + (isMirrored ? -way : way) * (maximum - minimum) / 10);
}
void Slider::Follow(PointerEvent& event)
{
    if (!IsInteractable())
        return;
    Change(minimum + (maximum - minimum) * Clamp01(ShareOf(TrackOf(*this), event.position).x));
}
void Slider::Change(float wanted)
{
    wanted = std::clamp(wanted, std::min(minimum, maximum), std::max(minimum, maximum));
    if (wanted == value)
        return;
    value = wanted;
    onValueChanged(value);
}
void Slider::OnAfterFrame()
{
    const float share = Clamp01(Finite((value - minimum) / (maximum - minimum)));
    if (meter)
        meter->fill = share;
    if (handle)
        handle->anchorMin.x = handle->anchorMax.x = share;
}

void ScrollBar::Follow(PointerEvent& event)
{
    if (!IsInteractable())
        return;
    const Vector2 at = ShareOf(transform(), event.position);
    const float along = Clamp01(Finite(((isVertical ? at.y : at.x) - share / 2) / (1 - share)));
    value = rightToLeft ? 1 - along : along;
}
void ScrollBar::OnAfterFrame()
{
    if (!handle)
        return;
    const float length = std::clamp(share, .1f, 1.f), along = Clamp01(Finite(value)),
                begin = (rightToLeft ? 1 - along : along) * (1 - length);
    (isVertical ? handle->anchorMin.y : handle->anchorMin.x) = begin;
    (isVertical ? handle->anchorMax.y : handle->anchorMax.x) = begin + length;
}

// Scroll view

ScrollView::Range ScrollView::Measured() const
{
    if (!content || !transform().IsRectangle())
        return {Vector2(0), Vector2(0)};
    const Rect area = static_cast<Rectangle&>(transform()).Area();
    const Vector2 size = content->Size(), corner = Vector2(content->LocalPosition()) - size * content->pivot;
    return {glm::max(size - area.Size(), Vector2(0)), {area.x - corner.x, corner.y + size.y - (area.y + area.height)}};
}

bool ScrollView::IsRightToLeft() const
{
    const auto layout = content ? content->object->Get<Layout>() : Ref<Layout>();
    return layout && layout->rightToLeft;
}

void ScrollView::Scroll(Vector2 by)
{
    const Range range = Measured();
    const Vector2 wanted = glm::clamp(range.at + Vector2(-by.x, by.y), Vector2(0), range.overflow);
    if (content)
        content->anchoredPosition += Vector2(range.at.x - wanted.x, wanted.y - range.at.y);
}

void ScrollView::OnDragBegin(PointerEvent& event)
{
    m_Last = event.position;
    m_Speed = Vector2(0);
    m_IsDragged = true;
}
void ScrollView::OnDrag(PointerEvent& event)
{
    const auto canvas = object->InParents<Canvas>();
    const Vector2 moved = (event.position - m_Last) / (canvas ? canvas->Scale() : 1.f);
    m_Last = event.position;
    Scroll(moved);
    if (Time::realDelta > 0)
        m_Speed = Lerp(m_Speed, moved / Time::realDelta, .5f);
}
void ScrollView::OnDragEnd(PointerEvent&) { m_IsDragged = false; }

void ScrollView::OnEnable() { m_BarValues = {horizontal ? horizontal->value : 0, vertical ? vertical->value : 0}; }

void ScrollView::OnAfterFrame()
{
    if (!m_IsDragged && m_Speed != Vector2(0)) { // keeps scrolling for a while after a drag
        Scroll(m_Speed * Time::realDelta);
        m_Speed *= std::exp(-4 * Time::realDelta);
        if (glm::length(m_Speed) < 20)
            m_Speed = Vector2(0);
    }
    // If a scroll bar was moved, the content follows the bar. Otherwise the bar follows the content.
    Range range = Measured();
    const bool rightToLeft = IsRightToLeft();
    const auto fromLeft = [&](float value) { return rightToLeft ? 1 - value : value; }; // the same formula converts in both directions
    if (horizontal && horizontal->value != m_BarValues.x)
        Scroll({range.at.x - fromLeft(Clamp01(Finite(horizontal->value))) * range.overflow.x, 0});
    if (vertical && vertical->value != m_BarValues.y)
        Scroll({0, (1 - Clamp01(Finite(vertical->value))) * range.overflow.y - range.at.y});
    range = Measured();
    const Vector2 size = content ? content->Size() : Vector2(0);
    if (horizontal) {
        m_BarValues.x = horizontal->value = range.overflow.x > 0 ? fromLeft(range.at.x / range.overflow.x) : 0;
        horizontal->rightToLeft = rightToLeft;
        horizontal->share = Clamp01(Finite(1 - range.overflow.x / size.x));
        horizontal->object->SetActive(range.overflow.x > 0); // hidden when everything fits
    }
    if (vertical) {
        m_BarValues.y = vertical->value = range.overflow.y > 0 ? 1 - range.at.y / range.overflow.y : 1;
        vertical->share = Clamp01(Finite(1 - range.overflow.y / size.y));
        vertical->object->SetActive(range.overflow.y > 0);
    }
}

// Input field

static Ref<InputField> edited;
Ref<InputField> InputField::Edited() { return edited; }

void InputField::OnCreate()
{
    if (!text.empty())
        Show();
}

void InputField::Edit(bool begins)
{
    if (begins && !IsInteractable())
        return;
    if (begins)
        edited = this;
    else if (edited == this)
        edited = nullptr;
    if (label)
        label->hasCaret = begins;
}

void InputField::Show()
{
    if (!label)
        return;
    if (font)
        label->font = font;
    label->richText = false; // show typed tags as plain text
    label->SetText(text);
}

void InputField::SetText(std::string value)
{
    text = std::move(value);
    Show();
}

// Number of code points in a UTF-8 text.
static size_t CountLetters(std::string_view text)
{
    return std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xc0) != 0x80; });
}
static void RemoveLastLetter(std::string& text)
{
    while (!text.empty() && (text.back() & 0xc0) == 0x80)
        text.pop_back();
    if (!text.empty())
        text.pop_back();
}

void InputField::OnUpdateSelected(ControlEvent& event)
{
    if (edited != this)
        return;
    event.used = true;
    const InputFrame& input = EventSystem::input;
    std::string changed = input.newText ? *input.newText : text;
    bool isDone = input.cancel;
    for (char c : input.typed)
        if (c == '\b')
            RemoveLastLetter(changed);
        else if (c == '\n' || c == '\r')
            isDone = true;
        else if (static_cast<unsigned char>(c) >= ' ')
            changed += c;
    while (maxLength > 0 && CountLetters(changed) > static_cast<size_t>(maxLength))
        RemoveLastLetter(changed);
    if (changed != text) {
        text = changed;
        Show();
        onValueChanged(text);
    }
    if (isDone)
        Edit(false);
}

// Event trigger

void EventTrigger::Add(EventKind kind, Callback<void(ControlEvent&)> call)
{
    entries.push_back({kind, {}, {}});
    entries.back().onEvent.Add(std::move(call));
}
bool EventTrigger::Has(EventKind kind) const
{
    return std::any_of(entries.begin(), entries.end(), [&](const Entry& entry) { return entry.kind == kind; });
}
void EventTrigger::Run(EventKind kind, ControlEvent& event)
{
    const std::vector<Entry> now = entries; // a copy, because handlers may add entries
    for (const Entry& entry : now)
        if (entry.kind == kind) {
            entry.calls();
            entry.onEvent(event);
        }
}
}
