#include "PlatformerTeleport.h"
#include "HoldJumpPlayer.h"

REGISTER(PlatformerTeleport)

void PlatformerTeleport::OnTriggerEnter(Collider& other)
{
    if (!HasTarget())
        return;
    if (const Ref<ServerPlayer> player = PlayerOf(other)) {
        if (IsClosedTo(*player->object))
            return;
        CloseTo(*player->object, EntryBlockTime);
        if (m_TeleportToTransform) {
            if (!m_TeleportToTeleport) // otherwise, the other teleport turns the player
                Leave(*player);
            SendToTarget(*player);
        }
        if (m_TeleportToTeleport)
            m_TeleportToTeleport->TeleportToMe(*player, *this, m_IgnoreTeleportBlock);
        return;
    }
    const Ref<RigidBody> body = other.object->Get<RigidBody>();
    if (!body || !m_FilterLayers.Has(other.object->layer) || IsClosedTo(*other.object))
        return;
    CloseTo(*other.object, m_TeleportBackBlockTime);
    if (m_TeleportToTransform)
        SendToTarget(*body);
    else
        m_TeleportToTeleport->TeleportToMe(*other.object, *this, m_IgnoreTeleportBlock);
}

void PlatformerTeleport::Leave(ServerPlayer& player)
{
    if (!m_SwitchDirectionOnAppear)
        return;
    Transform& ape = *player.Puppet->Root();
    ape.SetEulerAngles(ape.EulerAngles() * Vector3(1, -1, 1));
    if (const Ref<HoldJumpPlayer> runner = Ref(&player).As<HoldJumpPlayer>())
        runner->MovingLeft = !runner->MovingLeft;
}
