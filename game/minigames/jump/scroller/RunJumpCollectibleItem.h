#pragma once
#include "game/level/items/PickupObjectBase.h"
#include "game/minigames/jump/runjump/RunJumpPlayer.h"

// A banana for runners.
class RunJumpCollectibleItem : public PickupObjectBase {
public:
    bool CanPickup(ServerPlayer& player) override { return player.CanScore() && !player.IsInState(HoldJumpPlayer::RESPAWN); }
    void OnPickup(ServerPlayer& player) override;

private:
    RunJumpPlayer::EScoreType m_ScoreType = RunJumpPlayer::EScoreType::BANANA;
    bool IsLevelFinisher = false;

    CLASS(RunJumpCollectibleItem, PickupObjectBase, m_ScoreType, IsLevelFinisher)
};
