#pragma once
#include "World.h"

namespace engine {
// Turns one body against another towards where it should be. The simulation's own springs limit their stiffness; this one holds upright
// what it is told to, and cannot blow up.
std::unique_ptr<btTypedConstraint> MakeTurnSpring(BodyState& from, BodyState& to);

// For the next step. The way is how much `to` has still to turn against `from`, in the world, in radians.
void AimAboutAxis(btTypedConstraint& spring, Vector3 axis, float way, float strength, float damper);
void AimAsMuscle(btTypedConstraint& spring, Vector3 way, float frequency, float friction); // radians a second, critically damped; 1/s
}
