#pragma once
#include "game/framework/computer/InterestAI.h"
#include "RotateMoveRules.h"

// Waits until it looks at what it wants, runs there, and lets go when that lies aside. Its thumb is as inexact as a child's and its press
// as late as a phone's.
class RotateMoveAI : public InterestAI {
protected:
    void InitializeAI() override;
    void OnEnterActionButtonState(FSMState* from) override;

    Vector3 Aim() const override { return Player->transform().Forward(); }
    bool ShouldWait(float waited) override;
    Routine HoldButton() override;
    virtual Routine ProcessHoldNoInterest();             // nothing is near
    virtual bool ExtraWaitCondition() { return false; }  // true: it goes on aiming
    virtual bool MustLetGo() { return false; }           // true: it stops running, wherever it is
    virtual Vector3 CheckObstacle(Vector3 target) const; // which way to go there, round what it avoids
    float AngleTo(Vector3 target) const;                 // degrees; above 0: clockwise

private:
    Ref<RotateMoveRules> Rules() const { return sceneContext->GameRules().As<RotateMoveRules>(); }
    bool PassesTarget();
    void OnTeleported(ServerPlayer&) { ForgetInterest(); }

    float m_ThumbError = 0;      // degrees beside the target at which it presses this time
    float m_LastAngle = 0;       // … to the target in the step before
    double m_PressArrivesAt = 0; // game time; 0: it has not pressed yet

    CLASS(RotateMoveAI, InterestAI)
};
