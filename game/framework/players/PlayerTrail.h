#pragma once
#include "engine/render/Renderer.h"
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// Below a player, with a TrailRenderer: a ribbon of their colour behind their back.
class PlayerTrail : public BRGameObject {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Ref<ServerPlayer> m_Player;
    Ref<TrailRenderer> m_Ribbon;

    CLASS(PlayerTrail, BRGameObject)
};
