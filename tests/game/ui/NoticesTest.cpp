#include "engine/data/Resources.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/Extensions.h"
#include "game/ui/host/PlayerNetworkStatusManager.h"
#include "tests/game/session/SessionTest.h"

// Phones disconnect and return during a game.
struct NoticesTest : SessionTest {
    Ref<PlayerNetworkStatusManager> notices;

    NoticesTest()
    {
        manager->CancelCalls(); // the living room would load after a second
        Join("a"), Join("b");
        notices = Instantiate(Resources::Load<SceneObject>("persistent/Notices"))->Get<PlayerNetworkStatusManager>();
        manager->SetSignInPlayersEnabled(false);
        Run(2);
    }
    void Disconnect(const std::string& guid)
    {
        manager->GetPlayerData(guid)->SetIsDisconnected(true);
        manager->OnPlayerDisconnected(guid);
        RunSeconds(.5);
    }
    void Reconnect(const std::string& guid)
    {
        manager->GetPlayerData(guid)->SetIsDisconnected(false);
        manager->OnPlayerAdded(guid);
        RunSeconds(.5);
    }
    // The panels that are visible.
    std::string Shown() const
    {
        std::string shown;
        for (const char* panel : {"Joined", "Left", "Nobody"})
            if (notices->transform().Find(panel)->object->IsActive())
                shown += std::string(panel) + " ";
        return shown;
    }
};

TEST_F(NoticesTest, GamePausesWhileAllPhonesAreDisconnected)
{
    manager->RemainingPlayerCountToPause = 0;
    Disconnect("a");
    EXPECT_EQ(Shown(), "Left ");
    EXPECT_EQ(Time::scale, 1);
    Disconnect("b");
    EXPECT_EQ(Shown(), "Left Nobody ");
    EXPECT_EQ(Time::scale, 0);
    EXPECT_TRUE(WindowFocusManager::Instance().CurrentWindowRoot());
    RunSeconds(5);

    Reconnect("a");
    EXPECT_EQ(Shown(), "Joined ");
    EXPECT_EQ(Time::scale, 1);
    EXPECT_FALSE(WindowFocusManager::Instance().CurrentWindowRoot());
}

TEST_F(NoticesTest, BoardPausesWithOnePlayerLeftButLivingRoomNever)
{
    manager->RemainingPlayerCountToPause = 1;
    Disconnect("a");
    EXPECT_EQ(Shown(), "Nobody ");
    EXPECT_EQ(FindRecursive(notices->transform(), "Paper")->Find("Text")->object->Get<Label>()->Text(),
              BriLocalized("GEN_GAMEMODE_BOARDGAME_PLAYER_COUNT_ERROR"));
    Reconnect("a");
    RunSeconds(5);

    manager->SetSignInPlayersEnabled(true);
    Disconnect("a"), Disconnect("b");
    Reconnect("b");
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(Time::scale, 1);
}

TEST_F(NoticesTest, DisconnectedPlayerIsNotAnnouncedAsJoined)
{
    manager->GetPlayerData("b")->SetIsDisconnected(true);
    manager->OnPlayerAdded("b");
    RunSeconds(.5);
    EXPECT_EQ(Shown(), "");
    Reconnect("b");
    EXPECT_EQ(Shown(), "Joined ");
}

TEST_F(NoticesTest, NewPlayerRestartsGameAbandonedForFiveMinutes)
{
    manager->RemainingPlayerCountToPause = -2; // as during the celebration of the winners
    const auto ask = [](const char* guid) {
        MyNetworkManager::PlayerIntroductionEvent event;
        event.Message = Shared<MyNetworkManager::PlayerIntroductionMessage>::Make();
        event.PlayerGuid = event.Message->Guid = guid;
        BREvents::Raise(event);
        return FlowManager::Instance()->RestartInProgress();
    };
    Disconnect("a");
    Run(3100, .1);
    EXPECT_FALSE(ask("stranger")); // b still plays
    Disconnect("b");
    Run(2900, .1);
    EXPECT_FALSE(ask("stranger")); // the players may still come back
    Run(110, .1);
    EXPECT_TRUE(ask("stranger"));
}
