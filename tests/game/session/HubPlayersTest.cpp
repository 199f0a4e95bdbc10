#include "game/characters/AvatarItemAttacher.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/session/hub/WrapFigures.h"
#include "game/session/hub/WrapPlayer.h"
#include "game/session/hub/WrapPlayerManager.h"
#include "SessionTest.h"
#include "tests/game/net/ForeignPhone.h"

namespace {
// Counts the events that messages from phones cause.
struct PhoneEventCounter : BRMonoBehaviour {
    std::map<std::string, int> presses, pictures; // by player; pictures: photos and clothes, which delay the television's frame
    int introductions = 0;

    void OnCreate() override
    {
        BREvents::AddListener(this, &PhoneEventCounter::OnPress);
        BREvents::AddListener(this, &PhoneEventCounter::OnPhoto);
        BREvents::AddListener(this, &PhoneEventCounter::OnClothes);
        BREvents::AddListener(this, &PhoneEventCounter::OnIntroduction);
    }
    void OnPress(const GubboButtonDownMessageEvent& event) { ++presses[event.PlayerGuid]; }
    void OnPhoto(const PhotoTakenEvent& event) { ++pictures[event.PlayerGuid]; }
    void OnClothes(const GubboPropsChangedEvent& event) { ++pictures[event.PlayerGuid]; }
    void OnIntroduction(const MyNetworkManager::PlayerIntroductionEvent&) { ++introductions; }
};

// Everything that one device can do in every frame to disturb a session.
struct MaliciousDevice : Component {
    int port = 0, sent = 0;
    bool impersonatesFriend = false;

    void OnCreate() override { m_Photo.PhotoData = Bitmap(1024, 1024).ToJpeg(); } // a few KB
    void OnFrame() override
    {
        for (auto& phone : m_Phones)
            if (phone ? phone->Serve(), phone->wasDismissed : true)
                phone = std::make_unique<PhoneElsewhere>(port, "127.0.0.2");
        PhoneElsewhere &loud = *m_Phones[0], &impostor = *m_Phones[1]; // the others are silent
        m_Clothes.PropIds = {1 + ++sent % 18};
        loud.Introduce("attacker");
        loud.Send(25411, m_Clothes);
        loud.Send(25401, m_Photo);
        if (sent % 20 == 0 && impersonatesFriend)
            impostor.Introduce("friend");
        for (auto& phone : m_Phones)
            phone->Serve();
    }

private:
    std::vector<std::unique_ptr<PhoneElsewhere>> m_Phones{50};
    PropsChangedMessage m_Clothes;
    PhotoTakenMessage m_Photo;
};

// The real living room.
struct HubPlayersTest : SessionTest {
    Ref<WrapPlayerManager> players;

    HubPlayersTest()
    {
        std::filesystem::remove(folder + "/scenes/Wrap_server.yaml");
        for (const char* lasting : {"persistent/Apes", "persistent/Menu"})
            Instantiate(Resources::Load<SceneObject>(lasting))->SurviveScenes();
        manager->CancelCalls(); // the living room would load by itself, but later
        flow->LoadInitialLevel();
        EXPECT_TRUE(Starts("Wrap"));
        players = Find<WrapPlayerManager>();
    }
    WrapPlayer& Join(const std::string& guid, int avatar)
    {
        SessionTest::Join(guid)->SetAvatarId(avatar);
        networking->ClientStatesManager()->AddState(guid, Shared<GubboClientState>::Make());
        manager->OnPlayerAdded(guid);
        return *players->GetPlayerFromGuid<WrapPlayer>(guid);
    }
    void Leave(const std::string& guid) { manager->OnPlayerDisconnected(guid); }
    GubboClientState& Phone(const std::string& guid) { return *networking->ClientStatesManager()->GetState<GubboClientState>(guid); }
    template<class Event, class Message>
    void SendPhoto(const std::string& guid)
    {
        Event event;
        event.PlayerGuid = guid;
        event.Message = Shared<Message>::Make();
        event.Message->PhotoData = Bitmap(8, 8).ToJpeg();
        BREvents::Raise(event);
    }
};
}

