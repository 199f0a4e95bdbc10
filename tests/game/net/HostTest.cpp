#include "engine/data/Resources.h"
#include "ForeignPhone.h"
#include "game/foundation/Extensions.h"
#include "game/loc/Localizers.h"
#include "game/net/ServersideClientStateManager.h"
#include "NetTest.h"

namespace {
// Records events on the bus during its lifetime.
struct EventRecorder : BRMonoBehaviour {
    int presses = 0, photos = 0, clothes = 0;
    std::vector<int32_t> worn;
    Shared<GubboClientState> state;
    std::string address; // of the television

    void OnCreate() override
    {
        BREvents::AddListener(this, &EventRecorder::OnPress);
        BREvents::AddListener(this, &EventRecorder::OnPhoto);
        BREvents::AddListener(this, &EventRecorder::OnClothes);
        BREvents::AddListener(this, &EventRecorder::OnState);
        BREvents::AddListener(this, &EventRecorder::OnAddress);
    }
    void OnPress(const GubboButtonDownMessageEvent&) { ++presses; }
    void OnPhoto(const PhotoTakenEvent&) { ++photos; }
    void OnClothes(const GubboPropsChangedEvent& event)
    {
        ++clothes;
        worn = event.Message->PropIds;
    }
    void OnState(const RididItateUpdateMessageEvent& event) { state = event.Message; }
    void OnAddress(const MyNetworkManager::ServerIPConfigChanged& event) { address = event.IPAddress; }
};

struct HostParty : NetTest {
    Ref<EventRecorder> events = New<SceneObject>("Recorder")->Add<EventRecorder>();
    std::map<std::string, Ref<ForeignPhone>> phones;

    HostParty() : NetTest(Role::Host) { manager->SetSignInPlayersEnabled(true); }
    ~HostParty() override { manager->ShutdownServer(); }

    Ref<ForeignPhone> Connect(const std::string& name)
    {
        Ref<ForeignPhone>& phone = phones[name];
        if (!phone)
            phone = New<SceneObject>(name)->Add<ForeignPhone>();
        phone->Join(manager->networkPort);
        EXPECT_TRUE(Until([&] { return phone->IsClientConnected(); }));
        return phone;
    }
    Ref<ForeignPhone> Join(const std::string& name)
    {
        const Ref<ForeignPhone> phone = Connect(name);
        phone->records.clear();
        phone->changes.clear();
        phone->Introduce(name);
        const size_t states = manager->HasPlayer(name) ? 1 : 2; // new players get their state twice
        EXPECT_TRUE(Until([&] { return phone->wasDismissed || phone->changes.size() >= states; }));
        Settle();
        return phone;
    }
    void Press(const Ref<ForeignPhone>& phone)
    {
        phone->Send<ButtonDownMessage>(25406, [](auto& message) { message.ButtonId = 8; });
    }
    // Waits until everything that the player has sent has arrived, while game time stands still.
    void ReceiveAllFrom(const Ref<ForeignPhone>& phone)
    {
        const int before = events->presses;
        Press(phone);
        EXPECT_TRUE(Until([&] { return events->presses > before; }, 0));
    }
    std::string Players()
    {
        std::string names;
        for (const Ref<PlayerData>& player : manager->GetPlayers(true, true))
            names += player->Guid + (player->IsDisconnected() ? "(gone) " : " ");
        return names;
    }
};
}

TEST_F(HostParty, FourPhonesJoinAndFifthIsRefused)
{
    for (const char* name : {"d", "c", "b", "a"})
        Join(name);
    EXPECT_TRUE(Join("fifth")->wasDismissed);
    EXPECT_EQ(Players(), "d c b a ");
    std::set<int> avatars;
    for (const Ref<PlayerData>& player : manager->GetPlayers(true, true))
        avatars.insert(player->AvatarId());
    EXPECT_EQ(avatars.size(), 4u);

    // The phone first gets the data of its own player.
    const auto& records = phones["a"]->records;
    EXPECT_EQ(records.at(0).PlayerGuid, "a");
    EXPECT_TRUE(records.at(0).ReinitPlayer);
    EXPECT_EQ(records.at(0).AvatarId, manager->GetPlayerData("a")->AvatarId());
    EXPECT_EQ(std::count_if(records.begin(), records.end(), [](auto& record) { return record.ReinitPlayer; }), 1);
    EXPECT_EQ(std::count_if(records.begin(), records.end(), [](auto& record) { return record.PlayerGuid == "d"; }), 2);
    EXPECT_EQ(phones["a"]->state.UIState.Number(), 2);
}

