#include "SSoccerAI.h"
#include "game/framework/contacts/ContactForces.h"

REGISTER(SSoccerAI)

bool SSoccerAI::ShouldWait(float waited)
{
    const Ref<SceneObject> ball = Ball();
    if (!ball)
        return true;
    if (Time::game < m_WatchesUntil)
        return true;
    const Flight own = OwnFlight(), rolling = BallFlight(*ball->Get<RigidBody>());
    constexpr float hardly = 3, beside = 1.5f; // metres per second, metres
    if (glm::length(own.velocity) < hardly)
        return true;
    const bool isBehindBall = (rolling.place.x - own.place.x) * Forwards() > -beside;
    const bool goes = isBehindBall ? StrikesForward(own, rolling) : own.velocity.x * Forwards() < -hardly;
    if (!goes && waited < m_Patience)
        return true;
    m_Misjudgement = m_Misjudges.RandomValue();
    m_FliesUntil = goes && isBehindBall ? Time::game + m_LooksAhead : 0;
    return false;
}

// Doesn't catch a sling before it has reached the ball. Between two balls, it just hangs there.
bool SSoccerAI::WantsSling()
{
    const bool waits = !Ball() && Swinger()->IsInState(SwingPlayer::EPlayerState::IDLE);
    return !waits && Time::game > std::max(m_FliesUntil, m_HesitatesUntil) && InLevel::WantsSling();
}

Ref<SceneObject> SSoccerAI::Ball()
{
    const Ref<SceneObject> ball = sSoccerSceneContext->SpecificGameState()->ballManager()->CurrentBall();
    if (ball && ball != m_Ball) {
        m_Ball = ball;
        m_WatchesUntil = Time::game + m_Watches.RandomValue();
        m_HesitatesUntil = Time::game + m_Hesitates.RandomValue();
    }
    return ball;
}

SSoccerAI::Flight SSoccerAI::OwnFlight() const
{
    return {.place = Swinger()->SpineBody()->Position(),
            .velocity = Swinger()->ReleaseImpulse() / SwingPlayer::weight,
            .acceleration = Physics::gravity};
}

SSoccerAI::Flight SSoccerAI::BallFlight(const RigidBody& ball) const
{
    Flight flight{.place = ball.Position(), .velocity = ball.Velocity(), .acceleration = Physics::gravity};
    if (const auto limit = ball.object->Get<MaxVelocityLimit>())
        flight.acceleration += limit->FakeGravity();
    flight.place += flight.velocity * m_Misjudgement;
    return flight;
}

bool SSoccerAI::StrikesForward(Flight own, Flight ball) const
{
    constexpr float step = .05f, near = 1.2f, bounce = .6f; // seconds; metres between the centres of ape and ball; share of the speed
    for (float time = 0; time < m_LooksAhead; time += step) {
        own.Advance(step);
        ball.Advance(step);
        const Vector3 way = ball.place - own.place;
        if (glm::length(way) > near)
            continue;
        const float strikes = glm::dot(own.velocity - ball.velocity, Normalize(way));
        const Vector3 struck = ball.velocity + Normalize(way) * (strikes * (1 + bounce));
        return strikes > 0 && struck.x * Forwards() > m_ShotSpeed;
    }
    return false;
}
