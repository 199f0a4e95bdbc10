#include "RunJumpSplineFollower.h"
#include "engine/animation/Animator.h"
#include "engine/animation/TweenPath.h"
#include "game/audio/AudioHelper.h"

REGISTER(RunJumpSplineFollower)

void RunJumpSplineFollower::ProcessCollision(Collider& other)
{
    const Ref<HoldJumpPlayer> runner = other.object->tag == "Player" ? other.object->InParents<HoldJumpPlayer>() : nullptr;
    if (!runner || !runner->IsOnItsWay() || !LayerFilter.Has(other.object->layer) || !m_playerIDs.insert(runner->PlayerID).second)
        return;
    if (m_ChangeDirectionOnEnter)
        runner->ChangeDirection(false);

    Path path = *object->Get<TweenPath>();
    if (const Ref<Animator> cannon = object->InParents<Animator>()) // points count from it
        for (Vector3& point : path.waypoints)
            point -= Vector3(Vector2(cannon->transform().Position()), 0);
    path.lockedPosition = Axes::Z;
    path.lockedRotation = Axes::XZ;
    FollowPath(runner->MovableRoot()->transform(), path);
    HoldJumpPlayer::Play(m_PFX, other.WorldBounds().center, Normalize(-transform().Position()));
    AudioHelper::PlayAudio(m_SFX);
}

void RunJumpSplineFollower::OnTriggerExit(Collider& other)
{
    if (const Ref<HoldJumpPlayer> runner = other.object->tag == "Player" ? other.object->InParents<HoldJumpPlayer>() : nullptr)
        m_playerIDs.erase(runner->PlayerID);
}
