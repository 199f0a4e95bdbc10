#include "SessionTest.h"

namespace {
// Records the events about players.
struct PlayerDataRecorder : BRMonoBehaviour {
    void OnCreate() override
    {
        BREvents::AddListener(this, &PlayerDataRecorder::OnUpdate);
        BREvents::AddListener(this, &PlayerDataRecorder::OnProps);
    }
    void OnUpdate(const OnPlayerDataUpdated& event)
    {
        GameTest::heard += event.Guid + " has " + std::to_string(event.Data->PointsCount()) + ", ";
    }
    void OnProps(const PlayerData::PlayerPropsChangedEvent& event)
    {
        GameTest::heard += event.PlayerGuid + " wears " + std::to_string(event.WornProps.size()) + ", ";
    }
};
}

struct PlayerDataTest : SessionTest {};

TEST_F(PlayerDataTest, PlayerDataRaisesOneUpdatePerFrame)
{
    New<SceneObject>("Recorder")->Add<PlayerDataRecorder>();
    const Ref<PlayerData> ann = Join("Ann");
    Run(), Heard();
    ann->SetPointsCount(5);
    ann->SetPointsCount(ann->PointsCount() - 9);
    ann->GiveStar();
    ann->SetIsDisconnected(true);
    EXPECT_EQ(Heard(), "");
    Run(2);
    EXPECT_EQ(Heard(), "Ann has 0, ");
    ann->Team = EPlayerTeam::Two;
    ann->SetProps({EAvatarPropId::HEAD_OBJECT_TV});
    Run(2);
    EXPECT_EQ(Heard(), "Ann wears 1, ");
}

TEST_F(PlayerDataTest, PlayerWithoutAvatarIsGreyAndNameless)
{
    const Ref<PlayerData> ann = Join("Ann");
    EXPECT_EQ(ann->GetColor(), Color(.5f, .5f, .5f, 1));
    EXPECT_EQ(ann->PlayerName(), "");
    ann->SetLocalAvatarId(1);
    ann->SetLocalAvatarId(PlayerData::NO_AVATAR_ID);
    EXPECT_EQ(ann->GetColor(), ann->Avatar()->AvatarColor());
    EXPECT_EQ(ann->ToString(), "PlayerData - PlayerName: Purple, AvatarId: 1, IsAI: False, CrownsCount: 0, PointsCount: 0, "
                               "IsDisconnected: False, IsInGame: True");
}

TEST_F(PlayerDataTest, AIControlsDisconnectedPlayerDuringGame)
{
    const Ref<PlayerData> player = Join("Ann");
    for (const auto& [isAI, isLost, isInGame, who] : {
             std::tuple(false, false, true, "a phone"),
             std::tuple(false, true, true, "AI"),
             std::tuple(false, true, false, "nobody"),
             std::tuple(true, false, true, "AI"),
         }) {
        player->IsAI = isAI;
        player->SetIsDisconnected(isLost);
        player->InGame = isInGame;
        EXPECT_STREQ(player->IsCurrentlyHuman() ? "a phone" : player->IsControlledByAI() ? "AI" : "nobody", who);
    }
}

TEST_F(PlayerDataTest, OnlyStarsAndRankAreKeptInLivingRoom)
{
    const Ref<PlayerData> ann = Join("Ann", 7);
    Play({Level("Pong")});
    ASSERT_TRUE(Starts("Pong"));
    ann->SetPointsCount(12);
    ann->SetStarsInLastLevel(3);
    ann->AddItem(ItemType::StickyScoreAddition);
    ann->Team = EPlayerTeam::One;
    flow->CompleteLevel("Pong", false);
    ASSERT_TRUE(Starts("Wrap"));
    EXPECT_EQ(ann->StarsCount(), 7);
    EXPECT_EQ(ann->PositionInLastSession, 1);
    EXPECT_EQ(ann->PointsCount(), 0);
    EXPECT_EQ(ann->StarsInLastLevel(), 0);
    EXPECT_TRUE(ann->OwnItems().empty());
    EXPECT_EQ(ann->Team, EPlayerTeam::None);
}
