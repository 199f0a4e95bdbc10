#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Below a player, with a TrailRenderer: a ribbon of their colour behind their back.
class PlayerTrail : public BRGameObject {
public:
    void OnFirstFrame() override;

    CLASS(PlayerTrail, BRGameObject)
};
