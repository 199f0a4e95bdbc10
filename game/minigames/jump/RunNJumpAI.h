#pragma once
#include "game/framework/computer/BaseAI.h"
#include "HoldJumpPlayer.h"

// Plays a runner: again and again it weighs a press against none, by where either leads within a second, and presses when that is clearly
// better. It is human all the same: it takes its time, and overlooks chances.
class RunNJumpAI : public BaseAI, public ISceneContextInjector {
public:
    void OnCreate() override;

protected:
    struct Moment {
        Vector3 feet, velocity;
        float ahead; // seconds from now
    };
    using Course = std::vector<Moment>;

    // What games tell it
    virtual void Look() {}                           // around, before it weighs
    virtual float Worth(const Course& course) const; // here: how high up it ends, in metres
    virtual float Reluctance() const { return 1; }   // so much better a press must be than none

    HoldJumpPlayer& Runner() const { return *Player.As<HoldJumpPlayer>(); }

    Routine RandomPressActionButton() override;

    RandomSpan m_Attention{.65f, .95f}; // the share of its chances that it sees; each player draws its own

private:
    Course Foresee(bool press) const;

    RandomSpan m_LooksEvery{.08f, .16f};  // seconds
    RandomSpan m_ReactionTime{.12f, .3f}; // seconds; each player draws its own
    float m_Foresight = 1.1f;             // seconds

    CLASS(RunNJumpAI, BaseAI, m_LooksEvery, m_ReactionTime, m_Attention, m_Foresight)
};
