#pragma once
#include "Advice.h"
#include "game/minigames/launch/SwingPlayer.h"

// "Hold to grab. Let go to fly!"
class SwingAdvice : public Advice {
public:
    explicit SwingAdvice(Ref<ServerPlayer> player) : m_Player(player.As<SwingPlayer>()) {}

    bool AsksToPress(float foreseen) override { return true; }

private:
    Ref<SwingPlayer> m_Player;
};
