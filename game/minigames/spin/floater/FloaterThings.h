#pragma once
#include "FloaterPlayer.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/items/PickupObjectBase.h"

// What floats in the bay, and what flies over it.

// Whoever swims into it has it.
class FloaterPickupDuck : public PickupObjectBase {
public:
    bool CanPickup(ServerPlayer& player) override;
    void OnPickup(ServerPlayer& player) override;
    void OnAfterFrame() override;

private:
    FloaterPlayer::EScoreType m_ScoreType = FloaterPlayer::EScoreType::PICKUP_DUCK;

    CLASS(FloaterPickupDuck, PickupObjectBase, m_ScoreType)
};

// Costs whoever has been caught as much again.
class FloaterCoconut : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

private:
    ParticleList::ParticleSystems m_HitParticle = ParticleList::ParticleSystems::NONE;

    CLASS(FloaterCoconut, BRGameObject, m_HitParticle)
};

// Floats there, and sends swimmers back.
class FloaterBouncePlayer : public BouncePlayerOnCollision {
public:
    static void SendBack(ServerPlayer& player, Vector3 force);

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3) override { SendBack(player, force); }
    float DownFactor() const override { return .75f; }

    CLASS(FloaterBouncePlayer, BouncePlayerOnCollision)
};

// A drum that does the same, and gives them bonus time.
class FloaterBongo : public GlowingBouncingBongo {
public:
    float GetGlowingDuration() const override { return 5; }

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return .75f; }

    CLASS(FloaterBongo, GlowingBouncingBongo)
};
