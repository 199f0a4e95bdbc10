#include "SwingRing.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(SwingRing)

// Ignores apes that can't teleport now. Otherwise, a foot that brushes the ring would close both rings to the ape for a while.
void SwingRing::OnTriggerEnter(Collider& other)
{
    if (const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>(); !player || player->CanTeleport())
        GenericTeleport::OnTriggerEnter(other);
}
