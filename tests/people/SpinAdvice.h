#pragma once
#include "Advice.h"
#include "game/minigames/spin/RotateMovePlayer.h"

// "Your arrow points the right way? Hold to run!"
class SpinAdvice : public Advice {
public:
    explicit SpinAdvice(Ref<ServerPlayer> player) : m_Player(player.As<RotateMovePlayer>()) {}

    bool AsksToPress(float foreseen) override { return true; }

private:
    Ref<RotateMovePlayer> m_Player;
};
