#pragma once
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "tests/game/framework/PlayersTest.h"

// A real level in which two players pull at one object, with four phones.
struct TugLevel : PlayersTest {
    Ref<TugNTugCoopObject> shield, other; // of team One, of team Two

    TugLevel() { Random::Seed(1); }

    void Play(const std::string& name, ETheme theme)
    {
        JoinAll();
        PlayersTest::Play(name, theme);
        errors.clear();
        shield = Find<TugNTugServerSceneContext>()->TugNTugCoopObjects().at(0);
        other = Find<TugNTugServerSceneContext>()->TugNTugCoopObjects().at(1);
    }
    void WaitFor(const std::function<bool()>& happens)
    {
        for (const double until = now + 20; now < until && !happens();)
            Run();
    }
    void Pull(const Ref<TugNTugHandle>& grip) { Press(grip->Player()->Guid()); }
    void PullBoth() { Pull(shield->HandleLeft()), Pull(shield->HandleRight()); }
    float ShieldX() const { return shield->Body()->Position().x; }
    float ShieldZ() const { return shield->Body()->Position().z; }
    static int Points(EPlayerTeam team)
    {
        int points = 0;
        for (const auto& player : Find<ServerTeamPlayerManager>()->GetPlayersForTeam(team))
            points += player->playerData->PointsCount();
        return points;
    }
};
