#pragma once
#include "game/fx/ParticleHelper.h"
#include "game/level/hazards/Bouncers.h"
#include "WobbleJumpPlayer.h"

// What is made for apes that sway.

// A drum that throws them off, and gives them bonus time.
class WobbleBouncingBongo : public BouncingBongo {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;

    CLASS(WobbleBouncingBongo, BouncingBongo)
};

// Ground that a stomp breaks. Whoever sticks to it is thrown up.
class WobbleBreakableGround : public BRGameObject, public ISceneContextInjector {
public:
    Ref<Collider> GroundCollider; // what one sticks to

    void BreakObject();

    void OnCreate() override;

private:
    void DetachPlayer(WobbleJumpPlayer& player) const;

    bool m_DestroyObjectOnPlayerCollision = true; // else it stays to be seen, and nobody can stand on it
    Ref<SceneObject> m_RootObject;                // what goes
    ParticleList::ParticleSystems m_ParticleOnDestroy = ParticleList::ParticleSystems::NONE;
    AudioList::Sounds m_SfxOnDestroy = AudioList::Sounds::NONE;

    CLASS(WobbleBreakableGround, BRGameObject, GroundCollider, m_DestroyObjectOnPlayerCollision, m_RootObject, m_ParticleOnDestroy,
          m_SfxOnDestroy)
};
