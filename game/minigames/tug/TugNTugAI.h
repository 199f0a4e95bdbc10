#pragma once
#include "game/framework/computer/InterestAI.h"
#include "TugNTugPlayer.h"

// AI player that pulls when its point of interest is on its own side, and lets a human partner pull first.
class TugNTugAI : public InterestAI {
public:
    void OnCreate() override;

protected:
    bool ExtraInterestCondition(const Collider& thing) const override; // false for things behind the player and balls out of play
    void OnEnterActionButtonState(FSMState* from) override;
    void OnExitActionButtonState(FSMState* to) override;
    bool ShouldWait(float waited) override;
    virtual bool ExtraWaitCondition() const; // true for a moment after its human partner has pulled
    Routine HoldButton() override;
    virtual RandomSpan RandomPause() const { return m_RandomTimePress; }
    bool IsPairedWithHuman() const;

    float m_MinDistance = .5f;    // metres: it pulls if its point of interest is at least this far to its own side
    RandomSpan m_RandomTimePress; // seconds between random presses; 0: no random presses

private:
    Ref<TugNTugPlayer> TugPlayer() const { return Player.As<TugNTugPlayer>(); }
    Ref<TugNTugRules> Rules() const { return sceneContext->GameRules().As<TugNTugRules>(); }
    Vector3 ExpectedPosition() const;
    float DistanceToOwnSide() const;
    Routine RandomButtonPress();

    void OnLeft(const TugNTugCoopLeftStart& event) { ProcessPress(event.Team, false); }
    void OnRight(const TugNTugCoopRightStart& event) { ProcessPress(event.Team, true); }
    void ProcessPress(EPlayerTeam team, bool isRight);

    double m_LastTimeOtherPlayerPressed = -10; // game time
    RoutineHandle m_RandomButtonPressCoroutine;

    CLASS(TugNTugAI, InterestAI, m_MinDistance, m_RandomTimePress)
};
