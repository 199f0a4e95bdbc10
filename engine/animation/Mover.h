#pragma once
#include "Clip.h"
#include "News.h"
#include "Target.h"

namespace engine {
// A clip's track on what it moves.
struct Mover {
    const AnimationClip::Track* track;
    Target target;

    Mover(const AnimationClip::Track& track, Target target) : track(&track), target(std::move(target)) {}

    void Begin(); // notes where the value stands
    // `share`: how far it has come from there. What is switched on or off waits until everything has moved: that wakes others.
    void Write(double time, float share, News& news) const;

private:
    Vector4 m_From{0};
    std::vector<ValueCurve> m_FromNow; // the track's own curves, begun there
};
}