TEST_F(HubPlayersTest, NewPlayerGetsFreeSeatAndPhotoRequest)
{
    WrapPlayer& a = Join("a", 2);
    WrapPlayer& b = Join("b", 0);
    const Vector3 seat = b.transform().Position();
    EXPECT_GT(glm::distance(a.transform().Position(), seat), .5f);
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(GubboClientState::EClientUIState::TAKE_PHOTO));
    EXPECT_FALSE(a.AvatarView->RenderersEnabled()) << "the ape must be hidden until it drops";
    RunSeconds(.1);
    EXPECT_TRUE(a.AvatarView->RenderersEnabled());
    EXPECT_FALSE(players->AreAllPlayerDone());

    SendPhoto<PhotoTakenEvent, PhotoTakenMessage>("a");
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(GubboClientState::EClientUIState::CONTROL))
        << "after the photo, the phone must show the menu";
    EXPECT_TRUE(a.playerData->AvatarPhoto());
    EXPECT_FALSE(players->AreAllPlayerDone());

    b.SetProps({EAvatarPropId::HEAD_OBJECT_TIARA});
    Leave("b");
    EXPECT_TRUE(players->AreAllPlayerDone());
    Run();
    EXPECT_FALSE(b.object->IsActive());
    WrapPlayer& c = Join("c", 0);
    EXPECT_EQ(&c, &b) << "the pooled ape must be reused";
    EXPECT_TRUE(Logged("Getting player from pool: 0"));
    EXPECT_EQ(c.transform().Position(), seat);
    EXPECT_EQ(c.PlayerID, 1);
    EXPECT_TRUE(c.object->AllInChildren<AvatarItemAttacher>(true).empty()) << "a reused ape must not wear the previous player's items";
    Leave("nobody");
    EXPECT_TRUE(Logged("Can't remove nonexisting player nobody"));
}

TEST_F(HubPlayersTest, SeatedApesAreDrawnAtTheirRealPosition)
{
    std::vector<const WrapPlayer*> players;
    for (int i = 0; i < 4; ++i)
        players.push_back(&Join(std::to_string(i), i));
    RunSeconds(3);
    for (const WrapPlayer* player : players)
        EXPECT_EQ(player->AvatarView->object->InChildren<SkinnedMeshRenderer>()->propertyBlock.Get<Vector3>("_DrawOffset"), Vector3(0))
            << "an offset would make this ape look larger or smaller than the others";
}

TEST_F(HubPlayersTest, ButtonPressRocksApeOnItsSeat)
{
    WrapPlayer& a = Join("a", 1);
    SendPhoto<AvatarDataEvent, AvatarDataMessage>("a");
    RunSeconds(2.2);
    EXPECT_NE(Phone("a").UIState.Value(), EnumValue(UIClientStates::ACTION_BUTTON));
    RunSeconds(.2);
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(UIClientStates::ACTION_BUTTON));

    const Vector3 seat = a.transform().Position();
    float lean = 0;
    for (int press = 0; press < 20; ++press) {
        GubboButtonDownMessageEvent event;
        event.PlayerGuid = "a";
        event.Message = Shared<ButtonDownMessage>::Make();
        BREvents::Raise(event);
        Run(10);
        lean = std::max(lean, std::abs(a.transform().Up().x));
    }
    EXPECT_GT(lean, .1f);
    RunSeconds(3);
    EXPECT_NEAR(a.transform().Up().y, 1, .01f);
    EXPECT_LT(glm::distance(a.transform().Position(), seat), .02f);
}

TEST_F(HubPlayersTest, ButtonPressMovesApeWhilePhoneShowsMenu)
{
    WrapPlayer& a = Join("a", 1);
    SendPhoto<PhotoTakenEvent, PhotoTakenMessage>("a");
    SendPhoto<AvatarDataEvent, AvatarDataMessage>("a"); // while its ape is still in the air
    RunSeconds(3);
    EXPECT_TRUE(a.AvatarView->RenderersEnabled());
    EXPECT_EQ(Phone("a").UIState.Value(), EnumValue(GubboClientState::EClientUIState::CONTROL));
    GubboButtonDownMessageEvent event;
    event.PlayerGuid = "a";
    event.Message = Shared<ButtonDownMessage>::Make();
    BREvents::Raise(event);
    Run(10);
    EXPECT_GT(std::abs(a.transform().Up().x), .01f);
}

TEST_F(HubPlayersTest, AIReplacesPlayerWhoLeavesAfterGameBegins)
{
    WrapPlayer& a = Join("a", 1);
    manager->SetSignInPlayersEnabled(false);
    Leave("a");
    EXPECT_TRUE(a.AI);
    EXPECT_EQ(players->PlayerCount(), 1);
}

