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
            if (RunsIntoWalls()) // whoever aims is left alone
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

// The faster one shoves the slower one. Both sides are told of the same bump: the first settles it.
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
    if (glm::length(push) > most) // its movement cuts that only after a step, in which it is metres away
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

// Sideways only: a tall ape's would go into the ground.
Vector3 RotateMovePlayer::PushAt(Vector3 point) const
{
    const Vector3 way = point - transform().Position(), direction = Normalize(Vector3(way.x, 0, way.z));
    const float speed = glm::length(m_LastVelocity), aim = std::max(0.f, glm::dot(Normalize(m_LastVelocity), direction));
    return direction * aim * std::pow(speed, Rules()->BumpVelocityInfluence) * Rules()->PlayerHitOtherPushForce;
}

void RotateMovePlayer::AddPlayerBumpBlock(RotateMovePlayer& other) { m_BumpBlock[&other] = Time::game + Rules()->PlayerBumpBlockTime; }

// Ghosts

// They push its own body: the ape is only shown on that, and would fly away alone.
void RotateMovePlayer::PlayerHitByGhost(int32_t, Vector3 force)
{
    PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_BUSTED);
    cachedRigidbody()->AddForce({force.x, 0, force.z}, ForceMode::Impulse);
}

// Ice takes its button away, and nobody would hear when the thumb goes up: it would run on for ever.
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
    if (glm::dot(forward, wallNormal) > 0) // it looks away already
        return;
    transform().SetRotation(LookRotation(glm::reflect(forward, wallNormal)));
    OnReflectedOnWall();
}
