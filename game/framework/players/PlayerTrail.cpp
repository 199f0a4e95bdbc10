#include "PlayerTrail.h"
#include "ServerPlayer.h"

REGISTER(PlayerTrail)

void PlayerTrail::OnFirstFrame()
{
    const Ref<ServerPlayer> player = object->InParents<ServerPlayer>();
    const Ref<TrailRenderer> ribbon = object->Get<TrailRenderer>();
    transform().SetParent(player->VisualsCenter, false);
    ribbon->startColor = player->avatarInfo->AvatarColor().WithAlpha(.8f);
    ribbon->endColor = player->avatarInfo->AvatarColor().WithAlpha(0);
    ribbon->Clear();
}