TEST_F(HubPlayersTest, MaliciousDeviceDoesNotDisturbOtherPlayers)
{
    const Ref<PhoneEventCounter> counted = New<SceneObject>("Counter")->Add<PhoneEventCounter>();
    const Ref<ForeignPhone> phone = New<SceneObject>("Friend")->Add<ForeignPhone>();
    const Ref<MaliciousDevice> attacker = New<SceneObject>("Attacker")->Add<MaliciousDevice>();
    attacker->port = manager->networkPort;
    ASSERT_TRUE(Until([&] { return manager->HasPlayer("attacker"); }, 3000));
    phone->Join(manager->networkPort);
    ASSERT_TRUE(Until([&] { return phone->IsClientConnected(); }, 1000));
    phone->Introduce("friend");
    ASSERT_TRUE(Until([&] { return players->HasPlayer("friend"); }, 1000));
    attacker->impersonatesFriend = true;

    // Fast presses, a photo now and then, and many changes of clothes.
    constexpr int frames = 400;
    int pressed = 0;
    counted->pictures.clear();
    counted->introductions = 0;
    for (int frame = 0; frame < frames; ++frame) {
        if (frame % 5 == 0) {
            phone->Send<ButtonDownMessage>(25406, [](auto& message) { message.ButtonId = 8; });
            phone->Send<ButtonUpMessage>(25407, [](auto& message) { message.ButtonId = 8; });
            ++pressed;
        }
        if (frame % 20 == 0)
            phone->Send<PropsChangedMessage>(25411, [=](auto& message) { message.PropIds = {1 + frame / 20 % 18}; });
        if (frame % 100 == 0)
            phone->Send<PhotoTakenMessage>(25401, [](auto& message) { message.PhotoData = Bitmap(256, 256).ToJpeg(); });
        Run();
        std::this_thread::sleep_for(std::chrono::milliseconds(12)); // phones that send faster are disconnected
    }
    EXPECT_LT(counted->pictures["attacker"], frames / 4) << "photos and clothes delay the frame, so most must be dropped";
    EXPECT_LT(counted->introductions, frames / 4) << "introductions delay the frame, so most must be dropped";
    EXPECT_TRUE(Until([&] { return counted->presses["friend"] == pressed; }));
    EXPECT_FALSE(phone->wasDismissed);
    EXPECT_TRUE(manager->GetPlayerData("friend")->AvatarPhoto());
}

TEST_F(HubPlayersTest, WinnerThrowsTrophyAway)
{
    flow->StartMode({FlowManager::EPlayMode::BOARD_GAME, EDifficultyMode::NONE, {}, true});
    ASSERT_TRUE(Starts("Board"));
    flow->RestartGame(true);
    ASSERT_TRUE(Starts("Wrap"));
    players = Find<WrapPlayerManager>();
    WrapPlayer& a = Join("a", 1);
    const Ref<SceneObject> trophy = New<SceneObject>("Trophy");
    trophy->Add<RigidBody>();
    a.StartRoutine(a.EnterToScene(true, trophy->Add<AvatarItemAttacher>()));
    RunSeconds(1);
    const auto carried = a.object->InChildren<AvatarItemAttacher>();
    ASSERT_TRUE(carried);
    const float height = carried->transform().Position().y;
    RunSeconds(4.5);
    ASSERT_TRUE(carried) << "the trophy must exist for a while after the throw";
    EXPECT_FALSE(carried->object->Parent());
    EXPECT_NE(carried->transform().Position().y, height);
    RunSeconds(3.1);
    EXPECT_FALSE(carried);
}

TEST_F(HubPlayersTest, ApeOfFreePlaceLooksOverCouch)
{
    const Ref<WrapDummyGubbo> mascot = Find<WrapDummyGubbo>();
    const Ref<PlayerAvatarView> figure = mascot->object->InChildren<PlayerAvatarView>(true);
    const auto appears = [&](double within) {
        for (double end = now + within; now < end && !(figure->object->IsActive() && figure->RenderersEnabled());)
            Run();
        return figure->object->IsActive();
    };
    for (int i = 0; i < 3; ++i)
        Join(std::string(1, 'a' + i), i);
    RunSeconds(3); // an ape that appeared before all three had joined may still be visible
    ASSERT_TRUE(appears(20));
    EXPECT_EQ(FindRecursive(figure->transform(), "Lids")->object->Get<Renderer>()->MaterialToDraw(0)->name, "Lid green")
        << "the only free place is green";
    EXPECT_GT(figure->transform().Position().x, 1) << "a seated ape would hide it";
    Join("d", 3);
    Run(2);
    EXPECT_FALSE(figure->object->IsActive());
    EXPECT_FALSE(appears(20)) << "with four players, it must not appear";
    Leave("d");
    EXPECT_TRUE(appears(20));
}

TEST_F(HubPlayersTest, LivingRoomUsesNoGameRandomNumbers)
{
    Join("a", 0), Join("b", 1);
    const uint64_t next = Random(Random::game).Next();
    RunSeconds(30); // apes greet and look at each other, the missing ones and the orangutan look in
    players->GetPlayerFromGuid<WrapPlayer>("a")->OnPlayerButtonDownEvent(0);
    EXPECT_EQ(Random(Random::game).Next(), next);
}

TEST_F(HubPlayersTest, OrangutanAppearsRegularlyUntilHidden)
{
    const Ref<WrapOrangutan> orangutan = Find<WrapOrangutan>(true);
    const Ref<Renderer> body = orangutan->object->InChildren<Renderer>(true);
    int visits = 0;
    for (int i = 0; i < 3600; ++i) {
        const bool wasSeen = body->IsEnabled();
        Run();
        visits += !wasSeen && body->IsEnabled();
    }
    EXPECT_GE(visits, 4);
    EXPECT_LE(visits, 9);
    orangutan->Hide();
    RunSeconds(15);
    EXPECT_FALSE(body->IsEnabled());
}
