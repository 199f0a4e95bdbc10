#pragma once
#include "Controller.h"

namespace engine {
// The values of an animator's parameters. A trigger is a parameter that is reset after the animator's next update.
class ParameterSet {
public:
    explicit ParameterSet(Ref<AnimatorController> controller);
    void ContinueFrom(const ParameterSet& older); // copies the parameters that have the same names

    // Unknown names have no effect, read as 0, and are logged once.
    float Get(const HashedName& name) const { return Value(Find(name)); }
    void Set(const HashedName& name, float value);
    void WarnUnknown(const HashedName& name) const;

    float Value(int parameter) const;
    bool Holds(const std::vector<AnimatorController::Condition>& conditions) const;

    std::span<const int> Triggers() const { return m_Triggers; } // the newest last
    void ClearTriggers();
    bool HasChanged() const { return m_HasChanged; } // since the last ClearTriggers

private:
    int Find(const HashedName& name) const;

    Ref<AnimatorController> m_Controller;
    std::vector<float> m_Values;
    std::vector<int> m_Triggers;
    bool m_HasChanged = true;
};
}
