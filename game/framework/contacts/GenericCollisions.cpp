#include "GenericCollisions.h"

REGISTER(GenericCollisions, SetCollisionEffectScale)

Vector3 GenericCollisions::ExtraForce::Clamp(Vector3 force) const { return limited ? glm::clamp(force, -limit, limit) : force; }

Vector3 GenericCollisions::ExtraForceClamp(Vector3 force) { return {force.x, std::clamp(force.y, 0.f, 15.f), force.z}; }

void GenericCollisions::OnCreate()
{
    BRMonoBehaviour::OnCreate();
    PhysicsController = object->Get<GenericPhysicsController>();
}

void GenericCollisions::OnContactStart(const Contact& contact)
{
    if (!PhysicsController) // ground or an item: the object that touches it handles the collision
        return;
    const Ref<GenericCollisions> other = contact.collider->object->Get<GenericCollisions>();
    if (other && other->IsPlayer)
        HitPlayer(*other, contact);
    else if (other)
        HitOther(*other, contact);
    else if (PhysicsController->DashDurationActive)
        BREvents::Raise(JumpEvents::DashCollision(PhysicsController->PlayerID, -1, contact));
}

void GenericCollisions::HitPlayer(GenericCollisions& other, const Contact& contact)
{
    const int hitted = other.PhysicsController ? other.PhysicsController->PlayerID : -1;
    BREvents::Raise(JumpEvents::OtherPlayerCollision(PhysicsController->PlayerID, hitted, contact));
    Show(m_CollisionEffectPlayer, contact);
    if (b_FallOnPlayerCollision)
        StopRising();
    PushAndBounce(other, m_ExtraPushForcePlayer, m_ExtraBounceForcePlayer);
    if (PhysicsController->DashDurationActive)
        BREvents::Raise(JumpEvents::DashCollision(PhysicsController->PlayerID, hitted, contact));
    if (m_BreaksDashPlayer && PhysicsController->DashStopOnCollision)
        PhysicsController->DashBreak();
}

void GenericCollisions::HitOther(GenericCollisions& other, const Contact& contact)
{
    if (contact.collider->object->tag == "Ground") {
        if (PhysicsController->StayGroundedAfterLand)
            object->Get<RigidBody>()->constraints |= RigidBody::AlongY;
        if (PhysicsController->InAir)
            return Land(contact);
    }
    if (b_FallOnDefaultCollision)
        StopRising();
    Show(m_UsePlayerEffectForDefault ? m_CollisionEffectPlayer : m_CollisionEffectDefault, contact);
    PushAndBounce(other, m_ExtraPushForceDefault, m_ExtraBounceForceDefault);
    if (PhysicsController->DashDurationActive)
        BREvents::Raise(JumpEvents::DashCollision(PhysicsController->PlayerID, -1, contact));
    if (m_BreaksDashDefault && PhysicsController->DashStopOnCollision)
        PhysicsController->DashBreak();
}

void GenericCollisions::Land(const Contact& contact)
{
    PhysicsController->InAir = false;
    Show(UsePlayerEffectForGround ? m_CollisionEffectPlayer : m_CollisionEffectGround, contact);
    if (m_ExtraBounceForceGround.strength > 0) {
        PhysicsController->InAir = true;
        const Vector3 force = contact.points[0].normal * m_ExtraBounceForceGround.strength;
        PhysicsController->PhysicsRigidbody->AddForce(m_ExtraBounceForceGround.Clamp(force), ForceMode::Impulse);
    }
    BREvents::Raise(JumpEvents::JumpEnd(PhysicsController->PlayerID));
}

void GenericCollisions::PushAndBounce(GenericCollisions& other, const ExtraForce& push, const ExtraForce& bounce)
{
    const Ref<GenericPhysicsController> own = PhysicsController, its = other.PhysicsController; // null for some items
    const Vector3 towards = Normalize(other.transform().Position() - transform().Position());
    const auto force = [](const ExtraForce& extra, Vector3 direction, bool isInAir) {
        return extra.Clamp((isInAir ? Normalize(direction + Up) : direction) * extra.strength);
    };
    if (push.strength > 0 && its && (!push.onlyWithDash || own->DashDurationActive))
        its->PhysicsRigidbody->AddForce(force(push, towards, own->InAir), ForceMode::Impulse);
    if (bounce.strength > 0)
        own->PhysicsRigidbody->AddForce(force(bounce, -towards, its && its->InAir), ForceMode::Impulse);
}

void GenericCollisions::StopRising()
{
    const Ref<RigidBody> body = object->Get<RigidBody>();
    const Vector3 velocity = body->Velocity();
    if (velocity.y > 0)
        body->SetVelocity({velocity.x, 0, velocity.z});
}

void GenericCollisions::Show(const MomentaryEffect& effect, const Contact& contact) const
{
    if (const Ref<SceneObject> shown = effect.Spawn(contact.points[0].position))
        shown->transform().SetLocalScale(Vector3(m_CurrentEffectScale));
}
