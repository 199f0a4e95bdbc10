#pragma once
#include "engine/data/Registry.h"
#include "Tween.h"

namespace engine {
// Axes that a path does not change.
enum class Axes { None = 0, X = 1, Y = 2, XY = 3, Z = 4, XZ = 5, YZ = 6, All = 7 };

// A path through points, and how an object moves along it. It starts at the object's position.
struct Path {
    std::vector<Vector3> waypoints;
    float duration = 1;
    Ease ease = Ease::Linear;
    int loops = 1;
    float delay = 0;
    bool closed = false;     // returns to its start
    bool curved = true;      // a smooth curve through the points
    bool relative = false;   // the points are relative to its start
    bool speedBased = false; // `duration` is metres per second
    bool faceAhead = false;
    Axes lockedPosition = Axes::None, lockedRotation = Axes::None;
};

// A path placed by a level designer. Triggers and cannons send objects along it.
class TweenPath : public Component, public Path {
    CLASS(TweenPath, Component, waypoints, duration, ease, loops, delay, closed, curved, relative, speedBased, faceAhead, lockedPosition,
          lockedRotation)
};

// Replaces the object's previous path, because cannons start a new one in every physics step.
Tween FollowPath(Transform& target, const Path& path);
}
