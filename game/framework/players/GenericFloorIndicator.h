#pragma once
#include "BaseFloorIndicator.h"

// Flat rings on the ground, which follow the player.
class GenericFloorIndicator : public BaseFloorIndicator {
public:
    void SetForwardDirection(Vector3 forward) override { m_TargetRotation = LookRotation(-Up, forward); } // keeps the image horizontal
    void SetOffsetFromGround(float metres) override { m_VerticalOffsetFromArena = metres; }

    void OnCreate() override;

protected:
    void FollowGround() override;

private:
    float m_VerticalOffsetFromArena = .1f; // metres

    CLASS(GenericFloorIndicator, BaseFloorIndicator, m_VerticalOffsetFromArena)
};
