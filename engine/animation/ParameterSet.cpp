#include "ParameterSet.h"

namespace engine {
ParameterSet::ParameterSet(Ref<AnimatorController> controller) : m_Controller(controller)
{
    for (const Parameter& parameter : controller->parameters)
        m_Values.push_back(parameter.initial);
}

void ParameterSet::ContinueFrom(const ParameterSet& older)
{
    for (size_t i = 0; i < m_Values.size(); ++i)
        if (const int old = older.m_Controller->FindParameter(m_Controller->parameters[i].name); old >= 0)
            m_Values[i] = older.m_Values[old];
    for (const int trigger : older.m_Triggers)
        if (const int own = m_Controller->FindParameter(older.m_Controller->parameters[trigger].name); own >= 0)
            m_Triggers.push_back(own);
}

void ParameterSet::WarnUnknown(const HashedName& name) const
{
    static std::set<std::pair<uint64_t, int>> told;
    if (told.emplace(m_Controller->id, name.hash).second)
        Log::Write(LogKind::Warning, Format("The controller '{0}' has no parameter or state '{1}'", m_Controller->name,
                                            name.text.empty() ? std::to_string(name.hash) : std::string(name.text)));
}

int ParameterSet::Find(const HashedName& name) const
{
    const int found = m_Controller->FindParameter(name);
    if (found < 0)
        WarnUnknown(name);
    return found;
}

float ParameterSet::Value(int parameter) const
{
    if (parameter < 0)
        return 0;
    if (m_Controller->parameters[parameter].kind == ParameterKind::Trigger)
        return Contains(m_Triggers, parameter);
    return m_Values[parameter];
}

void ParameterSet::Set(const HashedName& name, float value)
{
    const int parameter = Find(name);
    if (parameter < 0)
        return;
    m_HasChanged = true;
    if (m_Controller->parameters[parameter].kind != ParameterKind::Trigger) {
        m_Values[parameter] = value;
        return;
    }
    std::erase(m_Triggers, parameter);
    if (value != 0)
        m_Triggers.push_back(parameter);
}

bool ParameterSet::Holds(const std::vector<AnimatorController::Condition>& conditions) const
{
    using Kind = AnimatorController::Condition::Kind;
    return std::all_of(conditions.begin(), conditions.end(), [&](const AnimatorController::Condition& condition) {
        const float value = Value(condition.parameter);
        switch (condition.kind) {
        case Kind::Is:
            return value != 0;
        case Kind::IsNot:
            return value == 0;
        case Kind::Equals:
            return value == condition.value;
        case Kind::Above:
            return value > condition.value;
        case Kind::Below:
            return value < condition.value;
        }
        return false;
    });
}

void ParameterSet::ClearTriggers()
{
    m_Triggers.clear();
    m_HasChanged = false;
}
}
