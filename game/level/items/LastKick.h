#pragma once
#include "game/characters/PlayerRenderers.h"
#include "game/framework/players/ServerPlayer.h"

// Whose kick it was: the ball wears the colour of whoever touched it last, and draws its way in it. Hard kicks are seen and heard.
class LastKick : public BRGameObject {
public:
    Ref<ServerPlayer> ByTeam(EPlayerTeam team) const;    // the last one of that team; none: nobody of it yet
    void Touch(ServerPlayer& player);                    // whoever takes it from another touches only them
    void Touch(ServerPlayer& player, const Contact& at); // also with what it holds in its hands

    void OnFirstFrame() override { Forget(); }
    void OnDisable() override { Forget(); }
    void OnContactStart(const Contact& contact) override;

private:
    void Forget();
    void Celebrate(ServerPlayer& player, Vector3 at);

    Ref<PlayerColoredRenderer> m_Rim; // none: only the ribbon tells
    Ref<TrailRenderer> m_Ribbon;

    std::map<EPlayerTeam, Ref<ServerPlayer>> m_LastOfTeam;
    double m_QuietUntil = 0; // game time

    CLASS(LastKick, BRGameObject, m_Rim, m_Ribbon)
};