TEST_F(HostParty, ReconnectedPhoneContinuesAsSamePlayer)
{
    const Ref<ForeignPhone> phone = Join("a");
    Join("b");
    manager->SetSignInPlayersEnabled(false);
    const Ref<PlayerData> player = manager->GetPlayerData("a");
    player->SetStarsCount(3);
    const int avatar = player->AvatarId();

    phone->StopClient();
    ASSERT_TRUE(Until([&] { return player->IsDisconnected(); }));
    EXPECT_TRUE(player->IsControlledByAI());
    networking->ClientStatesManager()->UpdateClient<GubboClientState>("a",
                                                                      [](GubboClientState& state) { state.ActionButtonText = "Jump"; });
    EXPECT_TRUE(Join("stranger")->wasDismissed) << "new players must not join during a game";
    networking->SendStarsGained("a", 1);
    networking->SendStarsGained("a", 3); // in the next game

    Join("a");
    EXPECT_TRUE(Until([&] { return phone->stars == 4; })) << "the player must get the stars that an AI player won for them";
    EXPECT_EQ(Players(), "a b ");
    EXPECT_FALSE(player->IsControlledByAI());
    EXPECT_EQ(player->StarsCount(), 3);
    EXPECT_EQ(player->AvatarId(), avatar);
    EXPECT_TRUE(phone->records.at(0).ReinitPlayer);
    EXPECT_EQ(phone->state.ActionButtonText, "Jump") << "the phone must get changes from its absence";
}

TEST_F(HostParty, PhoneLostBeforeGameStartsKeepsItsPlace)
{
    Join("b");
    const auto avatar = [&] { return manager->GetPlayerData("a")->AvatarId(); };
    Join("a");
    const int first = avatar();
    phones["a"]->StopClient();
    ASSERT_TRUE(Until([&] { return !manager->HasPlayer("a"); }));
    manager->SetSignInPlayersEnabled(false);
    manager->KeepPlacesOfLostPhones();
    EXPECT_TRUE(manager->GetPlayerData("a")->IsControlledByAI());
    for (int free = 2; free > 0; --free)
        manager->AddAIPlayer();
    EXPECT_EQ(avatar(), first) << "AI players must not take the colour of a lost phone";
    Join("a");
    EXPECT_FALSE(phones["a"]->wasDismissed);
    EXPECT_TRUE(manager->GetPlayerData("a")->IsCurrentlyHuman());
    EXPECT_EQ(avatar(), first);
}

TEST_F(HostParty, PhoneThatLeftForGoodLosesItsPlace)
{
    Join("b");
    Join("a")->StopClient(true);
    ASSERT_TRUE(Until([&] { return !manager->HasPlayer("a"); }));
    manager->SetSignInPlayersEnabled(false);
    manager->KeepPlacesOfLostPhones();
    EXPECT_EQ(Players(), "b ");
}

TEST_F(HostParty, PhoneLostTooLongAgoLosesItsPlace)
{
    Join("b");
    for (const int before : {20, 5}) { // seconds
        manager->SetSignInPlayersEnabled(true);
        Join("a");
        manager->SetSignInPlayersEnabled(false);
        phones["a"]->StopClient();
        ASSERT_TRUE(Until([&] { return manager->GetPlayerData("a")->IsDisconnected(); }));
        RunSeconds(before);
        manager->SetSignInPlayersEnabled(true);
        manager->RemoveDisconnectedAndAIPlayers();
        manager->SetSignInPlayersEnabled(false);
        manager->KeepPlacesOfLostPhones();
        EXPECT_EQ(Players(), before == 5 ? "b a(gone) " : "b ");
    }
}

TEST_F(HostParty, StateChangeReachesOnlyItsPhone)
{
    const Ref<ForeignPhone> a = Join("a"), b = Join("b");
    Settle();
    a->changes.clear();
    b->changes.clear();
    networking->ClientStatesManager()->SetBongoTimeToggled("a", true);
    networking->ClientStatesManager()->SetGameSpecificParam("a", 3);
    EXPECT_TRUE(Until([&] { return a->state.GameSpecificParam == 3; }));
    Settle();
    EXPECT_EQ(a->changes, std::vector<std::string>{"part"});
    EXPECT_TRUE(b->changes.empty());
    EXPECT_TRUE(a->state.IsInBongoTime);

    BRTimeManager::Instance()->SetPaused(true, false);
    EXPECT_TRUE(Until([&] { return a->state.IsServerPaused && b->state.IsServerPaused; }));
}

