#pragma once
#include "game/framework/level/Minigame.h"
#include "game/net/NetworkEvent.h"
#include "ServerPlayer.h"

// Their player's face and what to do hang above apes, until they press for the first time: most people ask first which one is theirs.
class WhoseItIs : public InLevel<BRGameObject, ISceneContextInjector> {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnButtonDown(const GubboButtonDownMessageEvent& event);
    Ref<PlayerAvatarWidget> FaceAbove(const ServerPlayer& player) const;

    std::set<std::string> m_HavePressed;
    std::map<std::string, Ref<PlayerAvatarWidget>> m_Faces; // by their players

    CLASS(WhoseItIs, BRGameObject)
};
