#include "BouncePlayerOnCollision.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/foundation/CustomEases.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/fx/WobblyEffect.h"

REGISTER(BouncePlayerOnCollision)

void BouncePlayerOnCollision::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
    m_Collider = object->Get<Collider>();
    m_OtherCollidersInPrefab.push_back(m_Collider);
    if (m_Animators.empty()) {
        if (!m_Animator)
            m_Animator = object->Get<Animator>();
        if (!m_Animator && object->Parent())
            m_Animator = object->Parent()->InChildren<Animator>();
        if (m_Animator)
            m_Animators.push_back(m_Animator);
    }
    BREvents::AddListener(this, &BouncePlayerOnCollision::OnStartGame);
}

// Only the player's capsule bounces, or the hips of a player that is all ragdoll. All other body parts pass through.
void BouncePlayerOnCollision::OnInit()
{
    for (const Ref<ServerPlayer>& player : sceneContext->PlayerManager()->Players())
        for (const EnumMember& member : EnumMembers<RagdollMuscleGroup>()) {
            const auto group = static_cast<RagdollMuscleGroup>(member.value);
            if (group == RagdollMuscleGroup::Hips && player->IsUsingRagdoll())
                continue;
            for (const Ref<Collider>& collider : m_OtherCollidersInPrefab)
                player->Puppet->IgnoreCollisionByGroup(*collider, group, true);
        }
}

void BouncePlayerOnCollision::OnContactStart(const Contact& contact)
{
    Ref<RigidBody> body = contact.body;
    const Ref<ServerPlayer> player = contact.object->InParents<ServerPlayer>();
    if (!body || !player || (m_IgnoreRespawningPlayers && player->IsInState(ServerPlayer::EState::RESPAWN)))
        return;
    constexpr float atOnce = .3f; // seconds that count as one hit, because a ragdoll's trunk and head hit one after the other
    if (const auto last = m_LastThrow.find(player); last != m_LastThrow.end() && Time::game < last->second + atOnce)
        return;
    m_LastThrow[player] = Time::game;
    if (const Ref<RigidBody> capsule = player->Puppet->PuppetSetup()->PlayerCapsule)
        body = capsule;

    const Vector3 reflected = ReflectedVelocity(contact, *body);
    constexpr float fast = 25; // metres per second
    const float strength = Lerp(m_ExtraForceSpan.x, m_ExtraForceSpan.y, glm::length(reflected) / fast);
    const Vector3 hitPoint = contact.points[0].position;
    GiveForce(Normalize(reflected) * (strength * GetPositionForceFactor() * m_ExtraForceMultiplier), *player, hitPoint);
    if (m_SoundToPlay != AudioList::Sounds::NONE)
        AudioHelper::PlayAudio(m_SoundToPlay);
    SetAnimatorTrigger(m_OnHitAnimationTrigger);
    if (object->Parent())
        WobblyEffect::MakeItWobble(*object->Parent(), hitPoint);
}

Vector3 BouncePlayerOnCollision::ReflectedVelocity(const Contact& contact, const RigidBody& body) const
{
    const Vector3 normal = m_Collider.As<MeshCollider>() ? m_Collider->transform().Up() : contact.points[0].normal;
    return body.WithoutFrozenAxes(glm::reflect(contact.relativeVelocity, normal));
}

void BouncePlayerOnCollision::SetAnimatorTrigger(const std::string& name)
{
    for (const Ref<Animator>& animator : m_Animators)
        if (!name.empty() && ContainsParam(*animator, name))
            animator->SetTrigger(name);
}
