#pragma once
#include "game/level/hazards/Movers.h"
#include "HoldJumpPlayer.h"

// A cannon: whoever runs into it flies out along its path.
class RunJumpSplineFollower : public GenericSplineFollower {
public:
    void ProcessCollision(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override { m_playerIDs.clear(); } // it hears nobody leave any more

private:
    void Shoot(HoldJumpPlayer& runner, Vector3 from);

    bool m_ChangeDirectionOnEnter = true;
    float m_BarrelTime = 0; // seconds until one comes out of its muzzle; before that nobody is seen in front of it
    ParticleList::ParticleSystems m_PFX = ParticleList::ParticleSystems::PRT_DIR_SINGLE_CANNONSHOT;
    AudioList::Sounds m_SFX = AudioList::Sounds::GEN_CANNONSHOT;
    ParticleList::ParticleSystems m_Trail = ParticleList::ParticleSystems::NONE; // behind whoever flies

    std::set<int> m_playerIDs; // who is in it: it takes them once

    CLASS(RunJumpSplineFollower, GenericSplineFollower, m_ChangeDirectionOnEnter, m_BarrelTime, m_PFX, m_SFX, m_Trail)
};
