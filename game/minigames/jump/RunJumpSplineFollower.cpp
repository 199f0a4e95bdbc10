#include "RunJumpSplineFollower.h"
#include "engine/animation/Animator.h"
#include "engine/animation/TweenPath.h"
#include "game/audio/AudioHelper.h"
#include "game/fx/ParticleHelper.h"

REGISTER(RunJumpSplineFollower)

void RunJumpSplineFollower::ProcessCollision(Collider& other)
{
    const Ref<HoldJumpPlayer> runner = other.object->tag == "Player" ? other.object->InParents<HoldJumpPlayer>() : nullptr;
    if (!runner || !runner->IsOnItsWay() || !LayerFilter.Has(other.object->layer) || !m_playerIDs.insert(runner->PlayerID).second)
        return;
    if (m_Muzzle)
        StartRoutine(LoadCR(runner));
    else
        Shoot(*runner, other.WorldBounds().center);
}

// Head first, so that only its legs are seen. Whoever carries something sits in it and holds that out.
Routine RunJumpSplineFollower::LoadCR(Ref<HoldJumpPlayer> runner)
{
    constexpr float leap = .1f; // seconds into the muzzle
    const Ref<Animator> looks = object->InChildren<Animator>();
    const Ref<RigidBody> body = runner->MovableRoot();
    const Vector3 from = body->Position();
    looks->SetTrigger("Loaded");
    if (const bool isOnLeft = m_Muzzle->Position().x > transform().Position().x; runner->MovingLeft != isOnLeft)
        runner->ChangeDirection(true);
    runner->ChangeState(HoldJumpPlayer::IN_MODIFIER);
    runner->SetAnimationTrigger(runner->HasAnyItem() ? "Loaded" : "Stuck");
    runner->PlayerInputEnabled = runner->ShouldCheckCollisions = false;
    for (float passed = 0; passed < m_Fuse && runner->IsInState(HoldJumpPlayer::IN_MODIFIER); passed += Time::delta) {
        body->transform().SetPosition(glm::mix(from, m_Muzzle->Position(), std::min(passed / leap, 1.f)));
        body->SetVelocity(Vector3(0));
        co_await NextFrame();
        if (!runner)
            co_return;
    }
    body->transform().SetPosition({Vector2(body->Position()), from.z});
    runner->ShouldCheckCollisions = true;
    runner->PlayerInputEnabled = !runner->IsInState(ServerPlayer::EState::RESULT);
    looks->SetTrigger("Fires");
    if (!runner->IsInState(HoldJumpPlayer::IN_MODIFIER)) // the game is over
        co_return;
    runner->ChangeState(HoldJumpPlayer::FALLING);
    runner->SetAnimationTrigger("Flying");
    Shoot(*runner, m_Muzzle->Position() + Up);
}

void RunJumpSplineFollower::Shoot(HoldJumpPlayer& runner, Vector3 from)
{
    if (m_ChangeDirectionOnEnter)
        runner.ChangeDirection(false);

    Path path = *object->Get<TweenPath>();
    if (const Ref<Animator> cannon = object->InParents<Animator>()) // points count from it
        for (Vector3& point : path.waypoints)
            point -= Vector3(Vector2(cannon->transform().Position()), 0);
    path.lockedPosition = Axes::Z;
    path.lockedRotation = Axes::XZ;
    FollowPath(runner.MovableRoot()->transform(), path);
    HoldJumpPlayer::Play(m_PFX, from, Normalize(-transform().Position()));
    ParticleHelper::PlayParticleSystem(m_Trail, from, Up, path.duration, false, runner.VisualsCenter);
    AudioHelper::PlayAudio(m_SFX);
}

void RunJumpSplineFollower::OnTriggerExit(Collider& other)
{
    if (const Ref<HoldJumpPlayer> runner = other.object->tag == "Player" ? other.object->InParents<HoldJumpPlayer>() : nullptr)
        m_playerIDs.erase(runner->PlayerID);
}
