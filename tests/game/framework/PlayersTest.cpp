#include "PlayersTest.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"

REGISTER(TestContext)
REGISTER(TestPlayer)
REGISTER(TestGameState)

TEST_F(PlayersTest, EveryoneGetsAnApeInAPlaceOfItsOwn)
{
    JoinAll("cab");
    Enter();
    ASSERT_EQ(players->PlayerCount(), 3) << ::testing::PrintToString(errors);
    std::set<float> places;
    for (int i = 0; i < 3; ++i) {
        const Ref<ServerPlayer> player = players->Players()[i];
        EXPECT_EQ(player->Guid(), (std::array{"c", "a", "b"})[i]) << "in the order of joining";
        EXPECT_EQ(player->PlayerID, i);
        EXPECT_TRUE(player->Active);
        EXPECT_EQ(player->Puppet->TargetAnimator()->object->InParents<ServerPlayer>(), player);
        EXPECT_EQ(player->avatarInfo, player->playerData->Avatar());
        places.insert(std::round(player->transform().Position().x * 100) / 100);
    }
    EXPECT_EQ(places, (std::set{1.33f, 4.f, 6.67f}));
    EXPECT_EQ(*Phone("a").OrderedPlayersGuids, (std::vector<std::string>{"c", "a", "b"}));
    EXPECT_EQ(*Phone("b").AlivePlayerGUIDs, (std::vector<std::string>{"c", "a", "b"}));
    Player("a").SetIsAlive(false);
    EXPECT_EQ(*Phone("b").AlivePlayerGUIDs, (std::vector<std::string>{"c", "b"}));
}

TEST_F(PlayersTest, ThePhonesButtonArrivesWhileItIsShown)
{
    Join("a"), Join("b");
    Enter();
    TestPlayer& a = Player("a");
    a.Did();
    Press("a");
    EXPECT_EQ(a.Did(), "") << "not before it is shown";

    a.ShowActionButton(true, "Jump");
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::ACTION_BUTTON));
    EXPECT_EQ(Phone("a").ActionButtonText, "Jump");
    a.ShowActionButton(true, "Run");
    EXPECT_EQ(Phone("a").ActionButtonText, "Jump");
    Press("a"), Press("b");
    EXPECT_TRUE(a.IsButtonPressed());
    Release("a");
    EXPECT_EQ(a.Did(), "down8 up ");

    Press("a");
    a.ShowActionButton(false);
    EXPECT_FALSE(a.IsButtonPressed());
    Release("a");
    EXPECT_EQ(a.Did(), "down8 ");
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::EMPTY));
    a.ShowActionButton(true);
    Phone("a").UIState = UIClientStates::LOOK_AT_TV;
    a.ShowActionButton(false);
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::LOOK_AT_TV)) << "only the button goes";

    a.ShowActionButton(true);
    a.PlayerInputEnabled = false;
    Press("a");
    EXPECT_EQ(a.Did(), "");
    Press("stranger");
    EXPECT_TRUE(Logged("Invalid Player ID passed to ServerPlayerManager: stranger , Player count: 2"));
}

TEST_F(PlayersTest, TheComputerPlaysOnForALostPhone)
{
    const Ref<PlayerData> a = Join("a");
    Join("b");
    Enter();
    Player("a").ShowActionButton(true);
    Press("a"); // and never lets go
    Player("a").Did(), Player("b").Did();

    a->SetIsDisconnected(true);
    manager->OnPlayerDisconnected("a");
    ASSERT_TRUE(Player("a").AI);
    EXPECT_EQ(Player("b").Did(), "a computer ");
    RunSeconds(20);
    const std::string presses = Player("a").Did();
    EXPECT_EQ(presses.rfind("up a computer down1 up down1 up down1 ", 0), 0u) << presses;
    Phone("a").ActionButtonInteractable = false;
    RunSeconds(3), Player("a").Did(), RunSeconds(10);
    EXPECT_EQ(Player("a").Did(), "");

    a->SetIsDisconnected(false);
    manager->OnPlayerAdded("a");
    Run();
    EXPECT_FALSE(Player("a").AI);
    EXPECT_EQ(Player("b").Did(), "a phone ");
    Phone("a").ActionButtonInteractable = true;
    RunSeconds(10);
    Press("a");
    EXPECT_EQ(Player("a").Did(), "a phone down8 ") << "its handlers have stayed";
}

TEST_F(PlayersTest, OnlyTutorialsForTeamsHaveComputerPlayers)
{
    ServerPrefs::Instance().TutorialMode = ETutorialMode::On;
    Join("a");
    Join("b")->IsAI = true;
    Enter("TutWobble");
    EXPECT_FALSE(Player("b").AI);
    manager->OnPlayerDisconnected("a");
    EXPECT_FALSE(Player("a").AI);
    EXPECT_EQ(Player("b").Did(), "spawned a computer ") << "the game hears of it all the same";

    Enter("TutTugNTug");
    EXPECT_TRUE(Player("b").AI);
    Player("a").object->SetActive(false);
    manager->OnPlayerDisconnected("a");
    EXPECT_FALSE(Player("a").AI) << "it is through, and has gone";
}

