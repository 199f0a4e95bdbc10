#pragma once

class btCollisionDispatcher;

namespace engine {
// Computes exactly where spheres and capsules touch boxes. Bullet's general algorithm reverses contact normals on floors that are a few
// hundred metres long.
void AddBoxContactAlgorithm(btCollisionDispatcher& dispatcher);
}
