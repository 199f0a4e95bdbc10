#pragma once
#include "Clip.h"
#include "News.h"
#include "Target.h"

namespace engine {
// Applies a clip's track to the value that it animates.
struct Mover {
    const AnimationClip::Track* track;
    Target target;

    Mover(const AnimationClip::Track& track, Target target) : track(&track), target(std::move(target)) {}

    void Begin(); // stores the current value, from which Write blends
    // `share`: how far the blend from the stored value is, 0 … 1. Objects are switched on and off later, through `news`, because that runs
    // the hooks of other components.
    void Write(double time, float share, News& news) const;

private:
    Vector4 m_From{0};
    std::vector<ValueCurve> m_FromNow; // the track's curves starting at `m_From`, if the track starts from the current value
};
}
