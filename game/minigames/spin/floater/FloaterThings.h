#pragma once
#include "FloaterPlayer.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/items/PickupObjectBase.h"

// Objects that float in the bay or fly over it.

// A duck. Players collect it by swimming into it.
class FloaterPickupDuck : public PickupObjectBase {
public:
    bool CanPickup(ServerPlayer& player) override;
    void OnPickup(ServerPlayer& player) override;
    void OnAfterFrame() override;

private:
    FloaterPlayer::EScoreType m_ScoreType = FloaterPlayer::EScoreType::PICKUP_DUCK;

    CLASS(FloaterPickupDuck, PickupObjectBase, m_ScoreType)
};

// Hits a caught player, who then loses as many points again as for being caught.
class FloaterCoconut : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

private:
    ParticleList::ParticleSystems m_HitParticle = ParticleList::ParticleSystems::NONE;

    CLASS(FloaterCoconut, BRGameObject, m_HitParticle)
};

// A floating obstacle that throws players back, and turns them in that direction.
class FloaterBouncePlayer : public BouncePlayerOnCollision {
public:
    static void SendBack(ServerPlayer& player, Vector3 force);

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3) override { SendBack(player, force); }
    float DownFactor() const override { return .75f; }

    CLASS(FloaterBouncePlayer, BouncePlayerOnCollision)
};

// A drum that throws players back in the same way, and gives them bonus time.
class FloaterBongo : public GlowingBouncingBongo {
public:
    float GetGlowingDuration() const override { return 5; }

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return .75f; }

    CLASS(FloaterBongo, GlowingBouncingBongo)
};
