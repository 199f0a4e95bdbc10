#pragma once
#include "game/minigames/jump/WobbleLeapSign.h"

// … and the ring that it would get hold of shines in the ape's colour, until it is there.
class FlagPullLeapSign : public WobbleLeapSign {
public:
    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    Ref<SceneObject> m_Shine; // around the ring

    CLASS(FlagPullLeapSign, WobbleLeapSign, m_Shine)
};
