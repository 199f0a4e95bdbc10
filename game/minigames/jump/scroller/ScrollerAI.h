#pragma once
#include "game/minigames/jump/RunNJumpAI.h"
#include "Scroller.h"

// Climbs, and does not pass by a banana.
class ScrollerAI : public InLevel<RunNJumpAI, IScrollerSceneContextInjector> {
protected:
    void Look() override;
    float Worth(const Course& course) const override;
    float Reluctance() const override;

private:
    std::vector<Vector3> m_Bananas; // in sight

    CLASS(ScrollerAI, RunNJumpAI)
};
