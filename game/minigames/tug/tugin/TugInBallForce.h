#pragma once
#include "game/minigames/tug/TugNTugBallForce.h"

// A ball that is only in the way: it scatters bananas, and knocks over whoever holds a basket.
class TugInBallForce : public TugNTugBallForce {
public:
    void OnContactStart(const Contact& contact) override;
    void OnPhysicsStep() override;

private:
    double m_LastHit = 0; // game time

    CLASS(TugInBallForce, TugNTugBallForce)
};
