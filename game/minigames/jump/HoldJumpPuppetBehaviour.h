#pragma once
#include "game/characters/BasePuppetBehaviour.h"

// The body of an ape that runs by itself: it follows its animation, and its capsule does the running.
class HoldJumpPuppetBehaviour : public BasePuppetBehaviour {
public:
    enum class EHoldJumpPuppetState { Running = static_cast<int>(EBasePuppetState::HIGHEST) + 1 };

    float GroundDistance() const; // metres below its feet; infinite above nothing

    void OnCreate() override;

    CLASS(HoldJumpPuppetBehaviour, BasePuppetBehaviour)
};