TEST_F(HostParty, PhoneInBackgroundIsDroppedAfterFiveSeconds)
{
    const Ref<ForeignPhone> phone = Join("a");
    const auto tell = [&](bool inBackground) {
        phone->Send<ClientBackgroundModeChangedMessage>(25404, [=](auto& message) { message.InBackground = inBackground; });
        ReceiveAllFrom(phone);
    };
    tell(true);
    RunSeconds(4);
    tell(false);
    RunSeconds(4);
    EXPECT_EQ(Players(), "a ");
    tell(true);
    RunSeconds(5.1);
    EXPECT_EQ(Players(), "");
    EXPECT_TRUE(Until([&] { return phone->wasDismissed; }));
}

TEST_F(HostParty, AIPlayersFillPlacesAndReceiveClientState)
{
    Join("a");
    manager->AddAIPlayer();
    manager->AddAIPlayer();
    manager->AddAIPlayer();
    manager->AddAIPlayer();
    EXPECT_TRUE(Logged("Cannot add AI player (max players or not allowed)"));
    EXPECT_TRUE(Join("b")->wasDismissed);
    manager->RemoveAIPlayer();
    EXPECT_FALSE(Join("b")->wasDismissed);

    const std::string guid = manager->GetPlayers(true, false).at(1)->Guid;
    networking->ClientStatesManager()->SetActionButtonEnabled(guid, false);
    Run(2);
    EXPECT_EQ(events->state, networking->ClientStatesManager()->GetState<GubboClientState>(guid))
        << "the AI player must get the host's own record, not a copy";
    manager->RemoveDisconnectedAndAIPlayers();
    EXPECT_EQ(Players(), "a b ");
}

TEST_F(HostParty, ForgedMessagesAffectOnlyTheirSender)
{
    Join("a");
    manager->AddAIPlayer();
    const std::string aiPlayer = manager->GetPlayers(true, false).at(1)->Guid;
    const int avatar = manager->GetPlayerData("a")->AvatarId();

    const Ref<ForeignPhone> stranger = Connect("stranger");
    Press(stranger);                                                               // before it has introduced itself
    stranger->Send<MyNetworkManager::PlayerDataMessage>(25501, [](auto& message) { // a message that only the host may send
        message.PlayerGuid = "a";
        message.AvatarId = 77;
    });
    Settle();
    EXPECT_EQ(events->presses, 0);
    EXPECT_EQ(manager->GetPlayerData("a")->AvatarId(), avatar);
    Press(phones["a"]);
    EXPECT_TRUE(Until([&] { return events->presses == 1; }));

    for (const std::string& name : {std::string(), std::string(65, 'x'), std::string("-1"), aiPlayer}) {
        const Ref<ForeignPhone> phone = Connect("bad");
        phone->Introduce(name);
        EXPECT_TRUE(Until([&] { return phone->wasDismissed; })) << name;
    }
    EXPECT_EQ(Players(), "a " + aiPlayer + " ");

    phones["a"]->Introduce("z"); // a second identifier: the first player is removed
    EXPECT_TRUE(Until([&] { return Players() == aiPlayer + " z "; })) << Players();
    EXPECT_FALSE(phones["a"]->wasDismissed);

    RunSeconds(10); // the stranger never introduces itself
    EXPECT_TRUE(Until([&] { return stranger->wasDismissed; }));
    EXPECT_FALSE(phones["a"]->wasDismissed);
}

// Photos and clothes delay the frame, and a phone could send hundreds of them per second.
TEST_F(HostParty, OnlyNewestOfManyPhotosAndClothesCounts)
{
    const Ref<ForeignPhone> phone = Join("a");
    int joined = 0;
    manager->OnPlayerAdded.Add([&](const std::string&) { ++joined; });
    RunSeconds(.6);
    for (int32_t i = 1; i <= 50; ++i) {
        phone->Send<PhotoTakenMessage>(25401, [](auto& message) { message.PhotoData = {1}; });
        phone->Send<PropsChangedMessage>(25411, [=](auto& message) { message.PropIds = {i}; });
        phone->Introduce("a");
    }
    ReceiveAllFrom(phone);
    EXPECT_TRUE(Until([&] { return events->worn == std::vector<int32_t>{50}; }));
    RunSeconds(1);
    EXPECT_EQ(events->clothes, 2);
    EXPECT_EQ(events->photos, 2);
    EXPECT_EQ(joined, 0) << "a repeated introduction must not add a player";
    EXPECT_FALSE(phone->wasDismissed);
}

