#pragma once
#include "game/level/hazards/Teleports.h"

// Teleport that ignores apes while they hang on a sling, and takes them once they have let go.
class SwingRing : public GenericTeleport {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(SwingRing, GenericTeleport)
};
