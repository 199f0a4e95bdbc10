#pragma once
#include "Advice.h"
#include "game/minigames/tug/TugNTugPlayer.h"

// "Tap to pull toward your arrow!"
class PullAdvice : public Advice {
public:
    explicit PullAdvice(Ref<ServerPlayer> player) : m_Player(player.As<TugNTugPlayer>()) {}

    bool AsksToPress(float foreseen) override { return true; }

private:
    Ref<TugNTugPlayer> m_Player;
};
