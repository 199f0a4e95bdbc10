#pragma once
#include "game/level/hazards/Zones.h"
#include "HoldJumpPlayer.h"

// A wind that blows at intervals. It pushes runners once, when it catches them, and holds them until it stops, or until a second after they
// have left it.
class RunJumpTimedForceApplier : public CyclingForceApplier {
public:
    void OnPhysicsStep() override;
    void OnDisable() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

protected:
    virtual void ChangeState(HoldJumpPlayer& player); // the wind catches the runner
    virtual void ResetFlag(HoldJumpPlayer& player);   // the wind releases the runner
    void Blow(bool on) override;

    std::map<Ref<HoldJumpPlayer>, double> m_Players; // runners that it holds, and until which game time; infinite while they are inside

private:
    void LetAllGo();

    bool m_ChangeDirectionOnEnter = false;

    CLASS(RunJumpTimedForceApplier, CyclingForceApplier, m_ChangeDirectionOnEnter)
};
