#pragma once

class btCollisionDispatcher;

namespace engine {
// Where balls and capsules touch boxes, worked out exactly: the simulation's general way turns normals round on floors of some hundred
// metres.
void AddRoundOnBox(btCollisionDispatcher& dispatcher);
}
