#include "engine/platform/Device.h"
#include "game/foundation/Extensions.h"
#include "game/net/ClientPrefs.h"
#include "game/net/GubboClientManager.h"
#include "game/ui/phone/GubboClientUI.h"
#include "NetTest.h"
#include "tests/engine/net/Browser.h"

namespace {
// A television that follows the protocol, without our own host's code.
struct ForeignHost : NetworkManager {
    ConnectionPtr phone;
    std::vector<int> types; // of all messages that arrived
    std::string introducedAs, secret, newName;
    std::vector<std::string> secrets; // received from phones, oldest first
    bool accepts = true, isLoading = false;

    void OnServerConnect(ConnectionPtr connection) override
    {
        phone = connection;
        connection->SetHandler(25500, [this](ReceivedMessage& message) {
            MyNetworkManager::PlayerIntroductionMessage introduction;
            introduction.Deserialize(message.reader);
            introducedAs = introduction.Guid;
            secrets.push_back(introduction.Secret);
            types.push_back(message.type);
            if (!accepts)
                phone->Disconnect();
            else if (!isLoading)
                Accept();
        });
        for (int16_t type : {25404, 25406, 25407, 25411})
            connection->SetHandler(type, [this](ReceivedMessage& message) { types.push_back(message.type); });
    }
    void Accept()
    {
        MyNetworkManager::PlayerDataMessage answer;
        answer.PlayerGuid = newName.empty() ? introducedAs : newName;
        answer.AvatarId = 2;
        answer.ReinitPlayer = true;
        answer.Secret = secret;
        phone->Send(25501, answer);
    }
    bool Has(int type) const { return std::find(types.begin(), types.end(), type) != types.end(); }
};

struct PhoneInHand : NetTest {
    Ref<ForeignHost> host = New<SceneObject>("Host")->Add<ForeignHost>();
    Ref<GubboClientManager> client = Instantiate(Resources::Load<SceneObject>("phone/Phone"))->InChildren<GubboClientManager>();
    std::vector<std::string> disconnectReasons;

    PhoneInHand() : NetTest(Role::Phone)
    {
        host->networkPort = 0;
        EXPECT_TRUE(host->StartServer());
        manager->networkPort = host->networkPort;
        manager->OnClientDisconnected.Add([this](const std::string& reason) { disconnectReasons.push_back(reason); });
        ClientPrefs::Instance().Guid = "me";
        Run();
    }
    ~PhoneInHand() override { manager->ForceDisconnect(false, true); }

    bool Join()
    {
        manager->BeginClient("127.0.0.1");
        return Until([&] { return host->Has(25411); });
    }
};
}

TEST_F(PhoneInHand, PhoneIntroducesItselfSendsPressesAndReceivesState)
{
    ASSERT_TRUE(Join());
    EXPECT_EQ(host->introducedAs, "me");
    EXPECT_EQ(PlayerData::LocalData()->PlayerName(), "Orange");
    host->types.clear();
    OnButtonPressedEvent pressed;
    pressed.ButtonID = 8;
    BREvents::Raise(pressed);
    BREvents::Raise(OnButtonReleasedEvent());
    EXPECT_TRUE(Until([&] { return host->types.size() == 2; }));
    EXPECT_EQ(host->types, (std::vector{25406, 25407}));

    GubboClientState state;
    state.ActionButtonText = "Jump";
    host->phone->Send(25405, state);
    EXPECT_TRUE(Until([&] { return client->ClientState()->ActionButtonText == "Jump"; }));
    state.SetClean();
    state.SerializeChangesOnly(true);
    state.UIState = UIClientStates::ACTION_BUTTON;
    host->phone->Send(25405, state);
    EXPECT_TRUE(Until([&] { return client->ClientState()->UIState.Number() == 6; }));
    EXPECT_EQ(client->ClientState()->ActionButtonText, "Jump");
}

