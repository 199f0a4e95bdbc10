#pragma once
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// Draws a ribbon in the player's colour behind their back. Belongs on a child object of the player, next to a TrailRenderer.
class PlayerTrail : public BRGameObject {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Ref<ServerPlayer> m_Player;
    Ref<TrailRenderer> m_Ribbon;

    CLASS(PlayerTrail, BRGameObject)
};
