#pragma once
#include "game/minigames/tug/TugNTugBallForce.h"

// A ball that is only an obstacle: it scatters bananas, and knocks back the players whose basket it hits.
class TugInBallForce : public TugNTugBallForce {
public:
    void OnContactStart(const Contact& contact) override;
    void OnPhysicsStep() override;

private:
    double m_LastHit = 0; // game time

    CLASS(TugInBallForce, TugNTugBallForce)
};
