#pragma once
#include "game/framework/level/Minigame.h"
#include "game/net/NetworkEvent.h"
#include "ServerPlayer.h"

// Their player's face and what to do hang above apes until they have done it once: most people ask first which one is theirs, and many tap
// where one should hold. In play they are seen while that does something.
class WhoseItIs : public InLevel<BRGameObject, ISceneContextInjector> {
public:
    void OnCreate() override;
    void OnFrame() override;

    bool HasUnderstood(const std::string& guid) const { return m_HaveUnderstood.contains(guid); }

private:
    static constexpr float size = .5f; // of a face

    bool MustHold() const; // the button, in this game
    void OnButtonDown(const GubboButtonDownMessageEvent& event);
    void WatchHolding(const ServerPlayer& player);
    Ref<PlayerAvatarWidget> FaceAbove(const ServerPlayer& player) const;

    bool m_AtFeet = false; // where something above the heads must be seen

    std::set<std::string> m_HaveUnderstood;
    std::map<std::string, double> m_Pressed;                // game time
    std::map<std::string, Ref<PlayerAvatarWidget>> m_Faces; // by their players

    CLASS(WhoseItIs, BRGameObject, m_AtFeet)
};
