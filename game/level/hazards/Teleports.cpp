#include "Teleports.h"
#include "engine/render/ParticleSystem.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(GenericTeleport)

// Pairs

void GenericTeleport::OnFirstFrame()
{
    if (!HasTarget() && m_PrefabRoot)
        m_TeleportToTeleport = FindPair(*this, *m_PrefabRoot, "teleport");
}

// What can be teleported

Ref<ServerPlayer> GenericTeleport::PlayerOf(const Collider& entering)
{
    const Ref<ServerPlayer> below = entering.object->InChildren<ServerPlayer>();
    return below ? below : entering.object->InParents<ServerPlayer>();
}

bool GenericTeleport::IsClosedTo(const SceneObject& passenger) const
{
    const auto found = m_ClosedUntil.find(passenger.id);
    return found != m_ClosedUntil.end() && Time::game < found->second;
}

void GenericTeleport::CloseTo(const SceneObject& passenger, float seconds)
{
    std::erase_if(m_ClosedUntil, [](const auto& entry) { return entry.second <= Time::game; });
    m_ClosedUntil[passenger.id] = Time::game + seconds;
}

void GenericTeleport::OnTriggerEnter(Collider& other)
{
    if (!HasTarget() || !m_FilterLayers.Has(other.object->layer))
        return;
    if (const Ref<ServerPlayer> player = PlayerOf(other)) {
        if (IsClosedTo(*player->object))
            return;
        CloseTo(*player->object, EntryBlockTime);
        if (m_TeleportToTransform)
            SendToTarget(*player);
        else
            m_TeleportToTeleport->TeleportToMe(*player, *this);
        if (player->CanTeleport())
            ObjectTeleportedEvent(player->object);
        return;
    }
    const Ref<RigidBody> body = other.Body();
    if (!body) {
        D::GameWarning("DEBUG : No rigidbody in collided object. Skipping teleporting.");
        return;
    }
    if (IsClosedTo(*body->object))
        return;
    CloseTo(*body->object, m_TeleportBackBlockTime);
    if (m_TeleportToTransform)
        SendToTarget(*body);
    else
        m_TeleportToTeleport->TeleportToMe(*body->object, *this);
    ObjectTeleportedEvent(body->object);
}

void GenericTeleport::SendToTarget(ServerPlayer& player)
{
    ShootPlayer(player, m_TeleportToTransform->Position(), transform(),
                m_TeleportToTeleport ? m_TeleportToTeleport->transform() : *m_TeleportToTransform);
}

void GenericTeleport::SendToTarget(RigidBody& body)
{
    Move(*body.object, m_TeleportToTransform->Position());
    ShootObject(body, transform(), *m_TeleportToTransform);
}

// Arrivals

void GenericTeleport::TeleportToMe(SceneObject& object, GenericTeleport& from, bool ignoreTeleportBlock)
{
    const Ref<RigidBody> body = object.Get<RigidBody>();
    if (!body || (IsClosedTo(object) && !ignoreTeleportBlock))
        return;
    CloseTo(object, m_TeleportBackBlockTime);
    m_LastEntry = &from;
    Move(object, transform().Position() + m_PositionOffset);
    if (m_ApplyRotationBeforePhysics)
        object.transform().SetRotation(transform().Rotation());
    ShootObject(*body, from.transform(), transform());
    ObjectTeleportedEvent(object);
}

void GenericTeleport::TeleportToMe(ServerPlayer& player, GenericTeleport& from, bool ignoreTeleportBlock)
{
    if (player.IsInState(ServerPlayer::EState::RESPAWN) || (IsClosedTo(*player.object) && !ignoreTeleportBlock))
        return;
    CloseTo(*player.object, m_TeleportBackBlockTime);
    m_LastEntry = &from;
    from.Leave(player);
    ShootPlayer(player, transform().Position(), from.transform(), transform());
    if (player.CanTeleport())
        ObjectTeleportedEvent(player.object);
}

void GenericTeleport::Move(SceneObject& passenger, Vector3 position) const
{
    std::vector<Ref<ParticleSystem>> playing = passenger.AllInChildren<ParticleSystem>();
    std::erase_if(playing, [this](const Ref<ParticleSystem>& system) { return !m_DisableFXWhileTeleporting || !system->IsPlaying(); });
    for (const Ref<ParticleSystem>& system : playing)
        system->Stop(false);
    passenger.transform().SetPosition(position);
    for (const Ref<ParticleSystem>& system : playing)
        system->Play(false);
    if (m_DisableFXWhileTeleporting)
        for (const Ref<TrailRenderer>& trail : passenger.AllInChildren<TrailRenderer>())
            trail->Clear();
}

void GenericTeleport::ShootObject(RigidBody& body, Transform& enterPortal, Transform& exitPortal)
{
    switch (m_TeleportMode) {
    case ETeleportMode::ApplyForce: {
        const float factor = m_MassReferenceForAppliedForce > 0 ? body.mass / m_MassReferenceForAppliedForce : 1;
        body.Stop();
        body.AddForce(transform().ToWorldDirection(m_ShootForce) * factor, ForceMode::Impulse);
        break;
    }
    case ETeleportMode::ApplyForceToSpeedAndDirection:
        body.SetVelocity(m_ShootForce);
        break;
    case ETeleportMode::PortalBehaviour:
        if (m_ApplyReflect)
            TeleportParams{.VelocityHandling = TeleportParams::EVelocityHandling::PortalBehaviour,
                           .EnterPortal = enterPortal,
                           .ExitPortal = exitPortal,
                           .EnterPortalNormal = m_NormalVector,
                           .TransformOrientation = true}
                .TransformVelocity(body);
        else {
            body.SetVelocity(exitPortal.Forward() * glm::length(body.Velocity()));
            body.SetAngularVelocity(exitPortal.ToWorldDirection(enterPortal.ToLocalDirection(body.AngularVelocity()))); // keeps rolling
        }
        break;
    case ETeleportMode::KeepSpeedAndDirection:
    case ETeleportMode::KeepSpeedApplyDirection:
        break;
    }
}

void GenericTeleport::ShootPlayer(ServerPlayer& player, Vector3 position, Transform& enterPortal, Transform& exitPortal)
{
    TeleportParams params;
    switch (m_TeleportMode) {
    case ETeleportMode::ApplyForce:
        params.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities;
        params.AddedVelocity = m_UseWorldForce ? m_ShootForce : transform().ToWorldDirection(m_ShootForce);
        break;
    case ETeleportMode::ApplyForceToSpeedAndDirection:
        params.AddedVelocity = transform().ToWorldDirection(m_ShootForce);
        break;
    case ETeleportMode::PortalBehaviour:
        params = {.VelocityHandling = TeleportParams::EVelocityHandling::PortalBehaviour,
                  .EnterPortal = enterPortal,
                  .ExitPortal = exitPortal,
                  .EnterPortalNormal = m_NormalVector,
                  .TransformOrientation = true};
        break;
    case ETeleportMode::KeepSpeedAndDirection:
    case ETeleportMode::KeepSpeedApplyDirection:
        break;
    }
    player.TeleportTo(position, params);
    StartRoutine(ShootExtraCR(player));
}

Routine GenericTeleport::ShootExtraCR(Ref<ServerPlayer> player)
{
    constexpr float arrived = .05f; // seconds: by then the ragdoll has moved
    co_await Seconds(arrived);
    if (player)
        player->MovableRoot()->AddForce(transform().Forward() * m_ExtraShootForce.RandomValue(), ForceMode::Impulse);
}
