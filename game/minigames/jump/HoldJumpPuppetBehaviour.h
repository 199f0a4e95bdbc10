#pragma once
#include "game/characters/BasePuppetBehaviour.h"

// The body of a runner: physics moves its capsule, and the visible ape only plays the animation.
class HoldJumpPuppetBehaviour : public BasePuppetBehaviour {
public:
    enum class EHoldJumpPuppetState { Running = static_cast<int>(EBasePuppetState::HIGHEST) + 1 };

    float GroundDistance() const; // metres from its feet down to the ground; infinite if there is none

    void OnCreate() override;

    CLASS(HoldJumpPuppetBehaviour, BasePuppetBehaviour)
};
