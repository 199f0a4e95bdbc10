#include "PlayersTest.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/computer/InterestAI.h"
#include "game/framework/players/PlayerProximityCheck.h"
#include "game/level/triggers/GameActions.h"
#include "tests/game/Hearing.h"

namespace {
// Records when it is switched on and off.
struct PlayersLamp : PlayerBaseComponent {
    void OnSetActive() override { GameTest::heard += m_ServerPlayer->Guid() + (Active() ? " on " : " off "); }
    bool IsOnItsApe() const { return m_AvatarView && m_AvatarView == m_ServerPlayer->AvatarView; }
    CLASS(PlayersLamp, PlayerBaseComponent)
};

// An AI that only reports what it sees.
struct PlayersOnlooker : InterestAI {
    std::string Sees() const
    {
        std::string names;
        for (const Ref<Collider>& thing : FindInterest(CurrentInterests()[0]->at(0)))
            names += thing->object->name + " ";
        return names;
    }
    bool ShouldWait(float) override { return true; }
    CLASS(PlayersOnlooker, InterestAI)
};
}

REGISTER(TestContext)
REGISTER(TestPlayer)
REGISTER(TestGameState)
REGISTER(PlayersLamp)
REGISTER(PlayersOnlooker)

TEST_F(PlayersTest, EachPlayerGetsAvatarAndStartPosition)
{
    JoinAll("cab");
    Enter();
    ASSERT_EQ(players->PlayerCount(), 3) << ::testing::PrintToString(errors);
    std::set<float> places;
    for (int i = 0; i < 3; ++i) {
        const Ref<ServerPlayer> player = players->Players()[i];
        EXPECT_EQ(player->Guid(), (std::array{"c", "a", "b"})[i]) << "players must keep the order of joining";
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

TEST_F(PlayersTest, PhoneButtonWorksOnlyWhileShown)
{
    Join("a"), Join("b");
    Enter();
    TestPlayer& a = Player("a");
    a.Did();
    Press("a");
    EXPECT_EQ(a.Did(), "") << "a press before the button is shown must be ignored";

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
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::LOOK_AT_TV))
        << "hiding the button must not change another phone screen";

    a.ShowActionButton(true);
    a.PlayerInputEnabled = false;
    Press("a");
    EXPECT_EQ(a.Did(), "");
    Press("stranger");
    EXPECT_TRUE(Logged("Invalid Player ID passed to ServerPlayerManager: stranger , Player count: 2"));
}

TEST_F(PlayersTest, AIPlaysForDisconnectedPhoneUntilItReturns)
{
    const Ref<PlayerData> a = Join("a");
    Join("b");
    Enter();
    Player("a").ShowActionButton(true);
    Press("a"); // held until the phone disconnects
    Player("a").Did(), Player("b").Did();

    a->SetIsDisconnected(true);
    manager->OnPlayerDisconnected("a");
    ASSERT_TRUE(Player("a").AI);
    EXPECT_EQ(Player("b").Did(), "a AI ");
    RunSeconds(20);
    const std::string presses = Player("a").Did();
    EXPECT_EQ(presses.rfind("up a AI down1 up down1 up down1 ", 0), 0u) << presses;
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
    EXPECT_EQ(Player("a").Did(), "a phone down8 ") << "the player's event handlers must survive the AI";
}

TEST_F(PlayersTest, AIPlayerPressesButtonOnlyWhilePhoneWouldShowIt)
{
    Join("a")->IsAI = true;
    Enter();
    Player("a").ShowActionButton(true);
    RunSeconds(20);
    EXPECT_NE(Player("a").Did().find("down1 up "), std::string::npos);
    Phone("a").UIState = UIClientStates::LOOK_AT_TV;
    Run(2), Player("a").Did();
    RunSeconds(10);
    EXPECT_EQ(Player("a").Did(), "");
    Phone("a").UIState = UIClientStates::ACTION_BUTTON;
    RunSeconds(10);
    EXPECT_NE(Player("a").Did().find("down1 up "), std::string::npos);
}

