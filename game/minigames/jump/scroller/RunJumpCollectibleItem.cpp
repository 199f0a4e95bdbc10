#include "RunJumpCollectibleItem.h"
#include "Scroller.h"

REGISTER(RunJumpCollectibleItem)

void RunJumpCollectibleItem::OnPickup(ServerPlayer& player)
{
    PickupObjectBase::OnPickup(player);
    const bool isMega = m_ScoreType == RunJumpPlayer::EScoreType::MEGABANANA;
    player.Score(m_ScoreType, object, isMega ? ScrollerRules::Instance()->MegaBananaPoints : 1);
    if (!IsLevelFinisher)
        return;
    if (const Ref<ScrollerGameState> game = Find<ScrollerGameState>())
        game->ReachedGoal(player);
}
