#pragma once
#include "game/characters/RubberArm.h"
#include "game/framework/players/PickupHoldCollide.h"

class ServerPlayer;

// The ape's arms reach for what it carries, wherever that is: each game poses them.
class PickupWithArms : public PickupHoldCollide {
public:
    static constexpr int order = CharactersAreInPlace;

    void OnFirstFrame() override;

protected:
    Vector3 SeenAt(Vector3 place) const; // where a hand has to be for that: apes are drawn aside of where they are

    Ref<ServerPlayer> m_Player;
    RubberArm m_Left, m_Right;

    CLASS(PickupWithArms, PickupHoldCollide)
};