TEST_F(PlayersTest, AFrozenPlayerThawsAfterItsTimeWhateverHitsItMeanwhile)
{
    Join("a");
    Enter();
    TestPlayer& a = Player("a");
    a.ShowActionButton(true);
    a.Did();
    a.HitByFreezeRay();
    Press("a");
    RunSeconds(.9);
    a.HitByFreezeRay();
    EXPECT_TRUE(a.IsFrozen());
    RunSeconds(.2);
    EXPECT_EQ(a.Did(), "thawed ");
    Press("a");
    EXPECT_EQ(a.Did(), "down8 ");

    a.HitByFreezeRay();
    players->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV); // time is up
    RunSeconds(1.1);
    EXPECT_EQ(a.Did(), "thawed ");
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::LOOK_AT_TV));

    a.HitByFreezeRay();
    a.ChangeState(ServerPlayer::EState::RESULT);
    RunSeconds(2);
    EXPECT_FALSE(a.IsFrozen()) << "the next round begins without ice";
    EXPECT_EQ(a.Did(), "thawed ");
}

TEST_F(PlayersTest, WhoFallsComesBack)
{
    Join("a");
    Enter();
    TestPlayer& a = Player("a");
    const Vector3 start = a.transform().Position();
    a.transform().SetPosition({0, -50, 0});
    a.Puppet->Root()->SetPosition({7, -50, 0}); // its capsule has run away from its player
    a.cachedRigidbody()->SetVelocity({0, -9, 0});
    a.Did();
    a.Respawn();
    EXPECT_EQ(a.Did(), "spawned ");
    EXPECT_EQ(a.transform().Position(), start);
    EXPECT_LT(glm::distance(a.Puppet->Root()->Position(), start), .01f);
    EXPECT_LT(glm::distance(a.MovableRoot()->Position(), start), .7f);
    EXPECT_EQ(a.cachedRigidbody()->Velocity(), Vector3(0));
    EXPECT_FALSE(a.AvatarView->RenderersEnabled());
    RunSeconds(.2);
    EXPECT_TRUE(a.AvatarView->RenderersEnabled());
}

TEST_F(PlayersTest, SomeAlwaysComeBackToWhereTheyBegan)
{
    rules = "m_PlayerPrefab: test/Faithful, PlayerSpawnManager: /Places";
    Join("a"), Join("b");
    Enter();
    const Vector3 start = Player("b").transform().Position();
    players->PlayerSpawnManager->transform().SetPosition({5, 0, 0});
    players->ResetPlayer("b");
    EXPECT_EQ(Player("b").transform().Position(), start + Vector3(5, 0, 0)) << "ground that moves takes its places along";
}

TEST_F(PlayersTest, TeamsAreAsTheTutorialLeftThemOrDrawn)
{
    const auto teams = [&] {
        std::string text;
        for (const Ref<ServerPlayer>& player : players->Players())
            text += player->Guid() + (player->Team == EPlayerTeam::One ? "1" : "2") + (player->IsMainTeamPlayer ? "! " : " ");
        return text;
    };
    const std::string places = "SpawnToFreeChildPoint: {}, /One: { at: 0 0 -5 }, /Two: { at: 0 0 5 }";
    Join("a")->Team = EPlayerTeam::Two;
    Join("b")->Team = EPlayerTeam::One;
    Join("c")->Team = EPlayerTeam::Two;
    Join("d");
    Enter("Pong", "ServerTeamPlayerManager", places);
    EXPECT_EQ(teams(), "a2! b1! c2 d2 ");
    EXPECT_EQ(manager->GetPlayerData("a")->Team, EPlayerTeam::None) << "for one game only";

    flow->CompleteLevel("Pong", false);
    ASSERT_TRUE(Starts("Wrap"));
    Enter("Pong", "ServerTeamPlayerManager", places);
    const auto drawn = players.As<ServerTeamPlayerManager>();
    EXPECT_EQ(drawn->GetPlayersForTeam(EPlayerTeam::One).size(), 2u);
    EXPECT_EQ(drawn->GetPlayersForTeam(EPlayerTeam::Two).size(), 2u);
    const std::string after = teams();
    EXPECT_EQ(std::count(after.begin(), after.end(), '!'), 2) << after;
}

TEST_F(PlayersTest, AnApeSaysOneThingAtATime)
{
    Join("a");
    Enter();
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    const auto says = [&](std::initializer_list<EPlayerEffect> effects) {
        RunSeconds(2); // until it is silent
        for (const EPlayerEffect effect : effects)
            Player("a").PlayEffect(effect);
        std::string said;
        for (const Ref<AudioSource>& source : FindAll<AudioSource>())
            if (source->IsPlaying() && source->clip->name.starts_with("CHS_"))
                said += source->clip->name.substr(0, source->clip->name.find('-')) + " ";
        return said;
    };
    EXPECT_EQ(says({EPlayerEffect::JUMP, EPlayerEffect::COLLECT_ITEM, EPlayerEffect::BUSTED}), "CHS_Blue_Busted ");
    EXPECT_EQ(says({EPlayerEffect::SCORE, EPlayerEffect::JUMP}), "CHS_Blue_Score ") << "joy is more than a jump";
}
