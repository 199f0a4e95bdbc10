#pragma once
#include "Advice.h"
#include "game/minigames/jump/WobbleJumpPlayer.h"

// "Tap to jump the way your ape leans!"
class WobbleAdvice : public Advice {
public:
    explicit WobbleAdvice(Ref<ServerPlayer> player) : m_Player(player.As<WobbleJumpPlayer>()) {}

    bool AsksToPress(float foreseen) override { return true; }

private:
    Ref<WobbleJumpPlayer> m_Player;
};
