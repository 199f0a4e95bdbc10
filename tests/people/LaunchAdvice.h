#pragma once
#include "Advice.h"
#include "game/minigames/launch/GolfShootingPlayer.h"

// "Hold for power. Let go to fly!"
class LaunchAdvice : public Advice {
public:
    explicit LaunchAdvice(Ref<ServerPlayer> player) : m_Player(player.As<GolfShootingPlayer>()) {}

    bool AsksToPress(float foreseen) override { return true; }

private:
    Ref<GolfShootingPlayer> m_Player;
};
