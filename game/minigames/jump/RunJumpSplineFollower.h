#pragma once
#include "game/level/hazards/Movers.h"
#include "HoldJumpPlayer.h"

// A cannon: whoever runs into it flies out along its path. If it has a muzzle, they stick in it first, until the fuse has burnt down.
class RunJumpSplineFollower : public GenericSplineFollower {
public:
    void ProcessCollision(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    Routine LoadCR(Ref<HoldJumpPlayer> runner);
    void Shoot(HoldJumpPlayer& runner, Vector3 from);

    bool m_ChangeDirectionOnEnter = true;
    ParticleList::ParticleSystems m_PFX = ParticleList::ParticleSystems::PRT_DIR_SINGLE_CANNONSHOT;
    AudioList::Sounds m_SFX = AudioList::Sounds::GEN_CANNONSHOT;
    Ref<Transform> m_Muzzle;                                                     // where the feet of an upright runner would be
    float m_Fuse = .8f;                                                          // seconds
    ParticleList::ParticleSystems m_Trail = ParticleList::ParticleSystems::NONE; // behind whoever flies

    std::set<int> m_playerIDs; // who is in it: it takes them once

    CLASS(RunJumpSplineFollower, GenericSplineFollower, m_ChangeDirectionOnEnter, m_PFX, m_SFX, m_Muzzle, m_Fuse, m_Trail)
};
