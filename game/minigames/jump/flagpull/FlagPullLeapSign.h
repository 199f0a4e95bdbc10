#pragma once
#include "game/minigames/jump/WobbleLeapSign.h"

// A leap sign that is large only when the leap leads to a ring. If that ring is free, it shines in the player's colour. The shine starts a
// little early to allow for reaction time, so that a player who leaps on seeing it reaches the ring.
class FlagPullLeapSign : public WobbleLeapSign {
public:
    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    void EndBefore(Vector3 ring);

    Ref<SceneObject> m_Shine; // around the ring

    Vector3 m_Size{1}; // scale of the shine when it does not pulse

    CLASS(FlagPullLeapSign, WobbleLeapSign, m_Shine)
};
