#pragma once
#include "game/framework/level/Minigame.h"
#include "ServerPlayer.h"

// Their player's face and what to do hang above apes, until they press for the first time: most people ask first which one is theirs.
class WhoseItIs : public InLevel<BRGameObject, ISceneContextInjector> {
public:
    void OnFrame() override;

private:
    static void ShowAbove(const ServerPlayer& player);

    std::set<Ref<ServerPlayer>> m_HavePressed;

    CLASS(WhoseItIs, BRGameObject)
};
