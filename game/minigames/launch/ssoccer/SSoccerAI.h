#pragma once
#include "game/minigames/launch/SwingAI.h"
#include "SSoccer.h"

// AI player that predicts its flight while it is whirled round. It lets go when the flight would strike the ball towards the opponents'
// goal, or would bring it back behind the ball. Like people, it lets go a little too early or too late.
class SSoccerAI : public InLevel<SwingAI, ISSoccerSceneContextInjector> {
protected:
    bool ShouldWait(float waited) override;
    bool WantsSling() override;

private:
    struct Flight {
        Vector3 place{0}, velocity{0}; // metres, metres per second
        Vector3 acceleration{0};       // metres per second squared
        void Advance(float seconds)
        {
            place += velocity * seconds + acceleration * (seconds * seconds / 2);
            velocity += acceleration * seconds;
        }
    };
    Flight OwnFlight() const;
    Flight BallFlight(const RigidBody& ball) const;
    Ref<SceneObject> Ball(); // in play, or null; a new ball restarts the times for watching and hesitating
    bool StrikesForward(Flight own, Flight ball) const;
    float Forwards() const { return Player.As<SSoccerPlayer>()->Forwards(); }

    RandomSpan m_Watches{1.5f, 3};     // seconds that it only watches a new ball, so that people can find it first
    RandomSpan m_Hesitates{0, .9f};    // seconds after a new ball before it catches a sling, so that no two games begin alike
    float m_Patience = 4;              // seconds until it lets go even if the flight leads nowhere
    RandomSpan m_Misjudges{-.2f, .2f}; // seconds by which it misjudges the ball's flight, random for each ride
    float m_LooksAhead = .8f;          // seconds of flight that it predicts
    float m_ShotSpeed = 4;             // metres per second: a shot towards the goal must be faster to be worth letting go

    Ref<SceneObject> m_Ball;                         // the last one that it has seen
    double m_WatchesUntil = 0, m_HesitatesUntil = 0; // game time
    float m_Misjudgement = 0;                        // seconds by which it misjudges the ball's flight now
    double m_FliesUntil = 0;                         // game time; until then, it does not catch a sling

    CLASS(SSoccerAI, SwingAI, m_Watches, m_Hesitates, m_Patience, m_Misjudges, m_LooksAhead, m_ShotSpeed)
};
