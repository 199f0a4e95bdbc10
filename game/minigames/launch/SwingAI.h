#pragma once
#include "game/framework/computer/InterestAI.h"
#include "SwingPlayer.h"

// AI that catches any sling nearby, and lets go when the flight would lead to something that it wants.
class SwingAI : public InterestAI {
protected:
    Ref<SwingPlayer> Swinger() const { return Player.As<SwingPlayer>(); }
    Routine PressActionButton() override;
    bool ShouldWait(float waited) override;
    virtual bool WantsSling() { return IsSlingNear(); }
    bool FindInterestInMoveDirection(const std::vector<AIInterest>& interests) const;

    // Conditions that minigames add
    using InterestAI::ExtraInterestCondition;
    virtual bool ExtraInterestCondition() { return false; } // true: any direction is good enough to let go
    virtual bool ExtraAvoidCondition() { return false; }    // true: it does not let go in this direction

    Vector3 m_LatestMoveDirection{0}; // of the last flight that it considered

private:
    bool IsSlingNear() const;
    Vector3 CalculateReleaseDirection() const;
    float Roughly(float value) const;

    float minSpeedToRelease = .5f;               // metres per second
    float slingScanFrequency = 10;               // checks per second
    float slingMinDistanceToStartHolding = 2;    // metres to a sling's collider
    float gravityToDirectionVectorInfluence = 1; // how strongly it expects gravity to bend a flight down

    CLASS(SwingAI, InterestAI, minSpeedToRelease, slingScanFrequency, slingMinDistanceToStartHolding, gravityToDirectionVectorInfluence)
};
