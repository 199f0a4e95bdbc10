#include "game/net/GubboClientState.h"
#include "game/net/SyncProperties.h"
#include "tests/game/Fixture.h"

namespace {
// The bytes of a message's payload as text: "02 01 02 00 47 6F".
std::string Hex(NetworkReader reader)
{
    std::string text;
    while (!reader.IsAtEnd()) {
        char byte[4];
        std::snprintf(byte, sizeof byte, "%02X ", reader.PlainByte());
        text += byte;
    }
    if (!text.empty())
        text.pop_back();
    return text;
}

// Has a property of each kind.
struct WeatherState : SyncState {
    bool Rains = false;
    int32_t Height = 0;
    float Warmth = 0;
    std::optional<std::string> Name;
    SyncArray<uint8_t> Days;
    SyncArray<std::string> Places;
    EDifficultyMode Mode = EDifficultyMode::NONE;
    AssignedEnum Kind = UIClientStates::EMPTY;

    Shared<SyncState> Clone() const override { return Shared<WeatherState>::Make(*this); }
    const std::vector<SyncProperty>& Properties() const override
    {
        using W = WeatherState;
        static const std::vector<SyncProperty> properties =
            SortedByName({Synced<&W::Rains>("Rains"), Synced<&W::Height>("Height"), Synced<&W::Warmth>("Warmth"), Synced<&W::Name>("Name"),
                          Synced<&W::Days>("Days"), Synced<&W::Places>("Places"), Synced<&W::Mode>("Mode"), Synced<&W::Kind>("Kind")},
                         OwnProperties());
        return properties;
    }
};
}

struct ClientState : GameTest {
    GubboClientState state;
    ClientState()
    {
        state.EnabledGamesIds = {0, 1};
        state.IsFullState = true;
        state.PlayerGuid = "somebody";
    }
    std::string Changes()
    {
        state.IsFullState = false;
        const std::string changes = state.isDirty() ? Hex(state.SerializeTest(true)) : "clean";
        state.SetClean();
        return changes;
    }
};

TEST_F(ClientState, ClientStateIsSentWholeThenOnlyChanges)
{
    EXPECT_EQ(Hex(state.SerializeTest(false)),
              "00 01 01 01 02 00 03 00 00 04 00 05 00 06 01 07 02 00 00 01 08 00 09 01 0A 00 0B 00 0C 00 0D 00 "
              "00 0E 00 0F 00 10 01 11 02");
    state.SetClean();
    state.ActionButtonText = "Go";
    EXPECT_EQ(Changes(), "02 01 02 00 47 6F 07 02 00 00 01 09 00");
    EXPECT_EQ(Changes(), "clean");

    const std::string games = "07 02 00 00 01"; // sent with every change
    state.ActionButtonText = "Go";
    EXPECT_EQ(Changes(), "clean") << "assigning the same text is no change";
    state.UIState = UIClientStates::LOOK_AT_TV;
    EXPECT_EQ(Changes(), games) << "assigning the same screen causes a message that does not contain it";
    state.UIState = GubboClientState::EClientUIState::CONTROL;
    EXPECT_EQ(Changes(), games + " 11 0B");
    state.AlivePlayerGUIDs = {"a"};
    EXPECT_EQ(Changes(), "03 01 00 01 00 61 " + games);
    state.EnabledGamesIds = {1};
    EXPECT_EQ(Changes(), "07 01 00 01");
}

TEST_F(ClientState, PhoneReadsClientStateFromHost)
{
    state.UIState = GubboClientState::EClientUIState::CONTROL;
    state.OrderedPlayersGuids = {"a", "b"};
    state.SetControlState("Main", {"Pong"}, {});
    state.DifficultyAvailable = EDifficultyMode::HARD;
    GubboClientState phone;
    NetworkReader whole = state.SerializeTest(false);
    phone.Deserialize(whole);
    EXPECT_EQ(phone.UIState.Number(), EnumValue(GubboClientState::EClientUIState::CONTROL).Number());
    EXPECT_EQ(phone.GetIndexFromGUID("b"), 1);
    EXPECT_EQ(phone.GetIndexFromGUID("c"), -1);
    EXPECT_EQ(phone.DifficultyAvailable, EDifficultyMode::HARD);
    EXPECT_EQ(phone.ControlStateJson, R"({"PanelName":"Main","CustomGameKeys":["Pong"],"DisabledButtonsOnActivePanel":[]})");
    EXPECT_EQ(phone.GetControlState()->CustomGameKeys.at(0), "Pong");
    EXPECT_FALSE(phone.AlivePlayerGUIDs) << "an empty list must be read as a missing one";
    EXPECT_EQ(phone.PlayerGuid, "");
}

TEST_F(ClientState, ClientStateReadingStopsAtInvalidProperty)
{
    const std::vector<uint8_t> table[] = {
        {12, 1, 99, 16, 0},    // no such property
        {12, 1, 2, 1, 200, 0}, // a text longer than what is left
        {12, 1, 16},           // ends within a value
        {12, 0, 12, 1},        // the same property twice: the last value counts
    };
    for (const auto& bytes : table) {
        SCOPED_TRACE(testing::PrintToString(bytes));
        GubboClientState phone;
        NetworkReader reader(bytes);
        phone.Deserialize(reader);
        EXPECT_TRUE(phone.IsServerPaused);
        EXPECT_TRUE(phone.ShouldShowTapText);
    }
}

TEST_F(ClientState, EveryPropertyTypeIsSentAndPrinted)
{
    WeatherState weather;
    weather.Rains = true;
    weather.Height = -2;
    weather.Warmth = 1.5f;
    weather.Name = "";
    weather.Days = {3, 4};
    weather.Places = {"a", ""};
    weather.Mode = EDifficultyMode::HARD;
    weather.Kind = UIClientStates::INTRO;
    weather.PlayerIndex = 7;
    const std::tuple<const char*, const char*, const char*> table[] = {
        {"Days", "00 02 00 03 04", "3 4"},
        {"Height", "01 FE FF FF FF", "-2"},
        {"Kind", "02 01", "INTRO"},
        {"Mode", "03 03", "HARD"},
        {"Name", "04 01 00 00", ""}, // present, but empty
        {"OrderedPlayersGuids", "05 00 00", ""},
        {"Places", "06 02 00 01 00 61 00 00", "a "},
        {"PlayerIndex", "07 07", "7"},
        {"Rains", "08 01", "True"},
        {"Warmth", "09 00 00 C0 3F", "1.5"},
    };
    std::string all;
    weather.Print();
    for (const auto& [name, bytes, text] : table) {
        all += (all.empty() ? "" : " ") + std::string(bytes);
        EXPECT_TRUE(Logged(std::string(" ") + name + "=" + text + "<")) << name;
    }
    EXPECT_EQ(Hex(weather.SerializeTest(false)), all);

    WeatherState phone;
    NetworkReader reader = weather.SerializeTest(false);
    phone.Deserialize(reader);
    EXPECT_EQ(Hex(phone.SerializeTest(false)), all);
    phone.Print();
    EXPECT_TRUE(Logged(" Kind=1<")) << "a received enum value has a number, but no name";
}
