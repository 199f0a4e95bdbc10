#include "RunJumpSplineFollower.h"
#include "engine/animation/Animator.h"
#include "engine/animation/TweenPath.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"

REGISTER(RunJumpSplineFollower)

void RunJumpSplineFollower::ProcessCollision(Collider& other)
{
    const Ref<HoldJumpPlayer> runner = RunnerOf(*other.object);
    if (!runner || !runner->IsInPlay() || !LayerFilter.Has(other.object->layer) || !m_playerIDs.insert(runner->PlayerID).second)
        return;
    Shoot(*runner, other.WorldBounds().center);
}

void RunJumpSplineFollower::Shoot(HoldJumpPlayer& runner, Vector3 from)
{
    if (m_ChangeDirectionOnEnter)
        runner.ChangeDirection(false);
    if (const Ref<Animator> looks = object->InChildren<Animator>())
        looks->SetTrigger("Fires");

    Path path = *object->Get<TweenPath>();
    if (const Ref<Animator> cannon = object->InParents<Animator>()) // the path's points are relative to the cannon
        for (Vector3& point : path.waypoints)
            point -= Vector3(Vector2(cannon->transform().Position()), 0);
    path.lockedPosition = Axes::Z;
    path.lockedRotation = Axes::XZ;
    FollowPath(runner.MovableRoot()->transform(), path);
    HoldJumpPlayer::Play(m_PFX, from, Normalize(-transform().Position()));
    AudioHelper::PlayAudio(m_SFX);
    const auto comeOut = [&runner, trail = m_Trail] {
        runner.AvatarView->EnableAllRenderers(true);
        if (trail != ParticleList::ParticleSystems::NONE)
            ParticleHelper::PlayParticleSystem(trail, runner.VisualsCenter->Position(), Up, -1, false, runner.VisualsCenter);
    };
    if (m_BarrelTime <= 0)
        return comeOut();
    runner.AvatarView->EnableAllRenderers(false);
    StartDelayedAction(runner, comeOut, m_BarrelTime);
}

void RunJumpSplineFollower::OnTriggerExit(Collider& other)
{
    if (const Ref<HoldJumpPlayer> runner = RunnerOf(*other.object))
        m_playerIDs.erase(runner->PlayerID);
}
