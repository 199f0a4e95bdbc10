#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/computer/BaseAI.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/ui/shared/Followers.h"
#include "tests/game/session/SessionTest.h"

// A minimal level: it has a start position for each player, but no gameplay.
struct TestContext : SceneContext {
    static inline std::string level;
    std::string LevelName() const override { return level; }
    CLASS(TestContext, SceneContext)
};

// The test alone decides when the game starts.
struct TestGameState : GameStateBase {
    void OnStartLevel() override {}
    Routine OnEnterGameplayStateCR(FSMState*) override { co_await NextFrame(); }
    CLASS(TestGameState, GameStateBase)
};

struct TestPlayer : ServerPlayer {
    std::string did;
    std::string Did() { return std::exchange(did, {}); }

    void OnPlayerButtonDownEvent(uint8_t button) override { did += "down" + std::to_string(button) + " "; }
    void OnPlayerButtonUpEvent(float duration, uint8_t) override { did += duration == 0 ? "up " : "up late "; }
    void OnPlayerSpawned() override { did += "spawned "; }
    void OnFreezeDisabled() override { did += "thawed "; }
    void OnPlayerAIToggled(const PlayerAIToggledEvent& event) override { did += event.Guid + (event.Toggled ? " AI " : " phone "); }
    CLASS(TestPlayer, ServerPlayer)
};

struct PlayersTest : SessionTest {
    Ref<ServerPlayerManager> players;
    std::string state = "TestGameState"; // "GameStateBase" plays its own introduction
    std::string first, game;             // `first`: more content for the level; `game`: fields of its game state
    EGameMode mode = EGameMode::NONE;    // as chosen by the players
    std::string rules = "m_PlayerPrefab: test/Player, m_NPCPrefab: test/Computer, PlayerSpawnManager: /Places";

    PlayersTest()
    {
        manager->CancelCalls(); // otherwise the hub would load after a second
        Write("templates/test/Player", "RigidBody: { usesGravity: no }\n/Looks:\nTestPlayer: { m_VisualParent: /Looks }");
        Write("templates/test/Faithful", "from: test/Player\nTestPlayer: { SpawnToSamePlace: yes }");
        Write("templates/test/Computer", "BaseAI:");
        Instantiate(Resources::Load<SceneObject>("persistent/Apes"))->SurviveScenes();
        for (MiniGame& game : FindField(*EnabledGames::Instance(), "m_gamesToPlay").As<std::vector<MiniGame>>())
            game.gameRules = New<GameRules>();
        manager->SetSignInPlayersEnabled(false);
    }

    Ref<PlayerData> Join(const std::string& guid)
    {
        const Ref<PlayerData> player = SessionTest::Join(guid);
        player->SetAvatarId(static_cast<int>(manager->GetPlayers(true, true).size()) - 1);
        networking->ClientStatesManager()->AddState(guid, Shared<GubboClientState>::Make());
        return player;
    }
    void JoinAll(const std::string& guids = "abcd", bool areAI = false) // each letter is the Guid of one player
    {
        for (const char guid : guids)
            Join({guid})->IsAI = areAI;
    }

    // Opens the game's own level with its own rules and all joined players, and waits until they can play.
    using SessionTest::Play;
    void Play(const std::string& name, ETheme theme, float seconds = 0) // 0: the usual duration
    {
        OpenLevel(name, theme, seconds);
        ASSERT_TRUE(Until([] { return Find<GameStateBase>()->IsInState(GameStateBase::GAMEPLAY); }));
    }
    void OpenLevel(const std::string& name, ETheme theme, float seconds = 0)
    {
        std::filesystem::remove(folder + "/scenes/" + name + "_server.yaml"); // a small scene that replaces the real one
        EnabledGames::ReloadInstance();
        Open(name, theme, seconds);
    }

    // Opens a minimal level of the test's own. `kind` is the player manager's class, `places` the spawn manager.
    void Enter(const std::string& name = "Pong", const std::string& kind = "ServerPlayerManager",
               const std::string& places = "SpawnInLine: { m_LineLength: 8 }")
    {
        TestContext::level = name;
        Write("scenes/" + name + "_server", "/Level:\n  TestContext:\n  " + first + "/Game: { " + state + ": " + game +
                                                " }\n  /Places: { " + places + " }\n  /Players: { " + kind + ": { " + rules + " } }");
        Open(name, name.starts_with("Tut") ? ETheme::TUTORIAL : ETheme::JUNGLE);
        if (state == "TestGameState")
            Find<GameStateBase>()->ChangeState(GameStateBase::EGenericGameStates::GAMEPLAY);
    }
    TestPlayer& Player(const std::string& guid) { return *players->GetPlayerFromGuid<TestPlayer>(guid); }
    GubboClientState& Phone(const std::string& guid) { return *networking->ClientStatesManager()->GetState<GubboClientState>(guid); }

    template<class Event, class Message>
    void Send(const std::string& guid, Message message)
    {
        Event event;
        event.PlayerGuid = guid;
        event.Message = Shared<Message>::Make(message);
        BREvents::Raise(event);
    }
    void Press(const std::string& guid)
    {
        ButtonDownMessage message;
        message.ButtonId = 8;
        Send<GubboButtonDownMessageEvent>(guid, message);
    }
    void Release(const std::string& guid) { Send<GubboButtonUpMessageEvent>(guid, ButtonUpMessage()); }

    static bool IsHeard(std::string_view clip)
    {
        return std::ranges::any_of(FindAll<AudioSource>(),
                                   [=](const Ref<AudioSource>& source) { return source->IsPlaying() && source->clip->name == clip; });
    }

    // True if a sign follows the player: their face or an instruction, above the head or at the feet.
    static bool HasSign(const ServerPlayer& player)
    {
        const auto head = player.Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD);
        const auto feet = player.Puppet->Root()->object;
        return std::ranges::any_of(FindAll<UIFollower>(), [&](const Ref<UIFollower>& sign) {
            return sign->GameObjectToFollow == head || sign->GameObjectToFollow == feet;
        });
    }

    // Opens the scene that has the level's name at the moment: the game's or the test's.
    void Open(const std::string& name, ETheme theme, float seconds = 0)
    {
        const auto level = Level(name.c_str(), theme);
        level->InstructionWithoutReady = true;
        level->GameDuration = seconds;
        level->Mode = mode;
        flow->StartMode({FlowManager::EPlayMode::GAMEPACK, EDifficultyMode::NONE, Pack({level}), false});
        ASSERT_TRUE(Starts(name)) << testing::PrintToString(errors);
        players = Find<ServerPlayerManager>();
        ASSERT_TRUE(players) << testing::PrintToString(errors);
    }
};
