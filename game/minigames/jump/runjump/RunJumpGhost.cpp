#include "RunJumpGhost.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/foundation/Extensions.h"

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
    if (player.HasAnyItem())
        TakeBack(player);
    player.ChangeDirection(false);
    if (const Ref<Animator> looks = object->InChildren<Animator>())
        looks->SetTrigger("Boh");
}

// The ghost takes back the coconut, which returns to its spawn point.
void RunJumpGhost::TakeBack(HoldJumpPlayer& player)
{
    AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_GhostCollect});
    player.RemoveAllItems();
    const auto giveBack = [coconut = coconut, place = spawnPoint, sound = m_GhostRespawnItem] {
        Instantiate(coconut, place->Position(), place->Rotation(), place);
        AudioHelper::PlayAudio(HelperPlayConfig{.sound = sound});
    };
    StartDelayedAction(*spawnPoint, giveBack, m_spawnDelay); // runs on the spawn point, because the ghost may be removed meanwhile
    if (flyingCoconut) {
        const Vector3 head = player.Puppet->GetBoneTransform(BasePuppetBehaviour::Bone::HEAD)->transform().Position();
        const Ref<SceneObject> flying = Instantiate(flyingCoconut, head, spawnPoint->Rotation(), spawnPoint);
        LocalMoveTo(flying->transform(), Vector3(0), m_spawnDelay).SetEase(Ease::InOut).SetClock(Clock::Game);
        Destroy(*flying, m_spawnDelay);
    }
}
