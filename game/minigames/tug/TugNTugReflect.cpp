#include "TugNTugReflect.h"
#include "engine/physics/Physics.h"
#include "game/camera/CameraControllers.h"
#include "TugNTugBall.h"
#include "TugNTugCoopObject.h"
#include "TugNTugFlying.h"
#include "TugNTugPlayer.h"
#include "TugNTugWeight.h"

REGISTER(TugNTugReflect)
REGISTER(TugNTugBallRespawner)

void TugNTugReflect::OnCreate()
{
    Inject(tugNTugSceneContext, *object);
    BREvents::AddListener(this, &TugNTugReflect::OnDisputed);
    if (m_OverrideRules)
        return;
    m_AddForce = tugNTugSceneContext->TugNTugRules()->BallShieldNormal;
    m_AddForceWhenDisputed = tugNTugSceneContext->TugNTugRules()->BallShieldDisputed;
}

// The shield is strong as long as both players pull, or for a while after both have tapped.
bool TugNTugReflect::IsStrong() const
{
    return tugNTugSceneContext->TugNTugRules()->Controls == TugNTugRules::ControlScheme::TAP
               ? Time::game < m_LastDisputedTime + DisputeDelay()
               : object->InChildren<TugNTugCoopObject>()->State() == TugNTugCoopObject::EState::DISPUTED;
}

void TugNTugReflect::OnContactStart(const Contact& contact)
{
    constexpr float rest = .1f; // seconds, because a ball that goes round an end of the shield touches it twice
    const auto ball = contact.object->Get<TugNTugFlying>();
    const bool isPlayer = contact.own->object->InParents<TugNTugHandle>() != nullptr;
    if (!ball || isPlayer || Time::game < m_LastHit + rest)
        return;
    const Vector3 normal = Normal(contact);
    const bool isFromBehind = glm::dot(normal, transform().Forward()) > .3f, isLeaving = glm::dot(ball->OldVelocity(), normal) >= 0;
    if (isFromBehind || isLeaving)
        return;
    m_LastHit = Time::game;
    Return(*ball, glm::reflect(Normalize(ball->OldVelocity()), normal), contact.points.front().position);
}

// Surface normal towards the ball. The farther from the middle the ball hits, the farther outwards the normal points.
Vector3 TugNTugReflect::Normal(const Contact& contact) const
{
    const Vector3 flat = -contact.points.front().normal;
    const float across = glm::dot(contact.points.front().position - transform().Position(), transform().Right());
    const bool isFace = glm::dot(flat, -transform().Forward()) > .7f;
    return isFace ? Normalize(flat + transform().Right() * (across / m_Roundness)) : flat;
}

void TugNTugReflect::Return(TugNTugFlying& ball, Vector3 direction, Vector3 where)
{
    const float speed = glm::length(ball.OldVelocity());
    const bool isStrong = IsStrong();
    ball.cachedRigidbody()->SetVelocity(direction * (speed + (isStrong ? m_AddForceWhenDisputed : m_AddForce)));
    if (const auto recoil = object->InChildren<TugNTugRecoil>())
        recoil->Hit(where, speed);
    if (isStrong)
        return Smash(ball, where);
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_COLLISIONEFFECTLARGE, where, Up);
    if (!ball.object->Get<TugNTugBallPowerUp>())
        return;
    // Otherwise, a ball that hits the shield again would be listed twice.
    std::erase_if(m_BallsThatCanBePoweredUp, [&](const Returned& returned) { return returned.ball == &ball; });
    m_BallsThatCanBePoweredUp.push_back({ball, Time::game + tugNTugSceneContext->TugNTugRules()->PowerUpAfterHitTime});
}

void TugNTugReflect::OnDisputed(const TugNTugCoopDisputedStart& event)
{
    if (event.Team != object->InChildren<TugNTugCoopObject>()->Team)
        return;
    m_LastDisputedTime = Time::game;
    std::erase_if(m_BallsThatCanBePoweredUp, [](const Returned& returned) {
        return !returned.ball || Time::game > returned.until || returned.ball->object->Get<TugNTugBall>()->Destroyed();
    });
    for (const Returned& returned : m_BallsThatCanBePoweredUp) {
        RigidBody& body = *returned.ball->cachedRigidbody();
        body.SetVelocity(body.Velocity() + Normalize(body.Velocity()) * m_AddForceWhenDisputed);
        Smash(*returned.ball, returned.ball->transform().Position());
    }
}

// The reward for pulling at the same time: the shield lunges and the ball burns.
void TugNTugReflect::Smash(TugNTugFlying& ball, Vector3 where)
{
    object->InChildren<TugNTugCoopObject>()->PlayGubboHitBallAudio();
    if (const auto power = ball.object->Get<TugNTugBallPowerUp>())
        power->ActivatePowerUp();
    if (m_SmashEffect)
        Destroy(Instantiate(m_SmashEffect, where, transform().Rotation(), tugNTugSceneContext->transform()), 2);
    if (const auto recoil = object->InChildren<TugNTugRecoil>())
        recoil->Lunge();
    if (const auto camera = tugNTugSceneContext->CameraController())
        camera->ShakeSmall();
}

void TugNTugBallRespawner::OnTriggerStay(Collider& other)
{
    const auto ball = (other.Body() ? other.Body()->object : other.object)->Get<TugNTugBall>();
    const auto shared = object->InParents<TugNTugCoopObject>();
    if (!ball || ball->Destroyed())
        return;
    const bool isOnItsWayOut = glm::dot(ball->cachedRigidbody()->Velocity(), shared->Body()->transform().Forward()) > 0;
    if (m_OnlyOnItsWayBack && isOnItsWayOut)
        return;
    const auto distance = [&](const Ref<TugNTugHandle>& handle) {
        return handle->Player() ? glm::distance(handle->Player()->transform().Position(), ball->transform().Position()) : Infinity;
    };
    const bool isRightNearer = distance(shared->HandleRight()) < distance(shared->HandleLeft());
    if (const auto hit = (isRightNearer ? shared->HandleRight() : shared->HandleLeft())->Player())
        hit->HitFromBehind();
    ball->SetDestroyed(true);
    Caught(*ball, shared->Team == EPlayerTeam::One ? "Spawner1" : "Spawner2");
}