TEST_F(PhoneInHand, PhoneReportsMissingWifiOnlyWithoutConnection)
{
    const auto isReported = [&] {
        bool isShown = false;
        client->object->InParents<GubboClientSceneContext>()->object->Walk(
            false, [&](SceneObject& at) { return !(isShown = at.name == "No Wi-Fi"); });
        return isShown;
    };
    ASSERT_TRUE(Join());
    Device::reachability = Device::Reachability::None; // devices may report this wrongly
    RunSeconds(3);
    EXPECT_FALSE(isReported());
    Link::isBlocked = true;
    std::this_thread::sleep_for(std::chrono::milliseconds(1600));
    RunSeconds(1);
    EXPECT_TRUE(isReported());
    Link::isBlocked = false;
    EXPECT_TRUE(Until([&] { return !isReported(); }));
    Device::reachability = Device::Reachability::Local;
}

TEST_F(PhoneInHand, PhoneReconnectsAutomaticallyAfterDisconnect)
{
    ASSERT_TRUE(Join());
    for (int i = 0; i < 2; ++i) { // after each acceptance, the phone may reconnect once more
        host->types.clear();
        host->phone->Disconnect();
        EXPECT_TRUE(Until([&] { return host->Has(25411); }));
    }
    EXPECT_EQ(disconnectReasons, (std::vector<std::string>{"timeout", "timeout"}));

    host->accepts = false;
    host->phone->Disconnect();
    EXPECT_TRUE(Until([&] { return disconnectReasons.size() == 4; }));
    const Ref<ServerSelect> choice = client->object->InParents<GubboClientSceneContext>(true)->ServerSelect();
    const auto isFullMessageShown = [&] { return choice->transform().Find("Full")->object->IsActive(); };
    EXPECT_TRUE(isFullMessageShown());
    EXPECT_TRUE(Until([&] { return disconnectReasons.size() == 6; })) << "the phone must keep trying, because a place may become free";
    EXPECT_TRUE(isFullMessageShown()) << "the message must stay while the phone tries again";
    host->types.clear();
    host->accepts = true;
    EXPECT_TRUE(Until([&] { return host->Has(25411); })) << "the phone must join as soon as there is a place";
}

TEST_F(PhoneInHand, ReconnectedPhoneShowsButtonOfCurrentGame)
{
    const Ref<GubboClientUI> screen = client->object->InParents<GubboClientSceneContext>()->SpecificClientUI();
    GubboClientState state;
    state.UIState = UIClientStates::ACTION_BUTTON;
    for (const auto& [mechanic, caption] :
         {std::pair(ECoreMechanic::Swing, "CLIENT_CONTROLS_SWING"), {ECoreMechanic::TugNTug, "CLIENT_CONTROLS_TUG"}}) {
        host->types.clear();
        ASSERT_TRUE(Join());
        state.CurrentGameMechanic = static_cast<uint8_t>(mechanic);
        host->phone->Send(25405, state);
        EXPECT_TRUE(Until([&] { return client->ClientState()->CurrentGameMechanic == state.CurrentGameMechanic; }));
        EXPECT_EQ(FindRecursive(screen->transform(), "Action")->Find("Title")->object->Get<BriLocTextLocalizer>()->Text(), caption);
    }
}

// The host recognises a phone by this secret, whatever its address. Others must not learn it.
TEST_F(PhoneInHand, PhoneSendsSecretOnlyToHostThatIssuedIt)
{
    {
        const party::Page page;
        ASSERT_TRUE(host->StartServer()); // for browsers too
    }
    host->secret = "between us";
    ASSERT_TRUE(Join());
    const auto reconnect = [&](const char* address) {
        host->types.clear();
        manager->BeginClient(address);
        return Until([&] { return host->Has(25411); });
    };
    host->secret.clear(); // a host sends its secret only once
    EXPECT_TRUE(reconnect("127.0.0.1"));
    host->secret = "in the browser";
    EXPECT_TRUE(reconnect("ws://127.0.0.1"));
    EXPECT_TRUE(reconnect("ws://127.0.0.1"));
    EXPECT_EQ(host->secrets, (std::vector<std::string>{"", "between us", "", "in the browser"}));
}

TEST_F(PhoneInHand, PhoneUsesIdentifierFromHostWithoutStoringIt)
{
    const std::string name = Random::NewGuid();
    // "-1" belongs to an AI player, so every host would refuse it.
    for (const std::string& given : {std::string("-1"), name, std::string()}) {
        host->newName = given;
        host->types.clear();
        ASSERT_TRUE(Join());
        EXPECT_EQ(ClientPrefs::Instance().Guid, "me") << "a host must not change the stored identifier";
    }
    EXPECT_EQ(host->introducedAs, name);
}

