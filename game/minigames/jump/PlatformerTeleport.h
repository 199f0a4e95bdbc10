#pragma once
#include "game/level/hazards/Teleports.h"

// For apes that run by themselves: they may turn round on the way.
class PlatformerTeleport : public GenericTeleport {
public:
    void OnTriggerEnter(Collider& other) override;

protected:
    void Leave(ServerPlayer& player) override;

private:
    bool m_SwitchDirectionOnAppear = false;
    bool m_IgnoreTeleportBlock = false; // the exit takes them at any time

    CLASS(PlatformerTeleport, GenericTeleport, m_SwitchDirectionOnAppear, m_IgnoreTeleportBlock)
};
