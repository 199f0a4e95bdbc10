#pragma once
#include "game/level/hazards/Movers.h"
#include "HoldJumpPlayer.h"

// A cannon. Runners who enter it are shot out along its path.
class RunJumpSplineFollower : public GenericSplineFollower {
public:
    void ProcessCollision(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override { m_playerIDs.clear(); } // a disabled object receives no exit events

private:
    void Shoot(HoldJumpPlayer& runner, Vector3 from);

    bool m_ChangeDirectionOnEnter = true;
    float m_BarrelTime = 0; // seconds until a runner leaves the muzzle; until then the runner is invisible
    ParticleList::ParticleSystems m_PFX = ParticleList::ParticleSystems::PRT_DIR_SINGLE_CANNONSHOT;
    AudioList::Sounds m_SFX = AudioList::Sounds::GEN_CANNONSHOT;
    ParticleList::ParticleSystems m_Trail = ParticleList::ParticleSystems::NONE; // behind the flying runner

    std::set<int> m_playerIDs; // PlayerIDs of runners inside, so that each is shot only once

    CLASS(RunJumpSplineFollower, GenericSplineFollower, m_ChangeDirectionOnEnter, m_BarrelTime, m_PFX, m_SFX, m_Trail)
};
