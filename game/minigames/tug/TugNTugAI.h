#pragma once
#include "game/framework/computer/InterestAI.h"
#include "TugNTugPlayer.h"

// Pulls when what it looks at lies on its own side, and lets a partner with a phone go first.
class TugNTugAI : public InterestAI {
public:
    void OnCreate() override;

protected:
    bool ExtraInterestCondition(const Collider& thing) const override; // what is behind it, or over, is lost
    void OnEnterActionButtonState(FSMState* from) override;
    void OnExitActionButtonState(FSMState* to) override;
    bool ShouldWait(float waited) override;
    virtual bool ExtraWaitCondition() const; // its partner has just pulled
    Routine HoldButton() override;
    virtual RandomSpan RandomPause() const { return m_RandomTimePress; }
    bool IsPairedWithHuman() const; // whom it watches

    float m_Enough = .5f;         // metres beside its own place from which on it pulls
    RandomSpan m_RandomTimePress; // seconds between presses for no reason; 0: there are none

private:
    Ref<TugNTugPlayer> TugPlayer() const { return Player.As<TugNTugPlayer>(); }
    Ref<TugNTugRules> Rules() const { return sceneContext->GameRules().As<TugNTugRules>(); }
    Vector3 Expected() const;
    float Beside() const;
    Routine RandomButtonPress();

    void OnLeft(const TugNTugCoopLeftStart& event) { ProcessPress(event.Team, false); }
    void OnRight(const TugNTugCoopRightStart& event) { ProcessPress(event.Team, true); }
    void ProcessPress(EPlayerTeam team, bool isRight);

    double m_LastTimeOtherPlayerPressed = -10; // game time
    RoutineHandle m_RandomButtonPressCoroutine;

    CLASS(TugNTugAI, InterestAI, m_Enough, m_RandomTimePress)
};
