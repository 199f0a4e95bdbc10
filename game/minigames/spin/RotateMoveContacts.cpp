// What happens when a player runs into others and into walls.
#include "engine/physics/Physics.h"
#include "game/fx/ParticleHelper.h"
#include "RotateMovePlayer.h"

void RotateMovePlayer::OnContactStart(const Contact& contact)
{
    const Vector3 point = contact.points.front().position;
    if (contact.collider->object->layer == Layer("Wall")) {
        if (Rules()->ReflectOnWalls) {
            m_WallNormal = contact.points.front().normal;
            if (RunsIntoWalls()) // players who are aiming keep their direction
                ReflectOnWall(*m_WallNormal);
        }
        PlayEffect(EPlayerEffect::COLLIDE_WITH_WALL);
    } else if (contact.object->layer == Layer("GamePlayer")) {
        if (const auto other = contact.object->InParents<RotateMovePlayer>())
            BumpInto(*other, point);
        else
            D::GameError("No player found in GamePlayer colission layer");
    }
}

void RotateMovePlayer::OnContactEnd(const Contact& contact)
{
    if (contact.collider->object->layer == Layer("Wall"))
        m_WallNormal.reset();
}

// Other players

// The faster player shoves the slower one. Both players receive a contact event for the same bump, and the first event handles it.
void RotateMovePlayer::BumpInto(RotateMovePlayer& other, Vector3 point)
{
    if (HasJustBumpedInto(other))
        return;
    const bool isFaster = glm::length(m_LastVelocity) > glm::length(other.m_LastVelocity);
    RotateMovePlayer& pusher = isFaster ? *this : other;
    pusher.Shove(isFaster ? other : *this, pusher.PushAt(point), point);
}

bool RotateMovePlayer::HasJustBumpedInto(RotateMovePlayer& other) const
{
    const auto block = m_BumpBlock.find(&other);
    return block != m_BumpBlock.end() && Time::game < block->second;
}

void RotateMovePlayer::Shove(RotateMovePlayer& other, Vector3 push, Vector3 point)
{
    const float most = other.m_Movement->MaxSpeed * other.cachedRigidbody()->mass;
    // The other player's ForwardMovement limits its speed only after a physics step, in which it would fly for metres.
    if (glm::length(push) > most)
        push = Normalize(push) * most;
    other.cachedRigidbody()->AddForce(push, ForceMode::Impulse);
    D::CoreLog(Format("{0} applying force ({1:F2}, {2:F2}, {3:F2}) with magnitude {4} to {5}", object->name, push.x, push.y, push.z,
                      glm::length(push), other.object->name));

    if (const auto effect = Rules()->OnPlayerCollisionHitParticle; effect != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(effect, point, Normalize(point - transform().Position()));
    PlayEffect(EPlayerEffect::COLLIDE_WITH_OTHER_PLAYER);
    AddPlayerBumpBlock(other);
    other.AddPlayerBumpBlock(*this);
}

// Horizontal only, because a tall ape would push others into the ground.
Vector3 RotateMovePlayer::PushAt(Vector3 point) const
{
    const Vector3 way = point - transform().Position(), direction = Normalize(Vector3(way.x, 0, way.z));
    const float speed = glm::length(m_LastVelocity), aim = std::max(0.f, glm::dot(Normalize(m_LastVelocity), direction));
    return direction * aim * std::pow(speed, Rules()->BumpVelocityInfluence) * Rules()->PlayerHitOtherPushForce;
}

void RotateMovePlayer::AddPlayerBumpBlock(RotateMovePlayer& other) { m_BumpBlock[&other] = Time::game + Rules()->PlayerBumpBlockTime; }

// Ghosts

// Ghosts push the player's own body. The ape is only displayed on it, and would fly away alone.
void RotateMovePlayer::PlayerHitByGhost(int32_t, Vector3 force)
{
    PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_BUSTED);
    cachedRigidbody()->AddForce({force.x, 0, force.z}, ForceMode::Impulse);
}

// Freezing hides the button, so its release would never arrive and the player would run for ever. Release it now.
void RotateMovePlayer::InitiateFreeze()
{
    if (IsButtonPressed())
        OnPlayerButtonUpEvent(0, 0);
    ServerPlayer::InitiateFreeze();
}

// Walls

void RotateMovePlayer::ReflectOnWall(Vector3 wallNormal)
{
    const Vector3 forward = transform().Forward();
    if (glm::dot(forward, wallNormal) > 0) // already faces away from the wall
        return;
    transform().SetRotation(LookRotation(glm::reflect(forward, wallNormal)));
    OnReflectedOnWall();
}
