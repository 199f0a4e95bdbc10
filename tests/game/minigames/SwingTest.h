#pragma once
#include "game/minigames/launch/SwingPlayer.h"
#include "game/minigames/launch/SwingRope.h"
#include "tests/game/framework/PlayersTest.h"

// Swinging apes in a real level with its real settings, because these depend on each other.
struct SwingLevelTest : PlayersTest {
    using S = SwingPlayer::EPlayerState;

    explicit SwingLevelTest(const char* name, const std::string& guids = "abcd", ETheme world = ETheme::JUNGLE)
    {
        JoinAll(guids);
        Random::Seed(3);
        Play(name, world); // the jungle has no additional events
        Find<GameStateBase>()->PauseGameTimer(true);
        RunSeconds(.2);
    }
    SwingPlayer& Ape(const std::string& guid) { return *players->GetPlayerFromGuid<SwingPlayer>(guid); }

    void Catch(const std::string& guid)
    {
        Press(guid);
        const SwingPlayer& ape = Ape(guid);
        ASSERT_TRUE(Until([&] { return ape.IsInState(S::ATTACHED) && ape.CurrentSling()->RopeOf(ape)->IsConnected(); }));
    }
    static float Speed(const SwingPlayer& ape) { return glm::length(ape.MovableRoot()->Velocity()); }

    // Lets the ape fall from `place`.
    void Drop(SwingPlayer& ape, Vector3 place)
    {
        ape.ReleaseFromSling();
        RunSeconds(.1);
        ape.MovableRoot()->transform().SetPosition(place); // moves all limbs, too
        for (const Muscle& muscle : ape.Puppet->Rig()->muscles)
            muscle.body->SetVelocity(-Up * 3.f);
    }
};
