#pragma once
#include "game/framework/level/Minigame.h"
#include "game/net/NetworkEvent.h"
#include "ServerPlayer.h"

// Shows the player's face and TAP or HOLD above each ape until the player has done that once: most people first ask which ape is theirs,
// and many tap where they should hold. During gameplay, the sign is only visible while the button has an effect.
class ButtonHints : public InLevel<BRGameObject, ISceneContextInjector> {
public:
    void OnCreate() override;
    void OnFrame() override;

    bool HasUnderstood(const std::string& guid) const { return m_HaveUnderstood.contains(guid); }

private:
    static constexpr float size = .5f; // scale of a face

    bool MustHold() const; // in this game, players hold the button instead of tapping it
    void OnButtonDown(const GubboButtonDownMessageEvent& event);
    void WatchHolding(const ServerPlayer& player);
    Ref<PlayerAvatarWidget> FaceAbove(const ServerPlayer& player) const;

    bool m_AtFeet = false; // true: faces are at the feet, to keep the view above the heads free

    std::set<std::string> m_HaveUnderstood;
    std::map<std::string, double> m_Pressed;                // guid → game time of the last press
    std::map<std::string, Ref<PlayerAvatarWidget>> m_Faces; // guid → face

    CLASS(ButtonHints, BRGameObject, m_AtFeet)
};
