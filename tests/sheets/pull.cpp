#include "game/debug/LevelRun.h"
#include "game/framework/level/GameStateBase.h"
#include "game/minigames/tug/TugNTugBall.h"
#include "game/minigames/tug/TugNTugBallForce.h"
#include "Sheet.h"
#include "tests/people/Thumb.h"

using namespace engine;

// Observes a game from outside and counts what happens.
class Referee {
public:
    void Step()
    {
        if (const auto players = Find<ServerTeamPlayerManager>())
            for (const Ref<ServerPlayer>& player : players->Players())
                if (const int now = player->playerData->PointsCount()) // points are reset at the end
                    points.at(player->Team == EPlayerTeam::Two) = now;
        const Ref<TugNTugBallForce> ball = Find<TugNTugBallForce>();
        if (const auto game = Find<GameStateBase>(); game && game->IsInState(GameStateBase::GAMEPLAY)) {
            played += Time::step;
            waited += ball && ball->IsMoving() ? 0 : Time::step;
        }
        if (ball != m_Ball) {
            if (m_Ball || m_Rally > 0)
                End();
            m_Ball = ball;
        }
        if (!ball || !ball->IsMoving())
            return;
        m_Rally += Time::step;
        const Vector3 place = ball->transform().Position(), speed = ball->cachedRigidbody()->Velocity();
        m_Speed = std::max(m_Speed, glm::length(speed));
        if (std::abs(place.x) > 5 || std::abs(place.z) > 11)
            ++lost;
        const float way = std::copysign(1.f, speed.z);
        if (m_Way != 0 && way != m_Way) {
            ++m_Hits;
            ++hits;
            powers += glm::length(speed) > m_Before + 2.5f || (m_Before > 13 && ball->object->Get<TugNTugBall>()->IsPoweredUp());
        }
        m_Way = way;
        m_Before = glm::length(speed);
    }

    void End()
    {
        const int now = Points();
        const bool isGoal = now != m_Points;
        std::printf("%s after %5.1f s, %2d hits, %4.1f m/s\n", isGoal ? "goal " : "catch", m_Rally, m_Hits, m_Speed);
        m_Points = now;
        m_Rally = m_Speed = m_Way = 0;
        m_Hits = 0;
    }

    static int Points()
    {
        int points = 0;
        if (const auto players = Find<ServerPlayerManager>())
            for (const Ref<ServerPlayer>& player : players->Players())
                points += player->playerData->PointsCount();
        return points;
    }

    int hits = 0, powers = 0, lost = 0;
    float played = 0, waited = 0; // seconds; `waited` counts those without a moving ball
    std::array<int, 2> points{};  // of each team

private:
    Ref<TugNTugBallForce> m_Ball;
    float m_Rally = 0, m_Speed = 0, m_Way = 0, m_Before = 0;
    int m_Hits = 0, m_Points = 0;
};

// `./test sheet pull Pong ALIEN 5` prints statistics of a whole game with seed 5. With `people`, simulated people play it.
SHEET("pull")
{
    const bool isPlayedByPeople = words.back() == "people";
    const uint64_t seed = std::stoull(words[3]);
    Display::Open({.title = "sheet", .width = 320, .height = 180});
    Display::draws = false;
    LevelRun level(words[1], *ParseEnum<ETheme>(words[2]), seed, isPlayedByPeople ? LevelRun::phones : LevelRun::aiPlayers);
    std::vector<Thumb> thumbs;
    for (int i = 0; isPlayedByPeople && i < 4; ++i)
        thumbs.emplace_back(i, Thumb::People(seed)[i], seed);
    Referee referee;
    for (level.RunUntil(1); level.IsRunning() && level.Played() < 112; level.RunUntil(level.Played() + .001)) {
        for (Thumb& thumb : thumbs)
            thumb.Move();
        referee.Step();
    }
    std::printf("points %d : %d\n", referee.points[0], referee.points[1]);
    std::printf("hits %d, with power %d, outside %d, without a ball %.1f of %.1f s\n", referee.hits, referee.powers, referee.lost,
                referee.waited, referee.played);
}
