#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/ParticleSystem.h"
#include "game/level/hazards/Zones.h"
#include "HoldJumpPlayer.h"

// A wind that comes and goes: it pushes runners, and holds them until it drops or they have been out of it for a moment.
class RunJumpTimedForceApplier : public GenericTimedForceApplier {
public:
    void OnCreate() override;
    void OnEnable() override;
    void OnPhysicsStep() override;
    void OnDisable() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

protected:
    virtual void ChangeState(HoldJumpPlayer& player); // it is caught
    virtual void ResetFlag(HoldJumpPlayer& player);   // it may go

private:
    void Blow(bool on);
    void LetAllGo();

    bool m_ChangeDirectionOnEnter = false;
    bool m_ShouldCycleApplier = true;
    float m_CycleInterval = 3; // seconds that it blows, and that it does not

    Ref<Animator> m_Animator;
    Ref<ParticleSystem> m_particles;
    Ref<Collider> m_Trigger;
    double m_ChangesAt = 0; // game time
    bool m_Blows = true;
    std::map<Ref<HoldJumpPlayer>, double> m_Players; // whom it holds, and until when: infinite while they are in it

    CLASS(RunJumpTimedForceApplier, GenericTimedForceApplier, m_ChangeDirectionOnEnter, m_ShouldCycleApplier, m_CycleInterval)
};