TEST_F(PlayersTest, AIPlayersSeeOnlyTargetsOfTheirAILevel)
{
    Write("templates/test/Onlooker", "PlayersOnlooker: { m_AILevel: 2 }");
    rules = "m_PlayerPrefab: test/Player, m_NPCPrefab: test/Onlooker, PlayerSpawnManager: /Places";
    AIInterest duck;
    duck.InterestsTag = "Duck";
    duck.InterestRange = 50;
    EnabledGames::Instance()->GetMinigame("Pong").gameRules->NPCDefaultPersonality.PrimaryInterests = {duck};
    first = R"(/Easy: { tag: Duck, SphereCollider: , AILevel: { m_AILevelValue: 1 } }
  /Right: { tag: Duck, SphereCollider: , AILevel: { m_AILevelValue: 2 } }
  /Hard: { AILevel: { m_AILevelValue: 3 }, /Within: { tag: Duck, SphereCollider: } }
  /Any: { tag: Duck, SphereCollider: }
  /Stone: { SphereCollider: }
  /Harder: { AILevelAction: { m_Conditions: [], m_AILevel: 3 } }
  )";
    Join("a")->IsAI = true;
    Enter();
    const auto onlooker = Find<PlayersOnlooker>();
    ASSERT_TRUE(onlooker) << testing::PrintToString(errors);
    EXPECT_EQ(onlooker->Sees(), "Right Any ");
    onlooker->CanSeeLowerAILevel = true;
    EXPECT_EQ(onlooker->Sees(), "Easy Right Any ");

    const Ref<SceneObject> right = Find<TestContext>()->transform().Find("Right")->object;
    const auto harder = Find<AILevelAction>();
    harder->PerformAction(right);
    EXPECT_EQ(onlooker->Sees(), "Easy Any ");
    harder->Revert(right);
    EXPECT_EQ(onlooker->Sees(), "Easy Right Any ");
}

TEST_F(PlayersTest, OnlyTeamTutorialsHaveAIPlayers)
{
    ServerPrefs::Instance().TutorialMode = ETutorialMode::On;
    Join("a");
    Join("b")->IsAI = true;
    Enter("TutWobble");
    EXPECT_FALSE(Player("b").AI);
    manager->OnPlayerDisconnected("a");
    EXPECT_FALSE(Player("a").AI);
    EXPECT_EQ(Player("b").Did(), "spawned a AI ") << "the AI player must still be announced";

    Enter("TutTugNTug");
    EXPECT_TRUE(Player("b").AI);
    Player("a").object->SetActive(false);
    manager->OnPlayerDisconnected("a");
    EXPECT_FALSE(Player("a").AI) << "a player who has finished needs no AI";
}

TEST_F(PlayersTest, FreezeRayDisablesButtonForOneSecond)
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
    EXPECT_EQ(a.Did(), "thawed ") << "a second ray must not prolong the freezing";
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
    EXPECT_FALSE(a.IsFrozen()) << "the end of a round must thaw the player";
    EXPECT_EQ(a.Did(), "thawed ");
}

TEST_F(PlayersTest, RespawnReturnsPlayerToStartPosition)
{
    Join("a");
    Enter();
    TestPlayer& a = Player("a");
    const Vector3 start = a.transform().Position();
    a.transform().SetPosition({0, -50, 0});
    a.Puppet->Root()->SetPosition({7, -50, 0}); // its capsule is far away from its player object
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

TEST_F(PlayersTest, ResetPlayerReturnsToItsMovedStartPosition)
{
    rules = "m_PlayerPrefab: test/Faithful, PlayerSpawnManager: /Places";
    Join("a"), Join("b");
    Enter();
    const Vector3 start = Player("b").transform().Position();
    players->PlayerSpawnManager->transform().SetPosition({5, 0, 0});
    players->ResetPlayer("b");
    EXPECT_EQ(Player("b").transform().Position(), start + Vector3(5, 0, 0)) << "start positions must move with their ground";
}

TEST_F(PlayersTest, TeamsComeFromTutorialOrHaveEqualSizes)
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
    EXPECT_EQ(manager->GetPlayerData("a")->Team, EPlayerTeam::None) << "teams from the tutorial must be used for one game only";

    flow->CompleteLevel("Pong", false);
    ASSERT_TRUE(Starts("Wrap"));
    Enter("Pong", "ServerTeamPlayerManager", places);
    const auto drawn = players.As<ServerTeamPlayerManager>();
    EXPECT_EQ(drawn->GetPlayersForTeam(EPlayerTeam::One).size(), 2u);
    EXPECT_EQ(drawn->GetPlayersForTeam(EPlayerTeam::Two).size(), 2u);
    const std::string after = teams();
    EXPECT_EQ(std::count(after.begin(), after.end(), '!'), 2) << after;
}

