#include "RunJumpGhost.h"
#include "engine/animation/Animator.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/Extensions.h"
#include "game/level/hazards/GenericTuvrekGhost.h"

REGISTER(RunJumpGhost)

void RunJumpGhost::OnTriggerEnter(Collider& other)
{
    const Ref<HoldJumpPlayer> player = other.object->InParents<HoldJumpPlayer>();
    if (!player || Time::game < m_LeavesAloneUntil[player])
        return;
    m_LeavesAloneUntil[player] = Infinity;
    ProcessCollision(*player);
}

void RunJumpGhost::OnTriggerExit(Collider& other)
{
    if (const Ref<HoldJumpPlayer> player = other.object->InParents<HoldJumpPlayer>())
        m_LeavesAloneUntil[player] = Time::game + m_CollisionCooldown;
}

void RunJumpGhost::ProcessCollision(HoldJumpPlayer& player)
{
    if (player.HasAnyItem()) {
        AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_GhostCollect});
        player.RemoveAllItems();
        StartDelayedAction(*this, {this, &RunJumpGhost::SpawnCoconut}, m_spawnDelay);
    }
    player.ChangeDirection(false);
    GenericTuvrekGhost::Frighten(player);
    if (const Ref<Animator> looks = object->InChildren<Animator>())
        looks->SetTrigger("Boh");
}

void RunJumpGhost::SpawnCoconut()
{
    Instantiate(coconut, spawnPoint->Position(), spawnPoint->Rotation(), spawnPoint);
    AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_GhostRespawnItem});
}
