#include "FieldOverrider.h"
#include "CustomEases.h"

REGISTER(FieldOverrider, ApplyOverride, Restore)

using OverrideValue = std::variant<double, std::string>;

static OverrideValue ValueOf(const FieldRef& field)
{
    if (field.type->kind == Type::Kind::String)
        return field.As<std::string>();
    return field.Number();
}
static void SetValue(const FieldRef& field, const OverrideValue& value)
{
    if (auto text = std::get_if<std::string>(&value))
        field.As<std::string>() = *text;
    else
        field.SetNumber(std::get<double>(value));
}

static bool CanBeOverridden(Type::Kind kind)
{
    return kind == Type::Kind::Bool || kind == Type::Kind::Integer || kind == Type::Kind::Float || kind == Type::Kind::Enum ||
           kind == Type::Kind::String;
}

bool FieldOverrider::ReadKey(std::string_view key, const Yaml& value)
{
    if (!m_OverridenClass) {
        value.Error("m_OverridenClass must be the first key, because the others are fields of that asset");
        return true;
    }
    const FieldRef field = FindField(*m_OverridenClass, key);
    if (!field) {
        const Class& of = Class::Of(*m_OverridenClass);
        value.Error(std::string(of.name) + " has no field '" + std::string(key) + "'" + DidYouMean(key, of.fields));
    } else if (!CanBeOverridden(field.type->kind))
        value.Error("'" + std::string(key) +
                    "' cannot be overridden, only numbers, flags, enumerations and texts, or parts such as 'Offset.x'");
    else {
        // Let the target's own field parse the value, so that the format is the same everywhere. Then restore the field.
        const OverrideValue original = ValueOf(field);
        if (value.Read(*field.type, field.address))
            m_Overrides.push_back({std::string(key), ValueOf(field)});
        SetValue(field, original);
    }
    return true;
}

void FieldOverrider::Write(const std::vector<Override>& overrides)
{
    if (!m_OverridenClass)
        return;
    for (const Override& one : overrides)
        if (const FieldRef field = FindField(*m_OverridenClass, one.field))
            SetValue(field, one.value);
}

void FieldOverrider::ApplyOverride()
{
    m_Originals.clear();
    if (!m_OverridenClass)
        return;
    // If the settings are reloaded while a level is tuned, override them again. After the level, the reloaded values are restored.
    if (const auto settings = m_OverridenClass.As<ReactiveScriptableObject>()) {
        settings->OnChanged.Remove(this, &FieldOverrider::ApplyOverride);
        settings->OnChanged.Add(this, &FieldOverrider::ApplyOverride);
    }
    for (const Override& one : m_Overrides)
        if (const FieldRef field = FindField(*m_OverridenClass, one.field))
            m_Originals.push_back({one.field, ValueOf(field)});
    Write(m_Overrides);
}

void FieldOverrider::Restore()
{
    if (const auto settings = m_OverridenClass.As<ReactiveScriptableObject>())
        settings->OnChanged.Remove(this, &FieldOverrider::ApplyOverride);
    Write(m_Originals);
}
