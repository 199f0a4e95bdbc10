#include "game/net/ClientPrefs.h"
#include "game/ui/phone/ClientControlUI.h"
#include "game/ui/phone/TelevisionRemote.h"
#include "game/ui/shared/CustomGamePanel.h"
#include "tests/game/net/NetTest.h"

namespace {
// A television that accepts this phone and records what the phone does in the menu.
struct ListeningHost : NetworkManager {
    std::string receivedChoices;

    void OnServerConnect(ConnectionPtr phone) override
    {
        phone->SetHandler(25500, [](ReceivedMessage& received) {
            MyNetworkManager::PlayerDataMessage answer;
            answer.PlayerGuid = "me";
            answer.AvatarId = 1;
            answer.ReinitPlayer = true;
            received.connection.Send(25501, answer);
        });
        phone->SetHandler(25409, [this](ReceivedMessage& received) {
            ControlMessage message;
            message.Deserialize(received.reader);
            receivedChoices += message.PanelId + "/" + message.ItemId + (message.Value == 1 ? " down, " : " up, ");
        });
        phone->SetHandler(25410, [this](ReceivedMessage& received) {
            CustomGameMessage message;
            message.Deserialize(received.reader);
            receivedChoices += message.Level + std::to_string(message.ThemeId) + ", ";
        });
    }
};

struct PhoneMenu : NetTest {
    const Ref<ListeningHost> host = New<SceneObject>("Host")->Add<ListeningHost>();
    const Ref<ClientControlUI> menu = Instantiate(Resources::Load<SceneObject>("menu/Phone menu"))->Get<ClientControlUI>();
    const Ref<ControlUI> panels = menu->object->InChildren<ControlUI>();

    PhoneMenu() : NetTest(Role::Phone)
    {
        ClientPrefs::Instance().Guid = "me";
        host->networkPort = 0;
        EXPECT_TRUE(host->StartServer());
        manager->networkPort = host->networkPort;
        manager->BeginClient("127.0.0.1");
        EXPECT_TRUE(Until([] { return PlayerData::LocalData() && PlayerData::LocalData()->AvatarId() == 1; }));
        menu->RefreshPlayers(false);
        menu->UpdateControlState({"LobbyPanel", {}, {}});
    }
    ~PhoneMenu() override { manager->ForceDisconnect(false, true); }

    ControlUIButton& Button(const std::string& item) const
    {
        for (const Ref<ControlUIItem>& known : panels->Items())
            if (known->ItemId() == item)
                return *known.As<ControlUIButton>();
        throw Error("there is no " + item);
    }
    void Touch(const std::string& item)
    {
        PointerEvent finger;
        Button(item).OnPointerDown(finger);
    }
    void Release(const std::string& item)
    {
        PointerEvent finger;
        Button(item).OnPointerUp(finger);
    }
};
}

TEST_F(PhoneMenu, HeldMenuButtonFillsAndNotifiesHost)
{
    Touch("Party");
    RunSeconds(.5);
    EXPECT_NEAR(Button("Party").GetProgress(PlayerData::LocalData()->Guid), .5f, .05f);
    menu->UpdateControlState({"LobbyPanel", {}, {"Blitz"}}); // another button is locked
    RunSeconds(.2);
    EXPECT_NEAR(Button("Party").GetProgress(PlayerData::LocalData()->Guid), .7f, .05f);
    Touch("Blitz");
    Release("Party");
    EXPECT_TRUE(Until([&] { return host->receivedChoices == "LobbyPanel/Party down, LobbyPanel/Party up, "; })) << host->receivedChoices;
}

TEST_F(PhoneMenu, HeldMenuButtonIsReleasedWhenLocked)
{
    Touch("Party");
    RunSeconds(.3);
    menu->UpdateControlState({"LobbyPanel", {}, {"Party"}});
    EXPECT_FALSE(panels->IsHolding(PlayerData::LocalData()->Guid));
    EXPECT_EQ(Button("Party").GetProgress(PlayerData::LocalData()->Guid), 0);
}

