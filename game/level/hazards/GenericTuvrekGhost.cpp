#include "GenericTuvrekGhost.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PoseRestorers.h"
#include "game/foundation/CustomEases.h"
#include "game/foundation/Extensions.h"
#include "game/foundation/Props.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/fx/ParticleHelper.h"
#include "game/fx/WobblyEffect.h"

REGISTER(GenericTuvrekGhost)

void GenericTuvrekGhost::OnCreate()
{
    BRGameObject::OnCreate();
    ConfigureGhost(m_Mode, m_ColliderLayer);
    const Ref<SceneObject> look = RandomOf(m_PossibleVisuals, Random::cosmetic);
    for (const Ref<SceneObject>& one : m_PossibleVisuals)
        one->SetActive(one == look);
    if (look) {
        const Ref<MeshRenderer> seen = look->InChildren<MeshRenderer>();
        m_Visuals = seen ? seen->object : look.Get();
        m_Animator = look->InChildren<Animator>();
    }
    m_LastPosition = transform().Position();
}

void GenericTuvrekGhost::ConfigureGhost(GhostMode mode, LayerMask colliderLayer)
{
    m_Mode = mode;
    m_ColliderLayer = colliderLayer;
    if (m_SolidCollider)
        m_SolidCollider->object->SetActive(mode == GhostMode::BouncySolid);
    if (!m_BouncyCollider)
        return;
    SceneObject& body = *m_BouncyCollider->object;
    m_BouncyCollider->trigger = mode == GhostMode::BouncyTrigger;
    if (std::has_single_bit(colliderLayer.bits))
        body.layer = std::countr_zero(colliderLayer.bits);
    body.transform().SetLocalScale(Vector3(m_ColliderScale));
    body.SetActive(mode != GhostMode::None);
}

Vector3 GenericTuvrekGhost::Middle() const { return (m_Visuals ? m_Visuals->transform() : transform()).Position(); }

// Hits

void GenericTuvrekGhost::OnTriggerEnter(Collider& other)
{
    const Ref<ServerPlayer> player = m_Mode == GhostMode::BouncyTrigger ? other.object->InParents<ServerPlayer>() : nullptr;
    if (!player)
        return;
    const auto [last, isFirst] = m_LastHitPerPlayer.try_emplace(player->Guid(), Time::game);
    if (!isFirst && Time::game < last->second + m_TriggerHitCooldownPerPlayer) {
        D::GameLogFormat("This ghost can't hit player {0} right now", player->Guid());
        return;
    }
    last->second = Time::game;
    const Bounds bounds = other.WorldBounds();
    const Vector3 touched = glm::clamp(Middle(), bounds.Min(), bounds.Max());
    const Vector3 away = DirectionFor(*player, touched - Middle());
    D::CoreLogFormat("Ghost hit the {0} gubbo, collision vector: ({1:F2}, {2:F2}, {3:F2})", player->object->name, away.x, away.y, away.z);
    AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_Laugh});
    player->PlayerHitByGhost(static_cast<int32_t>(m_Mode), away * m_BounceForceFactor);
    Boo();
    if (object->Parent())
        WobblyEffect::MakeItWobble(*object->Parent(), touched);
    if (m_DisableDurationAfterHit > 0) {
        m_HidingCR.Stop();
        m_HidingCR = StartRoutine(HideCR(m_DisableDurationAfterHit));
    }
}

// The direction in which a player is thrown: never along an axis on which the player cannot move.
Vector3 GenericTuvrekGhost::DirectionFor(const ServerPlayer& player, Vector3 away)
{
    const Ref<RigidBody> capsule = player.Puppet ? player.Puppet->PuppetSetup()->PlayerCapsule : nullptr;
    return Normalize(capsule ? capsule->WithoutFrozenAxes(away) : away);
}

void GenericTuvrekGhost::OnContactStart(const Contact& contact)
{
    if (m_Mode != GhostMode::Physical)
        return;
    if (const Ref<ServerPlayer> player = contact.object->InParents<ServerPlayer>()) {
        AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_Laugh});
        player->PlayerHitByGhost(static_cast<int32_t>(m_Mode), {});
    }
    Boo();
}

void GenericTuvrekGhost::Boo()
{
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_FLOOR_BOUNCE);
    if (m_Animator && ContainsParam(*m_Animator, "Boh"))
        m_Animator->SetTrigger("Boh");
}

// Disappearing and returning

Routine GenericTuvrekGhost::HideCR(float duration)
{
    constexpr float seen = .3f; // seconds after the hit
    SetCollidersEnabled(false);
    co_await Seconds(seen);
    ParticleHelper::PlayParticleSystem(m_DestroyPFX, Middle(), Up);
    SetVisible(false);
    co_await Seconds(duration - seen);
    SetVisible(true);
    SetCollidersEnabled(true);
    ParticleHelper::PlayParticleSystem(m_SpawnPFX, Middle(), Up);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_GHOST_APPEAR);
}

void GenericTuvrekGhost::SetVisible(bool visible)
{
    if (m_Visuals)
        m_Visuals->SetActive(visible);
}

void GenericTuvrekGhost::SetCollidersEnabled(bool enabled)
{
    for (const Ref<Collider>& collider : {m_BouncyCollider, m_SolidCollider})
        if (collider)
            collider->SetEnabled(enabled);
}

void GenericTuvrekGhost::OnEnable()
{
    if (!std::exchange(m_InitializationDone, true))
        return;
    SetVisible(true); // it may have been deactivated while it was hidden
    SetCollidersEnabled(true);
    RestoreHierarchy();
}

// Parts

void GenericTuvrekGhost::OnAfterFrame()
{
    if (glm::distance(transform().Position(), m_LastPosition) > m_TeleportRestoreDistance)
        RestoreHierarchy();
    m_LastPosition = transform().Position();
}

void GenericTuvrekGhost::RestoreHierarchy()
{
    const Ref<TransformRestorer> restorer = object->InChildren<TransformRestorer>();
    if (!restorer)
        return;
    D::GameLog("Restoring ghost hierarchy!");
    const Ref<DetachFromParentOrganizer> organizer = object->Get<DetachFromParentOrganizer>();
    const Ref<Transform> detached = organizer ? Ref<Transform>(organizer->DetachableRoot()->transform()) : nullptr;
    if (detached)
        detached->SetParent(transform());
    restorer->RestoreHierrarchy(true);
    if (detached)
        detached->SetParent({});
}