TEST_F(PlayersTest, PlayerPlaysOnlyMostImportantVoiceSound)
{
    Join("a");
    Enter();
    Instantiate(Resources::Load<SceneObject>("persistent/Sound"));
    const auto says = [&](std::initializer_list<EPlayerEffect> effects) {
        RunSeconds(2); // until the ape is silent
        for (const EPlayerEffect effect : effects)
            Player("a").PlayEffect(effect);
        return Hearing::Now("CHS_");
    };
    EXPECT_EQ(says({EPlayerEffect::JUMP, EPlayerEffect::COLLECT_ITEM, EPlayerEffect::BUSTED}), "CHS_Blue_Busted ");
    EXPECT_EQ(says({EPlayerEffect::SCORE, EPlayerEffect::JUMP}), "CHS_Blue_Score ") << "the scoring sound must win over the jump";
}

TEST_F(PlayersTest, ProximityCheckUsesAvatarPositions)
{
    first = "/Neighbours: { PlayerProximityCheck: }\n  ";
    JoinAll();
    Enter();
    const auto check = Find<PlayerProximityCheck>();
    std::string told;
    const Callback<void(const PlayerProximityCheck::ClosestPlayerUpdate&)> listener = [&](const auto& event) {
        told += std::to_string(event.IDCompared) + (event.closestPlayer ? event.closestPlayer->Guid() : "-") + " ";
    };
    BREvents::AddListener(listener);
    const auto put = [&](const char* guid, float x) { // moves the ape alone, which may be far away from its player object
        Player(guid).Puppet->PuppetSetup()->PlayerCapsule->kinematic = true;
        Player(guid).Puppet->Root()->SetPosition({x, 0, 0});
        Run(2);
    };
    put("a", 0), put("b", 9), put("c", 2), put("d", 1);
    Player("d").Active = false;
    const auto near = [&](float range) {
        std::string names;
        for (const Ref<ServerPlayer>& player : check->GetAllPlayersWithinRangeUnsorted(0, range))
            names += player->Guid();
        return names;
    };
    EXPECT_EQ(near(3), "c");
    EXPECT_EQ(near(10), "bc");
    for (const float range : {10.f, 3.f, 1.f, 1.f})
        check->CheckClosestPlayerWithinRangeForID(0, range);
    EXPECT_EQ(told, "0c 0- ") << "only changes may be reported";
    put("b", 1);
    check->CheckClosestPlayerWithinRangeForID(0, 10);
    EXPECT_EQ(told, "0c 0- 0b ");
    BREvents::RemoveListener(listener);
}

TEST_F(PlayersTest, PlayerComponentsKnowPlayerAndAvatar)
{
    Write("templates/test/Shining", "from: test/Player\n+PlayersLamp:");
    rules = "m_PlayerPrefab: test/Shining, PlayerSpawnManager: /Places";
    Join("a");
    Enter();
    const auto lamp = Player("a").object->Get<PlayersLamp>();
    EXPECT_TRUE(lamp->IsOnItsApe());
    for (const bool isOn : {false, true, true, false})
        lamp->SetActive(isOn);
    EXPECT_EQ(Heard(), "a on a off ");
}

TEST_F(PlayersTest, EachPlayerGetsDifferentIntroAnimation)
{
    JoinAll();
    Enter();
    std::vector<std::string> shown;
    players->ForEach(
        [&](ServerPlayer& player) { player.AnimationTriggeredEvent.Add([&](const std::string& name) { shown.push_back(name); }); });
    for (int i = 0; i < 10; ++i) {
        shown.clear();
        players->TriggerRididiIntroAnims(false);
        EXPECT_EQ(std::set(shown.begin(), shown.end()).size(), 4u);
        EXPECT_TRUE(std::ranges::all_of(shown, [](const std::string& name) { return name >= "Intro 1" && name <= "Intro 6"; }));
    }
    shown.clear();
    players->TriggerRididiIntroAnims(true);
    EXPECT_EQ(shown, (std::vector<std::string>{"Intro 1", "Intro 2", "Intro 3", "Intro 4"}));
}

TEST_F(PlayersTest, LevelCanOverridePlayerAnimator)
{
    Write("controllers/jelly", R"(
Jelly:
  every: { GubboRagdolControl: }
  Rest: idle
  Wobble: { play: run, GubboMuscleGroupRagdollWeights: { m_Keys: [Arm], m_Weights: [.2 .1] } })");
    rules += ", m_PlayerAnimatorOverride: jelly";
    Join("a"), Join("b");
    Enter();
    Player("b").SetAnimationTrigger("Wobble");
    Run(3);
    EXPECT_EQ(Player("b").Puppet->GetAllMuscleGroupWeights().at(RagdollMuscleGroup::Arm), Vector2(.2f, .1f));
    EXPECT_NE(Player("a").Puppet->GetAllMuscleGroupWeights().at(RagdollMuscleGroup::Arm), Vector2(.2f, .1f));
}
