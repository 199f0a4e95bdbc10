#pragma once
#include "game/fx/ParticleHelper.h"
#include "game/level/hazards/Bouncers.h"
#include "WobbleJumpPlayer.h"

// Level objects for apes that sway.

// A drum that throws swaying apes off and gives them bonus time.
class WobbleBouncingBongo : public BouncingBongo {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;

    CLASS(WobbleBouncingBongo, BouncingBongo)
};

// Ground that breaks when an ape stomps on it. Apes that stick to it are thrown upwards.
class WobbleBreakableGround : public BRGameObject, public ISceneContextInjector {
public:
    Ref<Collider> GroundCollider; // the surface to which apes stick

    void BreakObject();

    void OnCreate() override;

private:
    void DetachPlayer(WobbleJumpPlayer& player) const;

    bool m_DestroyObjectOnPlayerCollision = true; // false: it stays visible, but apes fall through it
    Ref<SceneObject> m_RootObject;                // the object to destroy
    ParticleList::ParticleSystems m_ParticleOnDestroy = ParticleList::ParticleSystems::NONE;
    AudioList::Sounds m_SfxOnDestroy = AudioList::Sounds::NONE;

    CLASS(WobbleBreakableGround, BRGameObject, GroundCollider, m_DestroyObjectOnPlayerCollision, m_RootObject, m_ParticleOnDestroy,
          m_SfxOnDestroy)
};
