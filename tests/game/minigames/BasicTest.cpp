#include "game/minigames/basic/GTBasic.h"
#include "tests/game/framework/PlayersTest.h"

// The smallest minigame, as developers get it when they copy it and add a scene.
struct BasicMinigame : PlayersTest {
    Ref<GTBasicServerSceneContext> context;

    BasicMinigame()
    {
        Write("settings/test/Basic", "GTBasicRules: { GameIntroType: Tutorial, WinningConditions: [{ RoundCount: 1 }] }");
        Write("templates/test/Basic player", "RigidBody: { usesGravity: no }\n/Looks:\nGTBasicPlayer: { m_VisualParent: /Looks }");
        Write("scenes/GTBasic_server", R"(/Level:
  GTBasicServerSceneContext:
  /Places: { SpawnInLine: { m_LineLength: 8 } }
  /Television: { GTBasicServerUI: }
  /Players: { GTBasicPlayerManager: { m_PlayerPrefab: test/Basic player, PlayerSpawnManager: /Places } }
  /Game: { GTBasicGameState: })");
        MiniGame game;
        game.levelName = GTBasicRules::LevelName;
        game.coreMechanic = ECoreMechanic::Rotate;
        game.gameRules = Resources::Load<GameRules>("test/Basic");
        EnabledGames::Instance()->AddMiniGame(game);
        Join("a"), Join("b");
        Play({Level(GTBasicRules::LevelName, ETheme::UNIVERSAL)});
        EXPECT_TRUE(Starts(GTBasicRules::LevelName)) << testing::PrintToString(errors);
        context = Find<GTBasicServerSceneContext>();
    }
};

TEST_F(BasicMinigame, MinigameRunsFromIntroductionToResults)
{
    ASSERT_TRUE(context->SpecificGameState());
    EXPECT_EQ(context->GTBasicRules(), GTBasicRules::Instance());
    EXPECT_EQ(context->SpecificServerUI()->gtBasicSceneContext, context);
    EXPECT_EQ(context->SpecificPlayerManager()->PlayerCount(), 2);
    RunSeconds(2.1);
    ASSERT_TRUE(context->SpecificGameState()->IsInState(GameStateBase::GAMEPLAY));

    const Ref<GTBasicPlayer> player = context->SpecificPlayerManager()->GetPlayerFromGuid<GTBasicPlayer>("a");
    player->ChangeState(GTBasicPlayer::EPlayerState::ACTION);
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::ACTION_BUTTON));
    EXPECT_THROW(player->OnPlayerButtonDownEvent(8), Error) << "the author of a minigame defines what the button does";
    EXPECT_THROW(player->OnPlayerButtonUpEvent(0, 8), Error);
    player->ChangeState(GTBasicPlayer::EPlayerState::IDLE);
    Run(2);
    EXPECT_TRUE(player->IsInState(GTBasicPlayer::EPlayerState::IDLE));
    context->SpecificGameState()->ChangeState(GTBasicGameState::EGTBasicGameState::CUSTOM);
    EXPECT_TRUE(Logged("Implement CustomOnEnter"));

    context->SpecificGameState()->FinishCurrentRound();
    RunSeconds(2);
    EXPECT_TRUE(Starts("Wrap"));
}
