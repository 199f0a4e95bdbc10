#pragma once
#include "game/framework/computer/InterestAI.h"

class GolfShootingPlayer;
class GolfShootingRules;

// AI for minigames that shoot apes. It waits until the arrow points where a shot can reach its target, then holds the button until the
// meter shows the right power. In the air, its presses are kicks.
class GolfShootingAI : public InterestAI {
protected:
    void InitializeAI() override;
    Vector3 Aim() const override;
    bool ShouldWait(float waited) override;
    Routine HoldButton() override;
    virtual bool ExtraWaitCondition() { return false; } // true: wait, whatever the arrow points at

    Ref<GolfShootingPlayer> m_GolfPlayer;

private:
    std::optional<float> IdealPower() const;
    bool CanReachIt() const;
    float LongestWait() const; // seconds to wait at most for the right moment to press, and again for the right power
    void LogIfEnabled(const std::string& line) const;

    float m_Highest = Infinity; // metres: it avoids shots that rise higher, for instance into a ceiling
    bool m_ShowLog = false;     // logs whether it has a target, and the power of its shots

    Ref<GolfShootingRules> m_GolfShootingRules;
    float m_PlayerMass = 0;            // kilograms
    float m_Patience = .5f;            // seconds to wait without a target, or after the first good moment
    std::optional<float> m_GoodMoment; // seconds from the start of the wait

    CLASS(GolfShootingAI, InterestAI, m_Highest, m_ShowLog)
};
