#pragma once
#include "AnimatedValue.h"
#include "Clip.h"
#include "DeferredCalls.h"

namespace engine {
// Applies a clip's track to the value that it animates.
struct TrackBinding {
    const AnimationClip::Track* track;
    AnimatedValue target;

    TrackBinding(const AnimationClip::Track& track, AnimatedValue target) : track(&track), target(std::move(target)) {}

    void Begin(); // stores the current value, from which Write blends
    // `weight`: how far the blend from the stored value is, 0 … 1. Objects are switched on and off later, through `calls`, because that
    // runs the hooks of other components.
    void Write(double time, float weight, DeferredCalls& calls) const;

private:
    Vector4 m_From{0};
    std::vector<ValueCurve> m_FromNow; // the track's curves starting at `m_From`, if the track starts from the current value
};
}