TEST_F(PhoneInHand, HostCannotCreateUnlimitedPlayersOnPhone)
{
    ASSERT_TRUE(Join());
    RunSeconds(1);
    const auto name = [](int i) { return std::string(33, 'x') + std::to_string(100 + i); }; // as long as the identifiers that phones accept
    size_t before = 0;
    for (int i = 0; i < 100; ++i) {
        MyNetworkManager::PlayerDataMessage invented;
        invented.PlayerGuid = name(i);
        invented.PhotoData = Bitmap(64, 64, Color(1, 0, 0, 1)).ToJpeg();
        invented.ReinitPlayer = i % 2;
        host->phone->Send(25501, invented);
        if (i == 10) {
            EXPECT_TRUE(Until([&] { return manager->HasPlayer(name(10)); }));
            before = Object::Count();
        }
    }
    EXPECT_TRUE(Until([&] { return manager->HasPlayer(name(99)); }));
    Run();
    EXPECT_EQ(Object::Count(), before);
    EXPECT_EQ(manager->LocalGuid(), "me");
    EXPECT_TRUE(manager->HasPlayer("me"));
    EXPECT_TRUE(manager->HasPlayer(name(97))) << "the newest three players must be kept beside the phone's own";
    EXPECT_TRUE(manager->GetPlayerData(name(99))->PhotoData().empty());
}

TEST_F(PhoneInHand, PhoneReconnectsOnlyInForeground)
{
    ASSERT_TRUE(Join());
    AppRunningInBackground::Instance()->SetInBackground();
    EXPECT_TRUE(Until([&] { return host->Has(25404); }));
    host->types.clear();
    host->phone->Disconnect();
    EXPECT_TRUE(Until([&] { return disconnectReasons.size() == 1; }));
    RunSeconds(3);
    Settle();
    EXPECT_TRUE(host->types.empty());
    AppRunningInBackground::Instance()->SetInForeground();
    EXPECT_TRUE(Until([&] { return host->Has(25411); }));
}

// A player who asks to join and then opens another app would keep a place on the sofa, and everybody would wait for their photo.
TEST_F(PhoneInHand, PhoneInBackgroundTakesNoPlace)
{
    const Ref<AppRunningInBackground> app = AppRunningInBackground::Instance();
    app->SetInBackground();
    manager->BeginClient("127.0.0.1");
    RunSeconds(8);
    Settle();
    EXPECT_TRUE(host->types.empty());
    host->isLoading = true; // the host ignores other messages until it has accepted the phone
    app->SetInForeground();
    ASSERT_TRUE(Until([&] { return host->Has(25500); }));
    app->SetInBackground();
    EXPECT_TRUE(Until([&] { return host->Has(25404); }));
    host->types.clear();
    host->Accept();
    EXPECT_TRUE(Until([&] { return host->Has(25404); }));
    app->SetInForeground();
}

TEST_F(PhoneInHand, PhoneStopsConnectingWithoutAnswer)
{
    const int port = host->networkPort;
    host->StopServer();
    manager->networkPort = port;
    manager->BeginClient("127.0.0.1");
    RunSeconds(6.4); // the timeout comes after 6.5 s: .5 s, five attempts of 1 s each, and 1 s more
    EXPECT_TRUE(disconnectReasons.empty());
    EXPECT_TRUE(manager->IsConnectingToServer());
    RunSeconds(.3);
    EXPECT_EQ(disconnectReasons, std::vector<std::string>{"timeout"});
    EXPECT_TRUE(Logged("Can't start network client but in limbo. Shutting down"));
    EXPECT_FALSE(manager->CanDisconnect());
}

TEST_F(PhoneInHand, PhoneDoesNotReconnectAfterLeaving)
{
    ASSERT_TRUE(Join());
    client->LeaveGame();
    host->types.clear();
    RunSeconds(8);
    Settle();
    EXPECT_EQ(disconnectReasons, std::vector<std::string>{"user"});
    EXPECT_TRUE(host->types.empty());
}
