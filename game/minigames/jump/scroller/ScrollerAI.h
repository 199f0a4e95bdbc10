#pragma once
#include "game/minigames/jump/RunNJumpAI.h"
#include "Scroller.h"

// AI player that climbs, and collects bananas on the way.
class ScrollerAI : public InLevel<RunNJumpAI, IScrollerSceneContextInjector> {
protected:
    void Look() override;
    float Worth(const Prediction& prediction) const override;
    float Reluctance() const override;

private:
    std::vector<Vector3> m_Bananas; // in sight

    CLASS(ScrollerAI, RunNJumpAI)
};