TEST_F(PhoneMenu, PressMeantForPreviousPanelIsIgnored)
{
    menu->UpdateControlState({"ContinueOnSessionSlide", {}, {}});
    RunSeconds(2);
    Touch("SessionSlideContinue");
    RunSeconds(.5);
    menu->UpdateControlState({"LobbyPanel", {}, {}}); // another player has closed the slide first
    RunSeconds(.8);
    Touch("Blitz"); // has the same position as the previous button
    Release("Blitz");
    RunSeconds(1);
    Touch("Open_SurvivalModeDifficultyPanel");
    RunSeconds(3); // the television answers late
    menu->UpdateControlState({"SurvivalModeDifficultyPanel", {}, {}});
    Touch("Survival_1"); // the player already knows the next panel
    const std::string all = "ContinueOnSessionSlide/SessionSlideContinue down, LobbyPanel/Open_SurvivalModeDifficultyPanel down, "
                            "SurvivalModeDifficultyPanel/Survival_1 down, ";
    EXPECT_TRUE(Until([&] { return host->receivedChoices == all; })) << host->receivedChoices;
}

TEST_F(PhoneMenu, PhoneSendsPickedGameAndThemeToHost)
{
    menu->UpdateControlState({"CustomGamePanel", {"JUNGLE_Pong", "JUNGLE_Pong", "no key"}, {}});
    EXPECT_EQ(Button("Remove_JUNGLE_Pong_1").object->Get<ControlUIGameButton>()->IsVisible(), true);
    const auto chooser = panels->object->InChildren<ControlUICustomThemeSelectPanel>(true);
    chooser->Show(EnabledGames::Instance()->GetGameByLevelName("Floater"));
    chooser->transform().Find("Card/List/Pirate")->object->Get<engine::Button>()->onClick();
    EXPECT_TRUE(Until([&] { return host->receivedChoices == "Floater4, "; })) << host->receivedChoices;
}

TEST_F(PhoneMenu, DraggedQueueIgnoresPicksOfOtherPlayers)
{
    std::vector<std::string> queue;
    const auto show = [&](size_t count) { // returns how far the queue has scrolled
        queue.resize(count, "JUNGLE_Pong");
        menu->UpdateControlState({"CustomGamePanel", queue, {}});
        RunSeconds(.1);
        return panels->transform().Find("CustomGamePanel/Queue bar")->object->Get<ScrollBar>()->value;
    };
    const float latest = show(7);
    EXPECT_GT(latest, .3);
    PointerEvent finger;
    EventSystem::Send(*panels->transform().Find("CustomGamePanel/Queue")->object, &DragBeginHandler::OnDragBegin, finger);
    EXPECT_EQ(show(8), latest) << "a pick by another player must not scroll the queue";
    const auto chooser = panels->object->InChildren<ControlUICustomThemeSelectPanel>(true);
    chooser->Show(EnabledGames::Instance()->GetGameByLevelName("Pong"));
    chooser->AddTheme(ETheme::JUNGLE);
    EXPECT_GT(show(9), latest) << "the player's own pick must scroll the queue";
}

TEST_F(PhoneMenu, HoldMeantForGameDoesNotPressRemote)
{
    const Ref<SceneObject> remote = Instantiate(Resources::Load<SceneObject>("phone/Remote"));
    remote->SetActive(true);
    const auto hold = [&](double seconds) {
        SceneObject& ok = *remote->transform().Find("Buttons/OK")->object;
        PointerEvent finger;
        EventSystem::Send(ok, &PointerDownHandler::OnPointerDown, finger);
        RunSeconds(seconds);
        EventSystem::Send(ok, &ClickHandler::OnClick, finger);
        RunSeconds(.3);
    };
    RunSeconds(.4);
    hold(2); // this press was still meant for the game
    hold(.1);
    EXPECT_TRUE(Until([&] { return host->receivedChoices == "Remote/south down, "; })) << host->receivedChoices;
}

TEST_F(PhoneMenu, TapsMeantForGameDoNotPressRemote)
{
    const Ref<TelevisionRemote> remote = New<SceneObject>("Remote")->Add<TelevisionRemote>();
    for (int tap = 0; tap < 4; ++tap) {
        RunSeconds(.3);
        remote->Press("south");
    }
    RunSeconds(1);
    remote->Press("up");
    remote->Press("down");
    EXPECT_TRUE(Until([&] { return host->receivedChoices == "Remote/up down, Remote/down down, "; })) << host->receivedChoices;

    remote->object->SetActive(false);
    remote->Press("options"); // the television is loading and does not open the options
    EXPECT_TRUE(Until([&] { return host->receivedChoices.ends_with("options down, "); }));
    host->receivedChoices.clear();
    RunSeconds(5);
    remote->object->SetActive(true);
    for (int tap = 0; tap < 8; ++tap) {
        RunSeconds(.3);
        remote->Press("left");
    }
    EXPECT_TRUE(Until([&] { return host->receivedChoices == "Remote/left down, Remote/left down, "; }))
        << "taps must work again after a while, but the host received " << host->receivedChoices;
}