TEST_F(HostParty, ConnectedPhoneIsReplacedOnlyWithItsSecret)
{
    const Ref<ForeignPhone> phone = Join("a");
    const std::string secret = phone->records.at(0).Secret;
    EXPECT_GE(secret.size(), 32u);
    EXPECT_TRUE(Logged("Connection registered"));
    EXPECT_FALSE(Logged(secret));
    const std::vector<uint8_t> photo = Bitmap(64, 64, Color(1, 0, 0, 1)).ToJpeg();
    manager->PhotoChangedForPlayer("a", photo);
    const auto hasPhoto = [&](const PhoneElsewhere& other) {
        return std::ranges::any_of(other.received, [&](const auto& frame) { return !std::ranges::search(frame, photo).empty(); });
    };
    for (const auto& record : Join("b")->records)
        EXPECT_EQ(record.Secret.empty(), !record.ReinitPlayer) << "a phone must get only its own secret";
    EXPECT_NE(phones["b"]->records.at(0).Secret, secret);
    manager->SetSignInPlayersEnabled(false);

    const auto isAccepted = [&](PhoneElsewhere& other, const std::string& proof) {
        EXPECT_TRUE(Until([&] {
            other.Serve();
            return other.IsConnected();
        }));
        lines.clear();
        other.Introduce("a", proof);
        EXPECT_TRUE(Until([&] {
            other.Serve();
            return !other.received.empty() || Logged("Another phone with this player identifier");
        }));
        Settle();
        other.Serve();
        return !other.received.empty();
    };
    PhoneElsewhere stranger(manager->networkPort, "127.0.0.2"), liar(manager->networkPort, "127.0.0.2");
    EXPECT_FALSE(isAccepted(stranger, ""));
    EXPECT_FALSE(isAccepted(liar, phones["b"]->records.at(0).Secret));
    EXPECT_FALSE(phone->wasDismissed);

    PhoneElsewhere inAnotherWifi(manager->networkPort, "127.0.0.3");
    EXPECT_TRUE(isAccepted(inAnotherWifi, secret));
    EXPECT_TRUE(hasPhoto(inAnotherWifi));
    EXPECT_TRUE(Until([&] { return phone->wasDismissed; }));
    EXPECT_EQ(Players(), "a b ");

    // A phone without a secret has to wait until its old connection has ended.
    PhoneElsewhere old(manager->networkPort, "127.0.0.4");
    EXPECT_FALSE(isAccepted(old, ""));
    manager->DisconnectClient("a");
    EXPECT_TRUE(Until([&] {
        old.Serve();
        return !old.received.empty();
    }));
    EXPECT_TRUE(manager->GetPlayerData("a")->IsCurrentlyHuman());
    EXPECT_FALSE(hasPhoto(old)) << "without the secret, a phone must not get the photo";

    RunSeconds(10);
    EXPECT_TRUE(Until([&] {
        liar.Serve();
        return liar.wasDismissed;
    }));
}

TEST_F(HostParty, PhoneWithCopiedIdentifierBecomesNewPlayer)
{
    Join("a");
    PhoneElsewhere copy(manager->networkPort, "127.0.0.2");
    ASSERT_TRUE(Until([&] {
        copy.Serve();
        return copy.IsConnected();
    }));
    copy.Introduce("a");
    EXPECT_TRUE(Until([&] {
        copy.Serve();
        return Logged("Another phone with this player identifier");
    }));
    EXPECT_EQ(Players(), "a ");
    RunSeconds(10);
    EXPECT_TRUE(Until([&] {
        copy.Serve();
        return !copy.received.empty();
    }));
    EXPECT_EQ(manager->GetPlayers(false, false).size(), 2u);
    EXPECT_FALSE(phones["a"]->wasDismissed);
}

