#pragma once
#include "game/minigames/launch/SwingAI.h"
#include "SSoccer.h"

// Thinks ahead while it whirls: it lets go when its flight would strike the ball towards the others' goal, or would take it behind the ball
// again. It judges flights as people do, a little too early or too late.
class SSoccerAI : public InLevel<SwingAI, ISSoccerSceneContextInjector> {
protected:
    bool ShouldWait(float waited) override;
    bool WantsSling() override;

private:
    struct Flight {
        Vector3 place{0}, velocity{0}; // metres, metres a second
        Vector3 pull{0};               // metres a second, each second
        void Advance(float seconds)
        {
            place += velocity * seconds + pull * (seconds * seconds / 2);
            velocity += pull * seconds;
        }
    };
    Flight OwnFlight() const;
    Flight BallFlight(const RigidBody& ball) const;
    Ref<SceneObject> Ball(); // in play; at a new one it looks for a moment. None: none has come yet
    bool StrikesForward(Flight own, Flight ball) const;
    float Forwards() const { return Player.As<SSoccerPlayer>()->Forwards(); }

    RandomSpan m_Watches{1.5f, 3};     // seconds that it only looks at a new ball: others want to find it first
    RandomSpan m_Hesitates{0, .9f};    // seconds before it catches a sling then: no two games begin alike
    float m_Patience = 4;              // seconds of a ride that leads nowhere
    RandomSpan m_Misjudges{-.2f, .2f}; // seconds by which it sees the ball too early or too late, anew for each ride
    float m_LooksAhead = .8f;          // seconds of flight
    float m_ShotSpeed = 4;             // metres a second towards the goal that are worth a throw

    Ref<SceneObject> m_Ball;                         // the last that it has seen
    double m_WatchesUntil = 0, m_HesitatesUntil = 0; // game time
    float m_Late = 0;
    double m_FliesUntil = 0; // game time

    CLASS(SSoccerAI, SwingAI, m_Watches, m_Hesitates, m_Patience, m_Misjudges, m_LooksAhead, m_ShotSpeed)
};
