#pragma once
#include "game/framework/computer/InterestAI.h"
#include "RotateMoveRules.h"

// AI player that waits until it faces its target, runs there, and releases the button when it no longer faces the target. It aims as
// inexactly as a child, and its presses are delayed like those of a phone.
class RotateMoveAI : public InterestAI {
protected:
    void InitializeAI() override;
    void OnEnterActionButtonState(FSMState* from) override;

    Vector3 Aim() const override { return Player->transform().Forward(); }
    bool ShouldWait(float waited) override;
    Routine HoldButton() override;
    virtual Routine ProcessHoldNoInterest();             // while it has no target
    virtual bool ExtraWaitCondition() { return false; }  // true: it does not press yet
    virtual bool MustLetGo() { return false; }           // true: it releases the button at once
    virtual Vector3 CheckObstacle(Vector3 target) const; // direction to the target, bent around what it avoids
    float AngleTo(Vector3 target) const;                 // degrees; positive: clockwise

private:
    Ref<RotateMoveRules> Rules() const { return sceneContext->GameRules().As<RotateMoveRules>(); }
    bool PassesTarget();
    void OnTeleported(ServerPlayer&) { ForgetInterest(); }

    float m_ThumbError = 0;      // how far beside the target it aims this time, in degrees
    float m_LastAngle = 0;       // angle to the target in the previous step, including m_ThumbError
    double m_PressArrivesAt = 0; // game time; 0: it has not pressed yet

    CLASS(RotateMoveAI, InterestAI)
};
