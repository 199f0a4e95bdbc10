#pragma once
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/net/NetworkEvent.h"
#include "LaunchAdvice.h"
#include "PullAdvice.h"
#include "RunAdvice.h"
#include "SpinAdvice.h"
#include "SwingAdvice.h"
#include "WobbleAdvice.h"
#include <deque>
#include <random>

// Presses a phone's button like a person who knows nothing about the game. AI players know the game too well to reveal problems that only
// beginners have.
class Thumb {
public:
    enum class Habit {
        None,     // an AI player
        Mashes,   // mashes the button, as small children do
        Holds,    // holds the button for as long as it likes
        Taps,     // taps now and then
        Rests,    // never presses
        Obeys,    // does what phone, cover and television say
        ObeysLate // the same, but as late as small children and their grandparents
    };

    Thumb(int place, Habit habit, uint64_t seed) : m_Place(place), m_Habit(habit), m_Chance(seed * 4 + place) {}

    using Habits = std::array<Habit, 4>; // in joining order

    // Three beginners and one AI player. Their seats change from game to game.
    static Habits Guests(uint64_t seed)
    {
        Habits guests{Habit::None, Habit::Mashes, Habit::Holds, Habit::Taps};
        std::rotate(guests.begin(), guests.end() - seed % 4, guests.end());
        return guests;
    }

    // Two players who follow the instructions, one button masher and one who never presses. In 24 games, each has every seat and every
    // neighbour.
    static Habits People(uint64_t seed)
    {
        Habits people{Habit::Obeys, Habit::ObeysLate, Habit::Mashes, Habit::Rests};
        for (uint64_t i = seed / 4 % 6; i > 0; --i)
            std::next_permutation(people.begin() + 1, people.end());
        std::rotate(people.begin(), people.end() - seed % 4, people.end());
        return people;
    }

    // Two players who follow the instructions and two AI players, as on most evenings. In 12 games, each has every seat and every
    // neighbour.
    static Habits Pair(uint64_t seed)
    {
        Habits pair{Habit::Obeys, Habit::ObeysLate, Habit::None, Habit::None};
        std::swap(pair[1], pair[1 + seed / 4 % 3]);
        std::rotate(pair.begin(), pair.end() - seed % 4, pair.end());
        return pair;
    }

    // True if the phone shows a button that can be pressed.
    static bool MayPress(const ServerPlayer& player)
    {
        const Shared<GubboClientState>& phone = player.ClientState;
        return phone && phone->UIState.Value() == EnumValue(UIClientStates::ACTION_BUTTON) && phone->ActionButtonInteractable;
    }

    void Move()
    {
        if (!m_Player)
            m_Player = FindPlayer();
        if (!m_Player || !m_Player->sceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY)) {
            m_IsDown = false;
            return;
        }
        const bool may = MayPress(*m_Player);
        if (!may)
            m_Asked.clear();
        const bool isDown = may && (m_Habit < Habit::Obeys ? IsDownByHabit() : IsDownAsAsked());
        if (isDown == m_IsDown)
            return;
        m_IsDown = isDown;
        m_Changed = Time::game;
        m_IsDown ? Send<GubboButtonDownMessageEvent, ButtonDownMessage>() : Send<GubboButtonUpMessageEvent, ButtonUpMessage>();
    }

private:
    Ref<ServerPlayer> FindPlayer() const
    {
        if (const auto manager = Find<ServerPlayerManager>())
            for (const Ref<ServerPlayer>& player : manager->Players())
                if (player->PlayerID == m_Place)
                    return player;
        return nullptr;
    }

    float Between(float least, float most) { return std::uniform_real_distribution(least, most)(m_Chance); }
    float SinceChange() const { return static_cast<float>(Time::game - m_Changed); }

    bool IsDownByHabit()
    {
        if (m_Habit == Habit::Rests || SinceChange() < m_Rests)
            return m_IsDown;
        m_Rests = Rest(!m_IsDown);
        return !m_IsDown;
    }

    // Seconds until it lets go, or presses again.
    float Rest(bool isDown)
    {
        switch (m_Habit) {
        case Habit::Mashes:
            return isDown ? .09f : Between(.08f, .25f);
        case Habit::Holds:
            return isDown ? Between(.3f, 2) : Between(.15f, .6f);
        default:
            return isDown ? .12f : Between(.5f, 1.8f);
        }
    }

    // Seconds from an event until the television receives the press: the reaction time, and the delays of the image and of the press.
    float Lateness() const { return m_Habit == Habit::Obeys ? .35f : .65f; }

    bool IsDownAsAsked()
    {
        if (!m_Advice)
            m_Advice = AdviceFor(m_Player);
        m_Asked.emplace_back(Time::game, m_Advice->AsksToPress(Lateness()));
        while (m_Asked.size() > 1 && Time::game - m_Asked[1].first >= m_Late)
            m_Asked.pop_front();
        if (Time::game - m_Asked.front().first < m_Late)
            return m_IsDown;
        const bool isAsked = m_Asked.front().second;

        constexpr float tap = .12f, looks = .4f; // seconds: length of a tap, and time to see its effect
        const bool taps = m_Player->sceneContext->Config()->Minigame().TapButton;
        const bool isDown = !taps ? isAsked : m_IsDown ? SinceChange() < tap : isAsked && SinceChange() > looks;
        if (isDown != m_IsDown) // reaction times vary, and people do not hit the exact moment that they expect
            m_Late = std::max(.2f, std::normal_distribution(Lateness(), Lateness() / 4)(m_Chance));
        return isDown;
    }

    static std::unique_ptr<Advice> AdviceFor(const Ref<ServerPlayer>& player)
    {
        switch (player->sceneContext->Config()->Minigame().coreMechanic) {
        case ECoreMechanic::Rotate:
            return std::make_unique<SpinAdvice>(player);
        case ECoreMechanic::TugNTug:
            return std::make_unique<PullAdvice>(player);
        case ECoreMechanic::RunNJump:
            return std::make_unique<RunAdvice>(player);
        case ECoreMechanic::Wobble:
            return std::make_unique<WobbleAdvice>(player);
        case ECoreMechanic::GolfShooting:
            return std::make_unique<LaunchAdvice>(player);
        case ECoreMechanic::Swing:
            return std::make_unique<SwingAdvice>(player);
        default:
            throw Error("no Advice class covers this game's core mechanic");
        }
    }

    template<class Event, class Message>
    void Send() const
    {
        Event event;
        event.PlayerGuid = m_Player->Guid();
        event.Message = Shared<Message>::Make();
        event.Message->ButtonId = 1;
        BREvents::Raise(event);
    }

    int m_Place; // in joining order
    Ref<ServerPlayer> m_Player;
    Habit m_Habit;
    std::mt19937_64 m_Chance; // its own generator, so that the game's random numbers stay the same
    bool m_IsDown = false;
    double m_Changed = 0; // game time: when it pressed or let go
    float m_Rests = 0;    // seconds from m_Changed to the next change

    std::unique_ptr<Advice> m_Advice;
    std::deque<std::pair<double, bool>> m_Asked; // game time, and whether to press: what it has seen but not done yet
    float m_Late = Lateness();                   // seconds, for the next change
};
