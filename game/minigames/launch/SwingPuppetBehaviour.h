#pragma once
#include "game/characters/BasePuppetBehaviour.h"

// The body of apes that swing: limp on the rope, but as fast as it came. It never lands.
class SwingPuppetBehaviour : public BasePuppetBehaviour {
public:
    enum class ESwingPuppetState { HangingNoStop = static_cast<int>(EBasePuppetState::HIGHEST) + 1 };

    void OnCreate() override;
    void OnAfterFrame() override;

protected:
    Routine RespawnOnEnterCR(FSMState* from) override;
    void HangingOnExit(FSMState* to) override;

private:
    Routine HangingNoStopOnEnter(FSMState* from);
    Quaternion Upright() const;

    float m_Shows = 0; // 0 … 1: how far it is seen more upright than it is

    CLASS(SwingPuppetBehaviour, BasePuppetBehaviour)
};
