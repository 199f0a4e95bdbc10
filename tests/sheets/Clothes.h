#pragma once
#include "game/framework/players/ServerPlayerManager.h"

namespace sheets {
// What the four players of a sheet wear.
inline const std::array<std::vector<EAvatarPropId>, 4> clothes{
    {{EAvatarPropId::HEAD_OBJECT_BASEBALLCAP, EAvatarPropId::ACC_OBJECT_STARSHADES},
     {EAvatarPropId::ACC_OBJECT_HEADPHONES, EAvatarPropId::FEET_OBJECT_BUNNYSLIPPERS},
     {EAvatarPropId::HEAD_OBJECT_PIRATEHAT, EAvatarPropId::ACC_OBJECT_EYEPATCH},
     {EAvatarPropId::HEAD_OBJECT_TIARA, EAvatarPropId::FEET_OBJECT_SOCKS}}};

// Replaces the televisions that AI players wear. These disappear at the end of the frame.
inline void Dress(ServerPlayer& player)
{
    if (const auto& own = clothes.at(player.PlayerID);
        player.playerData->Props() != own) // keep the same clothes: new copies might hide faults of the old ones
        player.SetProps(own);
}
}
