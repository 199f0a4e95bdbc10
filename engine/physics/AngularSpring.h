#pragma once
#include "World.h"

namespace engine {
// A spring that rotates one body relative to another, towards a target rotation. Bullet's own springs limit their stiffness. This one is
// strong enough to hold a body upright, and always stays stable.
std::unique_ptr<btTypedConstraint> MakeAngularSpring(BodyState& from, BodyState& to);

// These set the spring for the next step. `way` is how far `to` still has to rotate relative to `from`, in radians, in world space.
void SetAxisSpring(btTypedConstraint& spring, Vector3 axis, float way, float strength, float damper);
// The frequency is in radians per second, critically damped; the friction in 1/s.
void SetMuscleSpring(btTypedConstraint& spring, Vector3 way, float frequency, float friction);
}
