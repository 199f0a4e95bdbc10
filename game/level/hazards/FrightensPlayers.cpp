#include "FrightensPlayers.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(FrightensPlayers)

void FrightensPlayers::OnTriggerEnter(Collider& other)
{
    const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>();
    if (!player || !player->Puppet)
        return;
    const auto [last, isFirst] = m_FrightenedAt.try_emplace(player, Time::game);
    if (!isFirst && Time::game < last->second + m_RestTime)
        return;
    last->second = Time::game;
    AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_Laugh});
    player->SetAnimationTrigger("Frightened");
    player->Puppet->Squash(-.35f);
}
