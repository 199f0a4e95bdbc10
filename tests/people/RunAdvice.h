#pragma once
#include "Advice.h"
#include "game/minigames/jump/HoldJumpPlayer.h"

// "Tap to jump!"
class RunAdvice : public Advice {
public:
    explicit RunAdvice(Ref<ServerPlayer> player) : m_Player(player.As<HoldJumpPlayer>()) {}

    bool AsksToPress(float foreseen) override { return true; }

private:
    Ref<HoldJumpPlayer> m_Player;
};
