#pragma once
#include "game/level/hazards/Zones.h"
#include "HoldJumpPlayer.h"

// A wind that comes and goes: it pushes runners, and holds them until it drops or they have been out of it for a moment.
class RunJumpTimedForceApplier : public CyclingForceApplier {
public:
    void OnPhysicsStep() override;
    void OnDisable() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

protected:
    virtual void ChangeState(HoldJumpPlayer& player); // it is caught
    virtual void ResetFlag(HoldJumpPlayer& player);   // it may go
    void Blow(bool on) override;

    std::map<Ref<HoldJumpPlayer>, double> m_Players; // whom it holds, and until when: infinite while they are in it

private:
    void LetAllGo();

    bool m_ChangeDirectionOnEnter = false;

    CLASS(RunJumpTimedForceApplier, CyclingForceApplier, m_ChangeDirectionOnEnter)
};
