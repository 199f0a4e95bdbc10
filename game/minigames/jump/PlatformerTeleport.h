#pragma once
#include "game/level/hazards/Teleports.h"

// A teleport for runners, which can turn them round on the way.
class PlatformerTeleport : public GenericTeleport {
public:
    void OnTriggerEnter(Collider& other) override;

protected:
    void Leave(ServerPlayer& player) override;

private:
    bool m_SwitchDirectionOnAppear = false;
    bool m_IgnoreTeleportBlock = false; // runners may arrive even while the exit is blocked

    CLASS(PlatformerTeleport, GenericTeleport, m_SwitchDirectionOnAppear, m_IgnoreTeleportBlock)
};
