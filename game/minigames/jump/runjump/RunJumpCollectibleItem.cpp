#include "RunJumpCollectibleItem.h"

REGISTER(RunJumpCollectibleItem)

void RunJumpCollectibleItem::OnPickup(ServerPlayer& player)
{
    constexpr int32_t banana = 1, megaBanana = 5; // missing: ScrollerRules.MegaBananaPoints
    PickupObjectBase::OnPickup(player);
    player.Score(m_ScoreType, object, m_ScoreType == RunJumpPlayer::EScoreType::MEGABANANA ? megaBanana : banana);
    // missing: ScrollerGameState.ReachedGoal when IsLevelFinisher is set, in its scene
}
