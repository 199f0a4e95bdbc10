#include "SwingRing.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(SwingRing)

// A foot that brushes it would close both ends to the ape for a while.
void SwingRing::OnTriggerEnter(Collider& other)
{
    if (const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>(); !player || player->CanTeleport())
        GenericTeleport::OnTriggerEnter(other);
}
