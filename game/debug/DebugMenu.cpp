#include "DebugMenu.h"
#include "engine/platform/Input.h"

REGISTER(DebugMenu)

// Members

bool DebugMenuTweakable::IsSupported(const Type& type)
{
    using enum Type::Kind;
    return type.kind == Bool || type.kind == Integer || type.kind == Float || type.kind == Enum;
}

std::string DebugMenuTweakable::PrintableValue() const
{
    const double value = m_Member.Number();
    switch (m_Member.type->kind) {
    case Type::Kind::Bool:
        return value != 0 ? "True" : "False";
    case Type::Kind::Enum:
        return std::string(MemberName(m_Member.type->members(), static_cast<int>(value)));
    case Type::Kind::Float:
        return Format("{0:0.00}", value);
    default:
        return ToText(value);
    }
}

// Returns the next or previous member, and wraps around at the ends.
static int NextMember(std::span<const EnumMember> members, int value, int step)
{
    const auto at = std::ranges::find(members, value, &EnumMember::value);
    const auto count = static_cast<ptrdiff_t>(members.size());
    return at == members.end() ? value : members[(at - members.begin() + step + count) % count].value;
}

void DebugMenuTweakable::UpdateValue(float increment)
{
    const double value = m_Member.Number();
    switch (m_Member.type->kind) {
    case Type::Kind::Bool:
        return m_Member.SetNumber(value == 0);
    case Type::Kind::Enum:
        return m_Member.SetNumber(NextMember(m_Member.type->members(), static_cast<int>(value), increment < 0 ? -1 : 1));
    case Type::Kind::Integer:
        increment = std::abs(increment) < 1 ? std::copysign(1.f, increment) : std::trunc(increment);
        return m_Member.SetNumber(std::clamp<double>(value + increment, std::trunc(m_Range.x), std::trunc(m_Range.y)));
    default:
        return m_Member.SetNumber(std::clamp<double>(value + increment, m_Range.x, m_Range.y));
    }
}

// The menu

void DebugMenu::OnCreate()
{
    s_instance = this;
    canvas->SetActive(false);
}

void DebugMenu::TweakObject(Ref<Object> inputObject, const Ranges& ranges)
{
    tweakedObject = inputObject;
    tweakables.clear();
    for (const Field& field : Class::Of(*inputObject).fields) {
        const auto range = ranges.find(field.name);
        if (DebugMenuTweakable::IsSupported(*field.type))
            tweakables.emplace_back(field.name, FindField(*inputObject, field.name),
                                    range == ranges.end() ? Vector2(-Infinity, Infinity) : range->second);
    }
    std::ranges::sort(tweakables, {}, &DebugMenuTweakable::name);
    ResetView();
}

void DebugMenu::ResetView()
{
    nextActionTime = 0;
    repeatActionTime = Infinity; // a direction that is already held acts only once until it is released
    selectedFieldIndex = 0;
    if (!tweakedObject)
        return;
    objectNameText->SetText(std::string(Class::Of(*tweakedObject).name));
    ShowMember();
}

void DebugMenu::ShowMember()
{
    if (tweakables.empty())
        return;
    fieldNameText->SetText(tweakables[selectedFieldIndex].name);
    fieldValueText->SetText(tweakables[selectedFieldIndex].PrintableValue());
}

void DebugMenu::OnFrame()
{
    if (Input::Down(Key::F12) || Input::Down("joystick button 10")) {
        canvas->SetActive(!canvas->OwnActive());
        ResetView();
    }
    if (!tweakedObject || tweakables.empty() || !canvas->IsActive())
        return;
    const Ref<EventSystem> events = EventSystem::Current();
    if (const auto input = events ? events->object->Get<InputModule>() : nullptr)
        FollowAxes(*input);
}

void DebugMenu::FollowAxes(const InputModule& input)
{
    if (input.horizontal == 0 && input.vertical == 0) {
        nextActionTime = 0;
        repeatActionTime = Time::game + input.repeatDelay;
        actionRepeats = 0;
        return;
    }
    if (nextActionTime > Time::game)
        return;
    nextActionTime = std::max(repeatActionTime, Time::game + 1 / input.actionsPerSecond);
    if (input.vertical != 0)
        SelectMember(input.vertical > 0 ? -1 : 1);
    if (input.horizontal != 0)
        ChangeMember(std::copysign(changeAmountCurve.Evaluate(static_cast<float>(actionRepeats)), input.horizontal));
    ++actionRepeats;
}

void DebugMenu::SelectMember(int step)
{
    selectedFieldIndex = (selectedFieldIndex + tweakables.size() + step) % tweakables.size();
    Log::Write(LogKind::Log, "Tweaking field: " + tweakables[selectedFieldIndex].name);
    ShowMember();
}

void DebugMenu::ChangeMember(float amount)
{
    DebugMenuTweakable& member = tweakables[selectedFieldIndex];
    member.UpdateValue(amount);
    Log::Write(LogKind::Log, "Tweaked field: " + member.name + " Value: " + member.PrintableValue());
    ShowMember();
}
