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
    float m_Greed = .6f; // metres of height that a banana is worth to it

    std::vector<Vector3> m_Bananas; // in sight

    CLASS(ScrollerAI, RunNJumpAI, m_Greed)
};
