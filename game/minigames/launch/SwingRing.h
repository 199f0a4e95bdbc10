#pragma once
#include "game/level/hazards/Teleports.h"

// For apes that are whirled beside it: it takes them once they have let go.
class SwingRing : public GenericTeleport {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(SwingRing, GenericTeleport)
};
