#pragma once
#include "game/framework/computer/BaseAI.h"
#include "HoldJumpPlayer.h"

// AI player for runners. It repeatedly predicts the next second with and without a press, and presses when that is clearly better. To seem
// human, it reacts with a delay and misses some chances.
class RunNJumpAI : public BaseAI, public ISceneContextInjector {
public:
    void OnCreate() override;

protected:
    struct Moment {
        Vector3 feet, velocity;
        float ahead; // seconds from now
    };
    using Prediction = std::vector<Moment>;

    // Overridden by minigames
    virtual void Look() {}                                   // updates what the AI knows, before each decision
    virtual float Worth(const Prediction& prediction) const; // rates a prediction; by default the final height in metres
    virtual float Reluctance() const { return 1; }           // how much better a press must be rated than no press

    HoldJumpPlayer& Runner() const { return *Player.As<HoldJumpPlayer>(); }

    Routine RandomPressActionButton() override;

    static float DrawAttention() { return Random::game.Range(.65f, .95f); } // share of its chances that an AI player notices

private:
    Prediction Predict(bool press) const;

    float m_Foresight = 1.1f; // seconds

    CLASS(RunNJumpAI, BaseAI, m_Foresight)
};
