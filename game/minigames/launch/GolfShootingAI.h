#pragma once
#include "game/framework/computer/InterestAI.h"

class GolfShootingPlayer;
class GolfShootingRules;

// Plays apes that are shot: waits until the arrow points where a shot can reach what it wants, and holds until the meter is right for it.
// In the air its presses are kicks.
class GolfShootingAI : public InterestAI {
protected:
    void InitializeAI() override;
    Vector3 Aim() const override;
    bool ShouldWait(float waited) override;
    Routine HoldButton() override;
    virtual bool ExtraWaitCondition() { return false; } // a game may hold it back

    Ref<GolfShootingPlayer> m_GolfPlayer;

private:
    std::optional<float> IdealPower() const;
    bool CanReachIt() const;
    float LongestWait() const; // seconds for the right moment, and for the right power
    void Tell(const std::string& line) const;

    float m_Highest = Infinity; // metres: whoever flies higher bumps their head
    bool m_ShowLog = false;     // what it aims at, and how hard it means to throw

    Ref<GolfShootingRules> m_GolfShootingRules;
    float m_PlayerMass = 0;            // kilograms
    float m_Patience = .5f;            // seconds that it waits when there is nothing to aim at, or after the first good moment
    std::optional<float> m_GoodMoment; // seconds after it began to wait

    CLASS(GolfShootingAI, InterestAI, m_Highest, m_ShowLog)
};
