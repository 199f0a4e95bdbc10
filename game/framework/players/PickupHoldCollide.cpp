#include "PickupHoldCollide.h"
#include "engine/physics/Physics.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/foundation/D.h"
#include "ServerPlayer.h"

REGISTER(PickupHoldCollide, FinishGettingObject)

// Touching

void PickupHoldCollide::OnContactStart(const Contact& contact)
{
    if (m_PickupCollisionType == eCollisionType::Collision || !IsForPickup(*contact.object))
        ProcessCollision(*contact.object);
}

void PickupHoldCollide::OnTriggerEnter(Collider& other)
{
    if (m_PickupCollisionType == eCollisionType::Trigger && IsForPickup(*other.object))
        ProcessCollision(*other.object);
}

void PickupHoldCollide::ProcessCollision(SceneObject& touched)
{
    const auto other = touched.Get<PickupHoldCollide>();
    const auto handsOff = [this] { return Time::game < m_HandsOffUntil; };
    const auto take = [this](Ref<SceneObject> taken) {
        GetTheObject(taken);
        ObjectPickedUpEvent(taken);
    };
    if (other && m_CollisionBehaviour == eCollisionBehaviour::Steal && !handsOff() && !HasObject())
        if (const Ref<SceneObject> stolen = other->StealObject(*this))
            take(stolen);
    if (other && other->m_CollisionBehaviour == eCollisionBehaviour::ThrowAway && !HasObject())
        KeepHandsOff(m_HandsOffTimeIfBumping);
    if (m_CollisionBehaviour == eCollisionBehaviour::ThrowAway && HasObject() && !handsOff() && IsThrowAway(touched))
        ThrowAway(touched);
    if (IsForPickup(touched) && !handsOff() && !HasObject())
        take(touched);
}

bool PickupHoldCollide::IsForPickup(const SceneObject& touched) const
{
    return !m_PickupObjectTag.empty() && touched.tag == m_PickupObjectTag; // most objects have an empty tag
}

bool PickupHoldCollide::IsThrowAway(const SceneObject& touched) const
{
    return m_ThrowAwayLayers.Has(touched.layer) || Contains(m_ThrowAwayTags, touched.tag);
}

// Losing the object

static void SetHeld(const SceneObject& thing, bool held)
{
    if (const auto collider = thing.Get<Collider>())
        collider->SetEnabled(!held);
    if (const auto body = thing.Get<RigidBody>())
        body->kinematic = held;
}

Ref<SceneObject> PickupHoldCollide::LetGo()
{
    m_ObjectJumpCoroutine.Stop();
    m_Object->transform().SetParent({});
    return std::exchange(m_Object, nullptr);
}

Ref<SceneObject> PickupHoldCollide::StealObject(PickupHoldCollide&)
{
    if (!HasObject() || Time::game < m_ProtectedUntil)
        return nullptr;
    const Ref<SceneObject> stolen = LetGo();
    ObjectStolenEvent(stolen);
    return stolen;
}

Ref<SceneObject> PickupHoldCollide::DropObject(bool triggerHandsOff)
{
    if (!HasObject())
        return nullptr;
    const Ref<SceneObject> dropped = LetGo();
    SetHeld(*dropped, false);
    ObjectThrownEvent(dropped);
    if (triggerHandsOff)
        KeepHandsOff(m_HandsOffTimeIfBumped);
    return dropped;
}

Vector3 PickupHoldCollide::ThrowDirection(const SceneObject& touched) const
{
    using enum eThrowAwayDirection;
    const bool isOwn = m_ThrowAwayDirection == InDirectionOfMovementOfThis || m_ThrowAwayDirection == InOppositeDirectionOfMovementOfThis;
    const bool isOpposite =
        m_ThrowAwayDirection == InOppositeDirectionOfMovementOfThis || m_ThrowAwayDirection == InOppositeDirectionOfMovementOfOtherObject;
    const Ref<RigidBody> body = isOwn ? cachedRigidbody() : touched.Get<RigidBody>();
    const Vector3 velocity = body ? body->Velocity() : Vector3(0);
    const float turn = Random::game.Range(-m_DirectionAngleDeviation, m_DirectionAngleDeviation);
    const Vector3 direction = Euler({0, turn, 0}) * (isOpposite ? -velocity : velocity);
    return m_ScaleThrowAwayForceWithSpeed ? direction : Normalize(direction);
}

void PickupHoldCollide::ThrowAway(const SceneObject& touched)
{
    Vector3 force = ThrowDirection(touched) * m_ThrowAwayForceMagnitude;
    if (m_GiveaBallImpulseUp)
        force += Up * m_UpImpulseMagnitute;
    D::CoreLog(Format("force applied:({0:0.0}, {1:0.0}, {2:0.0}) magnitude: {3}", force.x, force.y, force.z, glm::length(force)));
    const Ref<SceneObject> thrown = LetGo();
    SetHeld(*thrown, false);
    if (const auto body = thrown->Get<RigidBody>())
        body->AddForce(force, ForceMode::Impulse);
    ObjectThrownEvent(thrown); // last, because listeners may change the flight
    KeepHandsOff(m_HandsOffTimeIfBumped);
}

void PickupHoldCollide::KeepHandsOff(float seconds) { m_HandsOffUntil = std::max(m_HandsOffUntil, Time::game + seconds); }

// Getting the object

void PickupHoldCollide::GetTheObject(Ref<SceneObject> taken)
{
    SetHeld(*taken, true);
    m_Object = taken;
    m_ProtectedUntil = Time::game + m_ObjectStealProtectionTime;
    m_ObjectJumpCoroutine = StartRoutine(JumpIntoHandsCR());
}

Routine PickupHoldCollide::JumpIntoHandsCR()
{
    constexpr float height = 1; // metres
    const Vector3 from = m_Object->transform().Position();
    const Quaternion fromRotation = m_Object->transform().Rotation();
    for (float passed = 0; passed < m_ObjectJumpAnimDuration; co_await NextFrame()) {
        if (!m_Object) // destroyed during the jump
            co_return;
        passed += Time::delta;
        const float progress = std::min(passed / m_ObjectJumpAnimDuration, 1.f);
        m_Object->transform().SetPosition(Lerp(from, GetObjectPos(), progress) + Up * (std::sin(progress * Pi) * height));
        m_Object->transform().SetRotation(Slerp(fromRotation, GetObjectRot(), progress));
        ObjectGettingProgress(m_Object, progress);
    }
    if (m_Object)
        PutIntoHands();
}

Ref<Transform> PickupHoldCollide::BoneTransform(Bone bone) const
{
    if (bone == Bone::ROOT)
        return &transform();
    const Ref<SceneObject> found = object->Get<ServerPlayer>()->Puppet->GetBoneTransform(bone);
    return found ? &found->transform() : &transform();
}

void PickupHoldCollide::PutIntoHands()
{
    m_Object->transform().SetParent(GetObjectParent());
    m_Object->transform().SetPosition(GetObjectPos());
    m_Object->transform().SetRotation(GetObjectRot());
}

void PickupHoldCollide::FinishGettingObject()
{
    if (!m_ObjectJumpCoroutine.IsActive())
        return;
    m_ObjectJumpCoroutine.Stop();
    PutIntoHands();
}
