#pragma once
#include "game/minigames/jump/RunNJumpAI.h"
#include "RunJumpPlayer.h"

// AI player that chases the coconut, or runs away with it.
class RunJumpAI : public InLevel<RunNJumpAI, IRunJumpSceneContextInjector> {
protected:
    void Look() override;
    float Worth(const Prediction& prediction) const override;
    float Reluctance() const override;

private:
    struct Runner {
        Vector3 feet, velocity;
        bool isCarrier;
    };
    std::vector<Runner> m_Others;
    std::vector<Vector3> m_Ghosts, m_Shortcuts; // m_Shortcuts: cannons and teleport rings
    std::optional<Vector3> m_Coconut;           // its position, carried or not
    std::optional<Vector3> m_Bananas;           // position of the bananas in the air, if there are any
    bool m_IsCarrier = false;

    CLASS(RunJumpAI, RunNJumpAI)
};
