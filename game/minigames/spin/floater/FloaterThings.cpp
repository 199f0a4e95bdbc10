#include "FloaterThings.h"
#include "FloaterGorilla.h"

REGISTER(FloaterPickupDuck)
REGISTER(FloaterCoconut)
REGISTER(FloaterBouncePlayer)
REGISTER(FloaterBongo)

// Ducks

bool FloaterPickupDuck::CanPickup(ServerPlayer& player)
{
    return player.CanScore() && !player.IsInState(FloaterPlayer::EPlayerState::BUSTED);
}

void FloaterPickupDuck::OnPickup(ServerPlayer& player)
{
    PickupObjectBase::OnPickup(player);
    player.Score(m_ScoreType, object, -1);
    if (FloaterPlayer* thief = dynamic_cast<FloaterPlayer*>(&player))
        thief->PlayHappyAudio();
}

// Keeps the duck upright, whatever pushes it.
void FloaterPickupDuck::OnAfterFrame() { transform().SetLocalEulerAngles({0, transform().LocalEulerAngles().y, 0}); }

// Coconuts

void FloaterCoconut::OnContactStart(const Contact& contact)
{
    constexpr float moment = .1f, aboveFeet = .5f; // seconds, metres
    const Ref<FloaterPlayer> player = contact.object->InParents<FloaterPlayer>();
    if (!player || !player->IsInState(FloaterPlayer::EPlayerState::BUSTED))
        return;
    player->HitedByCoconut();
    if (m_HitParticle != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(m_HitParticle, player->transform().Position() + Up * aboveFeet, Up);
    object->Get<Collider>()->SetEnabled(false);
    Destroy(object, moment);
}

// Objects that send swimmers back

void FloaterBouncePlayer::SendBack(ServerPlayer& player, Vector3 force)
{
    player.transform().SetRotation(LookRotation(force));
    player.cachedRigidbody()->AddForce(force, ForceMode::Impulse);
}

void FloaterBongo::GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint)
{
    GlowingBouncingBongo::GiveForce(force, player, hitPoint);
    FloaterBouncePlayer::SendBack(player, force);
}
