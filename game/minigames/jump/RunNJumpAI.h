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

    static float DrawAttention() { return Random::game.Range(.65f, .95f); } // the share of its chances that one player sees

private:
    Course Foresee(bool press) const;

    float m_Foresight = 1.1f; // seconds

    CLASS(RunNJumpAI, BaseAI, m_Foresight)
};
