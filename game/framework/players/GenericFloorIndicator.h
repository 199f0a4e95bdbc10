#pragma once
#include "BaseFloorIndicator.h"

// Rings that lie on the ground. They go where the player is.
class GenericFloorIndicator : public BaseFloorIndicator {
public:
    void SetForwardDirection(Vector3 forward) override { m_TargetRotation = LookRotation(-Up, forward); } // it lies flat
    void SetOffsetFromGround(float metres) override { m_VerticalOffsetFromArena = metres; }

    void OnCreate() override;

protected:
    void FollowGround() override;

private:
    float m_VerticalOffsetFromArena = .1f; // metres

    CLASS(GenericFloorIndicator, BaseFloorIndicator, m_VerticalOffsetFromArena)
};
