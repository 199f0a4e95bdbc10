#pragma once
#include "engine/data/Registry.h"
#include "Tween.h"

namespace engine {
// Axes that a path leaves alone.
enum class Axes { None = 0, X = 1, Y = 2, XY = 3, Z = 4, XZ = 5, YZ = 6, All = 7 };

// A way through points, and how to go along it. It begins where the object stands.
struct Path {
    std::vector<Vector3> waypoints;
    float duration = 1;
    Ease ease = Ease::Linear;
    int loops = 1;
    float delay = 0;
    bool closed = false;     // comes back to where it began
    bool curved = true;      // rounds its corners
    bool relative = false;   // points count from where it begins
    bool speedBased = false; // `duration` is metres a second
    bool faceAhead = false;
    Axes lockedPosition = Axes::None, lockedRotation = Axes::None;
};

// A path that a designer has laid; triggers and cannons send things along it.
class TweenPath : public Component, public Path {
    CLASS(TweenPath, Component, waypoints, duration, ease, loops, delay, closed, curved, relative, speedBased, faceAhead, lockedPosition,
          lockedRotation)
};

// Takes the place of the object's older path: cannons start one in every physics step.
Tween FollowPath(Transform& target, const Path& path);
}
