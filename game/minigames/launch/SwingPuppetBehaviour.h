#pragma once
#include "engine/render/HeadLookAt.h"
#include "game/characters/BasePuppetBehaviour.h"

// Puppet behaviour of apes that swing: limp on the rope, but without losing speed at the catch. It never lands.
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

    Ref<HeadLookAt> m_Face;
    Ref<Transform> m_Chest; // of its ragdoll

    CLASS(SwingPuppetBehaviour, BasePuppetBehaviour)
};
