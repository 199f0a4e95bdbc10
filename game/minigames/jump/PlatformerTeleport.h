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
    bool m_IgnoreTeleportBlock = false; // the exit accepts them even while it is blocked

    CLASS(PlatformerTeleport, GenericTeleport, m_SwitchDirectionOnAppear, m_IgnoreTeleportBlock)
};
