#pragma once
#include "game/minigames/jump/WobbleLeapSign.h"

// … large only where it leads to a ring. That ring shines in the ape's colour while nobody hangs there, a little before: whoever leaps when
// they see it gets hold of it.
class FlagPullLeapSign : public WobbleLeapSign {
public:
    void OnFirstFrame() override;
    void OnAfterFrame() override;

private:
    void EndBefore(Vector3 ring);

    Ref<SceneObject> m_Shine; // around the ring

    Vector3 m_Size{1}; // of the shine, when it does not beat

    CLASS(FlagPullLeapSign, WobbleLeapSign, m_Shine)
};
