#pragma once
#include "game/minigames/jump/WobbleLeapArrow.h"

// A leap arrow that is large only when the leap leads to a ring. If that ring is free, it shines in the player's colour. The shine starts a
// little early to allow for reaction time, so that a player who leaps on seeing it reaches the ring.
class FlagPullLeapArrow : public WobbleLeapArrow {
public:
    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    void EndBefore(Vector3 ring);

    Ref<SceneObject> m_Shine; // around the ring

    Vector3 m_Size{1}; // scale of the shine when it does not pulse

    CLASS(FlagPullLeapArrow, WobbleLeapArrow, m_Shine)
};