TEST_F(HostParty, RepeatedJoiningAndLeavingLeaksNoObjects)
{
    const std::vector<uint8_t> photo = Bitmap(64, 64, {1, .5f, 0, 1}).ToJpeg();
    Time::scale = 0; // as while the options are open
    size_t before = 0;
    for (int time = 0; time < 200; ++time) {
        const Ref<ForeignPhone> phone = Join("a");
        manager->PhotoChangedForPlayer("a", photo);
        if (time % 2)
            phone->Send<ClientBackgroundModeChangedMessage>(25404, [](auto& message) { message.InBackground = true; });
        phone->StopClient();
        ASSERT_TRUE(Until([&] { return !manager->HasPlayer("a"); })) << time;
        if (time == 20) {
            RunSeconds(2); // the photos of players who left are freed a little later
            before = Object::Count();
        }
    }
    RunSeconds(2);
    EXPECT_EQ(Object::Count(), before);
    for (const char* name : {"a", "b", "c", "d"})
        EXPECT_FALSE(Join(name)->wasDismissed);
}

TEST_F(HostParty, InvalidPropsAndPhotosAreIgnored)
{
    const Ref<ForeignPhone> phone = Join("a");
    phone->Send<PropsChangedMessage>(25411, [](auto& message) { message.PropIds = {6, 4, -3, 999999, 6, 22}; });
    ReceiveAllFrom(phone);
    using enum EAvatarPropId;
    EXPECT_EQ(manager->GetPlayerData("a")->Props(), (std::vector{HEAD_OBJECT_BASEBALLCAP, FEET_OBJECT_DINOSHOES}));

    const Ref<PlayerData> player = manager->GetPlayerData("a");
    const std::vector<uint8_t> photo = Bitmap(64, 64, Color(1, 0, 0, 1)).ToJpeg();
    manager->PhotoChangedForPlayer("a", photo);
    EXPECT_EQ(player->PhotoData(), photo);
    const std::vector<uint8_t> bad[] = {
        {}, {1, 2, 3}, {photo.begin(), photo.begin() + 30}, Bitmap(1100, 8, Color(1, 0, 0, 1)).ToJpeg(), Bitmap(8, 8).ToPng()};
    for (const auto& bytes : bad) {
        manager->PhotoChangedForPlayer("a", bytes);
        EXPECT_EQ(player->PhotoData(), photo);
        EXPECT_EQ(player->AvatarPhoto()->width, 64);
    }
}

TEST_F(HostParty, ChangedNetworkAddressIsDetectedAndShown)
{
    const std::string port = ":" + std::to_string(manager->networkPort), address = manager->networkAddress + port;
    manager->networkAddress = "203.0.113.7"; // as if the game had started in another Wi-Fi
    manager->pageAddress = manager->networkAddress + port;
    const Ref<SceneObject> card = Instantiate(Resources::Load<SceneObject>("ui/Address"));
    const auto shown = [&] { return FindRecursive(card->transform(), "Number")->object->Get<FormattedText>()->Text(); };
    Run(2);
    ASSERT_EQ(shown(), "203.0.113.7" + port);
    events->address.clear();
    RunSeconds(2.1);
    EXPECT_EQ(events->address, address);
    EXPECT_EQ(shown(), address);
    EXPECT_TRUE(Logged("Phones join at " + address)) << "without a screen, only the log shows where phones join";
}

TEST_F(HostParty, HostRestartWithUnknownAddressUsesAllNetworks)
{
    const Ref<ForeignPhone> phone = Join("a");
    EXPECT_FALSE(manager->StartQZ5Hotspot()); // this machine has no hotspot
    const std::string address = manager->CurrentIpAddress();

    QZ5Hotspot::WifiInfo info;
    info.IPAddress = "203.0.113.7"; // not an address of this machine
    info.WifiPassword = "bananas!";
    manager->StartRoutine(manager->RestartWithBind(true, info));
    EXPECT_TRUE(Until([&] { return phone->wasDismissed; }));
    RunSeconds(1.1);
    EXPECT_TRUE(manager->IsServing());
    EXPECT_EQ(manager->CurrentIpAddress(), address);
    EXPECT_FALSE(Logged("bananas!"));
    EXPECT_FALSE(Join("a")->wasDismissed);

    info.IPAddress = "127.0.0.1";
    manager->StartRoutine(manager->RestartWithBind(true, info));
    RunSeconds(1.1);
    const std::string bound = manager->CurrentIpAddress();
    EXPECT_EQ(bound.substr(0, bound.find(':')), "127.0.0.1"); // if there is a page for browsers, the port follows
}
