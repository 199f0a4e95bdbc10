#pragma once
#include "BaseAI.h"

// An AI player that goes for a target: it looks for nearby objects that interest its personality, waits for the right moment and presses
// the button. Each control mechanic defines which objects it can reach, when it presses and how long it holds.
class InterestAI : public BaseAI, public ISceneContextInjector {
public:
    void OnCreate() override;

protected:
    void InitializeAI() override; // takes the personality from the level's GameRules
    void OnEnterActionButtonState(FSMState* from) override;

    // Choosing a target
    virtual Vector3 Eyes() const;                      // the pelvis: a search around the feet would find no players
    virtual Vector3 Aim() const { return Vector3(0); } // objects in this direction seem nearer; zero: only distance counts
    virtual bool ExtraInterestCondition(const Collider& thing) const { return true; }
    using Interests = std::vector<AIInterest>;
    std::array<const Interests*, 2> CurrentInterests() const; // primary interests, and secondary ones for when no primary one is near
    std::vector<Ref<Collider>> FindInterest(const AIInterest& interest) const;
    virtual Ref<Transform> FindPointOfInterest(); // null: nothing is near
    Ref<Transform> Interest() const { return m_Interest; }
    void ForgetInterest() { m_Interest = nullptr; }

    // Pressing the button
    virtual Routine PressActionButton();       // presses repeatedly while the phone would show the button
    virtual bool ShouldWait(float waited) = 0; // called every physics step with the seconds waited so far
    virtual Routine HoldButton();              // ends when the AI releases the button; by default a tap
    float m_DelayAfterHoldRelease = -1;        // seconds to pause after releasing the button; below 0: no pause
    float m_RandomPreference = .3f;            // how much nearer an object may randomly seem, as a fraction of the interest's range
    bool m_ComparesAllInterests = false;       // true: compares all kinds of objects; false: only the first kind that is near

private:
    void RefreshInterest();

    Ref<Transform> m_Interest;
    double m_ForgetsAt = 0; // game time

    CLASS(InterestAI, BaseAI)
};
