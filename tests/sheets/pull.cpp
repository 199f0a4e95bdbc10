#include "game/debug/LevelRun.h"
#include "game/framework/level/GameStateBase.h"
#include "game/minigames/tug/TugNTugBall.h"
#include "game/minigames/tug/TugNTugBallForce.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "Sheet.h"
#include <deque>

using namespace engine;

// Somebody on the couch: sees everything late, guesses where the ball will come, and taps at most five times a second.
class PullingThumb {
public:
    explicit PullingThumb(Ref<TugNTugPlayer> player) : m_Player(player) {}

    void Step()
    {
        const Ref<TugNTugCoopObject> shield = m_Player && m_Player->Handle() ? m_Player->Handle()->Holder : nullptr;
        if (!shield)
            return;
        const Transform& rail = shield->Body()->transform();
        m_Side = rail.Right().x * (m_Player->IsRight() ? -1.f : 1.f);
        Sight now{.shield = rail.Position().x};
        if (const Ref<TugNTugFlying> next = Next(rail.Position().z)) {
            const float aside = next->object->tag == "Beehive" ? 1.35f : 0; // metres: it is not to be caught
            now = {rail.Position().x, next->transform().Position() + Vector3(aside, 0, 0), next->cachedRigidbody()->Velocity(), true};
        }
        m_Seen.push_back(now);
        if (m_Seen.size() < lateness * 60)
            return;
        const Sight then = m_Seen.front();
        m_Seen.pop_front();
        Decide(then, rail.Position().z);
    }

private:
    static constexpr float lateness = .3f, tap = .85f; // seconds; metres that one moves the shield
    struct Sight {
        float shield = 0;
        Vector3 ball{0}, speed{0};
        bool isFlying = false;
    };

    // What will be here first.
    static Ref<TugNTugFlying> Next(float rail)
    {
        Ref<TugNTugFlying> next;
        float soonest = Infinity; // seconds
        for (const auto& flying : FindAll<TugNTugFlying>()) {
            const float left =
                flying->IsMoving() ? (rail - flying->transform().Position().z) / flying->cachedRigidbody()->Velocity().z : -1;
            if (left > 0 && left < soonest) {
                soonest = left;
                next = flying;
            }
        }
        return next;
    }

    void Decide(const Sight& then, float rail)
    {
        const bool comes = then.isFlying && then.speed.z * (rail - then.ball.z) > .1f;
        const float left = comes ? (rail - then.ball.z) / then.speed.z - lateness : 9; // seconds until it is here
        if (comes && !m_Came) {
            m_WantsToSmash = Random::game.Range(0.f, 1.f) < .7f;
            m_SmashesAt = .12f + Random::game.Range(-.07f, .07f);
        }
        m_Came = comes;
        if (Time::game > m_LastGuess + .35) {
            m_Mistake = (Random::game.Range(-1.f, 1.f) + Random::game.Range(-1.f, 1.f)) * .5f * std::clamp(left, 0.f, 1.5f);
            m_LastGuess = Time::game;
        }
        std::erase_if(m_Taps, [](double when) { return when < Time::game - lateness; });
        const float expected = then.shield + m_Side * tap * static_cast<float>(m_Taps.size());
        const float mends = ((comes ? Arrival(then, left + lateness) + m_Mistake : 0) - expected) * m_Side;
        if (m_WantsToSmash && comes && left < m_SmashesAt && left > -.3f && std::abs(mends) < 1.1f) {
            m_WantsToSmash = false;
            Press();
        } else if (mends > (comes ? .6f : 1.5f) && Time::game > m_LastTap + .2) {
            Press();
            m_Taps.push_back(Time::game);
        }
    }

    static float Arrival(const Sight& then, float seconds)
    {
        constexpr float wall = 3.64f;
        float x = then.ball.x + then.speed.x * seconds;
        for (int i = 0; i < 3; ++i)
            x = x > wall ? 2 * wall - x : x < -wall ? -2 * wall - x : x;
        return x;
    }

    void Press()
    {
        m_LastTap = Time::game;
        GubboButtonDownMessageEvent press;
        press.PlayerGuid = m_Player->Guid();
        press.Message = Shared<ButtonDownMessage>::Make();
        BREvents::Raise(press);
    }

    Ref<TugNTugPlayer> m_Player;
    float m_Side = 1; // to which it pulls: 1 or -1 along x
    std::deque<Sight> m_Seen;
    std::vector<double> m_Taps;
    double m_LastTap = -1, m_LastGuess = -1;
    float m_Mistake = 0, m_SmashesAt = 0;
    bool m_Came = false, m_WantsToSmash = false;
};

// What happens in a game, seen from outside.
class Referee {
public:
    void Step()
    {
        if (const auto players = Find<ServerTeamPlayerManager>())
            for (const Ref<ServerPlayer>& player : players->Players())
                if (const int now = player->playerData->PointsCount()) // they are taken away at the end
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
            powers += glm::length(speed) > m_Before + 2.5f || (m_Before > 17 && ball->object->Get<TugNTugBall>()->IsPoweredUp());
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
    float played = 0, waited = 0; // seconds; … without a ball that flies
    std::array<int, 2> points{}; // of each team

private:
    Ref<TugNTugBallForce> m_Ball;
    float m_Rally = 0, m_Speed = 0, m_Way = 0, m_Before = 0;
    int m_Hits = 0, m_Points = 0;
};

// `./test sheet pull Pong ALIEN 5`: a whole game in figures, with that seed; `people` among the words: thumbs play it.
SHEET("pull")
{
    const bool isPlayedByPeople = words.back() == "people";
    Display::Open({.title = "sheet", .width = 320, .height = 180});
    Display::draws = false;
    LevelRun level(words[1], *ParseEnum<ETheme>(words[2]), std::stoull(words[3]),
                   isPlayedByPeople ? LevelRun::Who::Phones : LevelRun::Who::Computers);
    std::vector<PullingThumb> thumbs;
    level.RunUntil(1);
    if (isPlayedByPeople)
        Find<ServerPlayerManager>()->ForEach<TugNTugPlayer>([&](TugNTugPlayer& player) { thumbs.emplace_back(&player); });
    Referee referee;
    for (; level.IsRunning() && level.Played() < 112; level.RunUntil(level.Played() + .001)) {
        for (PullingThumb& thumb : thumbs)
            thumb.Step();
        referee.Step();
    }
    std::printf("points %d : %d\n", referee.points[0], referee.points[1]);
    std::printf("hits %d, with power %d, outside %d, without a ball %.1f of %.1f s\n", referee.hits, referee.powers, referee.lost,
                referee.waited, referee.played);
}
