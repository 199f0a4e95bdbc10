#include "Props.h"
#include "D.h"
#include "engine/render/Camera.h"
#include "game/fx/ParticleHelper.h"

REGISTER(DetachFromParentOrganizer)
REGISTER(DetachFromParent)
REGISTER(DetachFromParentOnCollision)
REGISTER(GenericDestroyOnImpact)
REGISTER(GenericDestroyOnImpactWithHealth)
REGISTER(RecoverableGameObject, CacheRecoverPosition, Recover)
REGISTER(BoundsChecker)
REGISTER(Disabler, Disable, Enable)
REGISTER(DeactivateOnLayerCollision)
REGISTER(RigidbodySleepOnAwake)

Ref<SceneObject> DetachFromParentOrganizer::DetachableRoot()
{
    if (!m_DetachableRoot)
        m_DetachableRoot = New<SceneObject>("DetachableRoot for " + object->name);
    return m_DetachableRoot;
}
void DetachFromParentOrganizer::OnEnable()
{
    if (m_DetachableRoot)
        m_DetachableRoot->SetActive(true);
}
void DetachFromParentOrganizer::OnDisable()
{
    if (m_DetachableRoot)
        m_DetachableRoot->SetActive(false);
}
void DetachFromParentOrganizer::OnDestroy()
{
    if (m_DestroyDetachablesOnDestroy)
        Destroy(m_DetachableRoot);
    BRGameObject::OnDestroy();
}

void DetachFromParent::OnEnable()
{
    if (m_AlreadyDetached)
        return;
    m_DetachRoutine.Stop();
    m_DetachRoutine = StartRoutine(DetachCR(WaitTime));
}

Ref<DetachFromParentOrganizer> DetachFromParent::FindOrganizer() const
{
    if (const auto organizer = object->InParents<DetachFromParentOrganizer>())
        return organizer;
    const Ref<Transform> parent = transform().Parent();
    const auto above = parent ? parent->object->InParents<DetachFromParent>() : Ref<DetachFromParent>();
    return above ? above->Organizer() : nullptr;
}

Routine DetachFromParent::DetachCR(float seconds)
{
    co_await Seconds(seconds);
    m_Organizer = FindOrganizer();
    m_AlreadyDetached = true;
    transform().SetParent(m_Organizer ? Ref<Transform>(m_Organizer->DetachableRoot()->transform()) : nullptr);
}

void DetachFromParentOnCollision::OnCreate()
{
    BRGameObject::OnCreate();
    cachedRigidbody()->kinematic = false;
    cachedRigidbody()->usesGravity = false;
    m_SoftParent = transform().Parent();
    m_PosOffset = transform().LocalPosition();
    m_RotOffset = transform().LocalRotation();
    transform().SetParent(nullptr);
}
void DetachFromParentOnCollision::OnFrame()
{
    if (b_Collided || !m_SoftParent)
        return;
    transform().SetRotation(m_SoftParent->Rotation() * m_RotOffset);
    // Offset in world axes: the object hangs and does not swing around its parent.
    transform().SetPosition(m_SoftParent->Position() + m_PosOffset);
}
void DetachFromParentOnCollision::OnContactStart(const Contact&)
{
    cachedRigidbody()->usesGravity = true;
    b_Collided = true;
}

void GenericDestroyOnImpact::OnCreate()
{
    BRGameObject::OnCreate();
    if (!m_ObjectToDestroy)
        m_ObjectToDestroy = object;
}
void GenericDestroyOnImpact::OnContactStart(const Contact& contact) { HitBy(*contact.object); }
void GenericDestroyOnImpact::OnTriggerEnter(Collider& other)
{
    const Ref<RigidBody> body = other.Body();
    HitBy(body ? *body->object : *other.object);
}
void GenericDestroyOnImpact::HitBy(const SceneObject& other)
{
    if (m_Mode == Mode::Layer ? m_DetectionLayer.Has(other.layer) : m_Tag.empty() || m_Tag == other.tag)
        Hit();
}
void GenericDestroyOnImpact::Hit() { Destroy(m_ObjectToDestroy); }

void GenericDestroyOnImpactWithHealth::Hit()
{
    if (--m_HealthPoints <= 0)
        GenericDestroyOnImpact::Hit();
}

void RecoverableGameObject::CacheRecoverPosition()
{
    m_RecoverPosition = transform().Position();
    m_RecoverRotation = transform().Rotation();
    if (m_checkBounds)
        object->GetOrAdd<BoundsChecker>();
}
void RecoverableGameObject::ResetToRecoverPosition()
{
    transform().SetPosition(m_RecoverPosition);
    transform().SetRotation(m_RecoverRotation);
    for (const Ref<TrailRenderer>& trail : object->AllInChildren<TrailRenderer>())
        trail->Clear();
    if (const auto body = cachedRigidbody())
        body->Stop();
}

void BoundsChecker::OnFrame()
{
    const auto target = object->Get<RecoverableGameObject>();
    if (!target || glm::distance(target->transform().Position(), m_GameplayCenter) <= m_Radius)
        return;
    D::GameWarning("Object is out of bounds! Resetting: " + target->object->name);
    target->Recover();
}

void Disabler::Disable()
{
    if (destroyObject)
        Destroy(object);
    else
        Switch(false);
}
void Disabler::Enable()
{
    if (destroyObject)
        D::CoreError("Cannot Re-enable something that's been destroyed");
    Switch(true);
}
void Disabler::Switch(bool on)
{
    if (disableChildren)
        for (const Ref<Transform>& child : transform().Children())
            child->object->SetActive(on);
    if (const auto renderer = object->Get<Renderer>(); renderer && disableRenderer)
        renderer->SetEnabled(on);
    if (const auto collider = object->Get<Collider>(); collider && disableCollision)
        collider->SetEnabled(on);
    const auto body = object->Get<RigidBody>();
    if (body && disableRigidBody)
        body->kinematic = !on;
    if (deleteRigidBody && on)
        D::CoreError("Cannot un-delete RigidBody that's been destroyed");
    else if (deleteRigidBody)
        Destroy(body);
    for (const Ref<Component>& behavior : disableBehaviors)
        if (behavior) // may have been destroyed meanwhile
            behavior->SetEnabled(on);
}

void DeactivateOnLayerCollision::OnContactStart(const Contact& contact)
{
    if (!m_LayerToCollide.Has(contact.object->layer))
        return;
    m_ToDeactivate->SetActive(false);
    if (const auto camera = Camera::Main())
        ParticleHelper::PlayParticleSystem(m_EffectToTrigger, transform().Position(),
                                           camera->transform().Position() - transform().Position());
}

void RigidbodySleepOnAwake::OnCreate()
{
    BRGameObject::OnCreate();
    if (const auto body = cachedRigidbody())
        body->Sleep();
}
