#pragma once
#include "BaseAI.h"

// Goes for something: looks around for what its personality cares about, waits for the right moment and presses. Each control mechanic says
// what it can reach, when the moment has come and how long it holds.
class InterestAI : public BaseAI, public ISceneContextInjector {
public:
    void OnCreate() override;

protected:
    void InitializeAI() override; // its personality is that of the level's rules
    void OnEnterActionButtonState(FSMState* from) override;

    // What it looks at
    virtual Vector3 Eyes() const;                      // its belly: at its feet it would see nobody
    virtual Vector3 Aim() const { return Vector3(0); } // what lies in this direction is as good as nearer; zero: only distance counts
    virtual bool ExtraInterestCondition(const Collider& thing) const { return true; }
    using Interests = std::vector<AIInterest>;
    std::array<const Interests*, 2> WhatItWants() const; // the second ones when none of the first is near
    std::vector<Ref<Collider>> FindInterest(const AIInterest& interest) const;
    virtual Ref<Transform> FindPointOfInterest(); // none: nothing is near
    Ref<Transform> Interest() const { return m_Interest; }
    void ForgetInterest() { m_Interest = nullptr; }

    // When it presses
    virtual Routine PressActionButton();       // again and again, as long as its button shows
    virtual bool ShouldWait(float waited) = 0; // asked in each physics step, with the seconds since it began to wait
    virtual Routine HoldButton();              // until it lets go: a tap
    float m_DelayAfterHoldRelease = -1;        // seconds for which it rests then; below 0: not at all
    float m_Whim = .3f;                        // how much nearer something may seem to it, at random, as a part of its range
    bool m_ComparesAllInterests = false;       // all kinds of things at once; else the first kind that is near decides

private:
    void RefreshInterest();

    Ref<Transform> m_Interest;
    double m_ForgetsAt = 0; // game time

    CLASS(InterestAI, BaseAI)
};
