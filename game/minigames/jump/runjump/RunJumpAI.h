#pragma once
#include "game/minigames/jump/RunNJumpAI.h"
#include "RunJumpPlayer.h"

// Runs after the coconut, or away with it.
class RunJumpAI : public InLevel<RunNJumpAI, IRunJumpSceneContextInjector> {
protected:
    void Look() override;
    float Worth(const Course& course) const override;
    float Reluctance() const override;

private:
    struct Runner {
        Vector3 feet, velocity;
        bool isCarrier;
    };
    std::vector<Runner> m_Others;
    std::vector<Vector3> m_Ghosts, m_Ways; // ways: cannons and rings
    std::optional<Vector3> m_Coconut;      // wherever it is
    std::optional<Vector3> m_Bananas;      // in the air
    bool m_IsCarrier = false;

    CLASS(RunJumpAI, RunNJumpAI)
};
