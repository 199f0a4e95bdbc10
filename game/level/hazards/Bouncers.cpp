#include "Bouncers.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/level/GameRules.h"
#include "game/fx/ParticleHelper.h"
#include "game/fx/WobblyEffect.h"

REGISTER(GenericBouncer)
REGISTER(GenericPusher)
REGISTER(GenericFartPlant)
REGISTER(GlowingBouncingBongo)
REGISTER(BouncingBongo)

// Bodies

// The body of the touched object, if the object is on one of the layers and has its own body.
static Ref<RigidBody> BodyOf(const Contact& contact, LayerMask layers)
{
    const SceneObject& other = *contact.collider->object;
    return layers.Has(other.layer) ? other.Get<RigidBody>() : nullptr;
}

static void Wobble(const Component& what, Vector3 from)
{
    if (const SceneObject* parent = what.object->Parent())
        WobblyEffect::MakeItWobble(*parent, from);
}

void GenericBouncer::OnCreate()
{
    BRGameObject::OnCreate();
    m_Collider = object->Get<Collider>();
}

void GenericBouncer::OnContactStart(const Contact& contact)
{
    const Ref<RigidBody> body = BodyOf(contact, m_BouncableObjects);
    if (!body)
        return;
    const ContactPoint& point = contact.points[0];
    const Vector3 normal = m_Collider.As<MeshCollider>() ? m_Collider->transform().Up() : point.normal;
    const Vector3 thrown = body->WithoutFrozenAxes(glm::reflect(contact.relativeVelocity, normal));
    constexpr float fast = 25; // metres per second
    body->AddForceAt(Normalize(thrown) * LerpValue(m_ExtraForceSpan, glm::length(thrown) / fast), point.position, ForceMode::Impulse);
    Wobble(*this, point.position);
}

void GenericPusher::OnContactStart(const Contact& contact)
{
    const Ref<RigidBody> body = BodyOf(contact, m_BouncableObjects);
    if (!body)
        return;
    const Vector3 point = contact.points[0].position;
    Vector3 away = body->WithoutFrozenAxes(body->transform().Position() - point);
    if (m_25DAxis != Axis::None)
        away[static_cast<int>(m_25DAxis)] = 0;
    body->AddForceAt(Normalize(away) * RandomValue(m_ExtraForceSpan), point, ForceMode::Impulse);
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_COLLISIONEFFECT, point, ParticleHelper::ToCamera(point));
    Wobble(*this, point);
}

// Plants

float GenericFartPlant::DownFactor() const { return sceneContext ? sceneContext->GameRules()->GenericBongoDownFactor : 1; }

void GenericFartPlant::GiveForce(Vector3 force, ServerPlayer& player, Vector3)
{
    if (player.IsUsingRagdoll()) {
        StartRoutine(player.Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, force, true, "Flying"));
        return;
    }
    if (player.MovableRoot() == player.cachedRigidbody()) // a body on a child object controls its own rotation
        player.transform().SetRotation(LookRotation(force));
    player.MovableRoot()->AddForce(force, ForceMode::Impulse);
}

// Drums

void GlowingBouncingBongo::GiveForce(Vector3, ServerPlayer& player, Vector3)
{
    if (m_StartBonusMode)
        OnStartGlowing(player);
}

Vector3 GlowingBouncingBongo::Directed(Vector3 force) const { return m_ForceApplyNormal ? transform().Up() * glm::length(force) : force; }

void GlowingBouncingBongo::OnStartGlowing(ServerPlayer& player)
{
    if (!m_GlowingCoroutine.IsActive())
        SetAnimatorTrigger(m_AnimationTriggerName);
    m_GlowingCoroutine.Stop();
    BREvents::Raise(OnActivateBonusMode{.PlayerGuid = player.Guid()});
    m_GlowingCoroutine = StartRoutine(GlowingCR());
}

Routine GlowingBouncingBongo::GlowingCR()
{
    co_await Seconds(GetGlowingDuration());
    if (!m_AnimationTriggerName.empty())
        SetAnimatorTrigger("Idle");
}

void BouncingBongo::OnInit()
{
    GlowingBouncingBongo::OnInit();
    const RandomSpan& usual = sceneContext->GameRules()->GenericBongoExtraForce;
    if (m_ExtraForceSpan == Vector2(0))
        m_ExtraForceSpan = {usual.Min, usual.Max};
}

void BouncingBongo::GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint)
{
    GlowingBouncingBongo::GiveForce(force, player, hitPoint);
    StartRoutine(player.Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, Directed(force), true, "Bouncy"));
}

float BouncingBongo::DownFactor() const { return sceneContext->GameRules()->GenericBongoDownFactor; }
float BouncingBongo::GetGlowingDuration() const { return sceneContext->GameRules()->GenericGlowingBongoDuration; }
