#pragma once
#include "game/framework/computer/InterestAI.h"
#include "SwingPlayer.h"

// Catches whatever sling is near, and lets go when the flight would lead to something that it wants.
class SwingAI : public InterestAI {
protected:
    Ref<SwingPlayer> Swinger() const { return Player.As<SwingPlayer>(); }
    Routine PressActionButton() override;
    bool ShouldWait(float waited) override;
    virtual bool WantsSling() { return IsSlingNear(); }
    bool FindInterestInMoveDirection(const std::vector<AIInterest>& interests) const;

    // What its games add
    using InterestAI::ExtraInterestCondition;
    virtual bool ExtraInterestCondition() { return false; } // it lets go wherever that leads
    virtual bool ExtraAvoidCondition() { return false; }    // it does not

    Vector3 m_LatestMoveDirection{0}; // of the flight that it has last thought of

private:
    bool IsSlingNear() const;
    Vector3 CalculateReleaseDirection() const;
    float Roughly(float value) const;

    float minSpeedToRelease = .5f;               // metres a second
    float slingScanFrequency = 10;               // a second
    float slingMinDistanceToStartHolding = 2;    // metres to a sling's own zone
    float gravityToDirectionVectorInfluence = 1; // how much a flight seems to bend down

    CLASS(SwingAI, InterestAI, minSpeedToRelease, slingScanFrequency, slingMinDistanceToStartHolding, gravityToDirectionVectorInfluence)
};
