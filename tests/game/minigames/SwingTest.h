#pragma once
#include "game/minigames/launch/SwingPlayer.h"
#include "game/minigames/launch/SwingRope.h"
#include "tests/game/framework/PlayersTest.h"

// Swinging apes in a real level with its real numbers: they belong together.
struct SwingLevelTest : PlayersTest {
    using S = SwingPlayer::EPlayerState;

    explicit SwingLevelTest(const char* name, const std::string& guids = "abcd", ETheme world = ETheme::JUNGLE)
    {
        JoinAll(guids);
        Random::Seed(3);
        Play(name, world); // in the jungle nothing else happens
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

    // Falls from there.
    void Drop(SwingPlayer& ape, Vector3 place)
    {
        ape.ReleaseFromSling();
        RunSeconds(.1);
        ape.MovableRoot()->transform().SetPosition(place); // with all limbs
        for (const Muscle& muscle : ape.Puppet->Rig()->muscles)
            muscle.body->SetVelocity(-Up * 3.f);
    }
};
