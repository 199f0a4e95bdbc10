#pragma once
#include "game/characters/RubberArm.h"
#include "game/framework/players/PickupHoldCollide.h"

class ServerPlayer;

// Base class for carrying objects: the ape's arms stretch to the object, wherever it is. Each game's subclass poses them.
class PickupWithArms : public PickupHoldCollide {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnFirstFrame() override;

protected:
    // Where a hand must reach so that the camera sees it at `place`. The two differ because apes are drawn offset from their real position.
    Vector3 HandTargetFor(Vector3 place) const;

    Ref<ServerPlayer> m_Player;
    RubberArm m_Left, m_Right;

    CLASS(PickupWithArms, PickupHoldCollide)
};
