#pragma once
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/net/NetworkEvent.h"
#include <random>

// Presses a phone's button as somebody does who knows nothing of the game. Computer players know it too well: what hurts only beginners is
// seen by nobody else.
class Thumb {
public:
    enum class Habit {
        None,  // a computer player
        Drums, // as fast as it can, as small children do
        Holds, // for as long as it likes
        Taps   // now and then
    };

    Thumb(int player, Habit habit, uint64_t seed) : m_Player(player), m_Habit(habit), m_Chance(seed * 4 + player) {}

    // Each game's guests sit elsewhere.
    static Habit OfGuest(int player, uint64_t seed) { return static_cast<Habit>((player + 4 - seed % 4) % 4); }

    void Move(float passed)
    {
        const Ref<ServerPlayer> player = FindPlayer();
        if (!player) {
            m_IsDown = false;
            return;
        }
        m_Rests -= passed;
        const Shared<GubboClientState> phone = player->ClientState;
        const bool may = phone && phone->UIState.Value() == EnumValue(UIClientStates::ACTION_BUTTON) && phone->ActionButtonInteractable;
        if (!may ? !m_IsDown : m_Rests > 0)
            return;
        m_IsDown = may && !m_IsDown;
        m_Rests = Rest();
        m_IsDown ? Send<GubboButtonDownMessageEvent, ButtonDownMessage>(*player) : Send<GubboButtonUpMessageEvent, ButtonUpMessage>(*player);
    }

private:
    Ref<ServerPlayer> FindPlayer() const
    {
        const auto game = Find<GameStateBase>();
        const auto manager = Find<ServerPlayerManager>();
        if (manager && game && game->IsInState(GameStateBase::GAMEPLAY))
            for (const Ref<ServerPlayer>& player : manager->Players())
                if (player->PlayerID == m_Player)
                    return player;
        return nullptr;
    }

    // Seconds until it lets go, or presses again.
    float Rest()
    {
        const auto between = [&](float least, float most) { return std::uniform_real_distribution(least, most)(m_Chance); };
        switch (m_Habit) {
        case Habit::Drums: return m_IsDown ? .09f : between(.08f, .25f);
        case Habit::Holds: return m_IsDown ? between(.3f, 2) : between(.15f, .6f);
        default: return m_IsDown ? .12f : between(.5f, 1.8f);
        }
    }

    template<class Event, class Message>
    static void Send(const ServerPlayer& player)
    {
        Event event;
        event.PlayerGuid = player.Guid();
        event.Message = Shared<Message>::Make();
        event.Message->ButtonId = 1;
        BREvents::Raise(event);
    }

    int m_Player;
    Habit m_Habit;
    std::mt19937_64 m_Chance; // its own: the game's goes on as without it
    bool m_IsDown = false;
    float m_Rests = 0; // seconds
};
