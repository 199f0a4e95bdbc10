#pragma once
#include "game/characters/PlayerRenderers.h"
#include "game/framework/players/ServerPlayer.h"

// Remembers who touched a ball last. The ball and its trail take on that player's colour. Hard kicks trigger an effect and a sound.
class LastKick : public BRGameObject {
public:
    Ref<ServerPlayer> ByTeam(EPlayerTeam team) const;    // last player of that team; null: nobody yet
    void Touch(ServerPlayer& player);                    // for players who get the ball without a contact, such as by stealing it
    void Touch(ServerPlayer& player, const Contact& at); // also for contacts with an object that the player holds

    void OnFirstFrame() override { Forget(); }
    void OnDisable() override { Forget(); }
    void OnContactStart(const Contact& contact) override;

private:
    void Forget();
    void Celebrate(ServerPlayer& player, Vector3 at);

    Ref<PlayerColoredRenderer> m_Rim; // null: only the trail shows the colour
    Ref<TrailRenderer> m_Ribbon;

    std::map<EPlayerTeam, Ref<ServerPlayer>> m_LastOfTeam;
    double m_QuietUntil = 0; // game time

    CLASS(LastKick, BRGameObject, m_Rim, m_Ribbon)
};
