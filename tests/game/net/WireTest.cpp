#include "game/net/MyNetworkManager.h"
#include <gtest/gtest.h>

namespace {
struct Golden {
    const char* name;
    std::shared_ptr<NetworkMessage> message;
    std::vector<uint8_t> payload;
};
template<class M>
Golden With(const char* name, std::vector<uint8_t> payload, void (*fill)(M&))
{
    const auto message = std::make_shared<M>();
    fill(*message);
    return {name, message, std::move(payload)};
}
}

// What phone clients written by others send and expect.
TEST(WireMessages, MessagesHaveExpectedBytes)
{
    const Golden table[] = {
        With<ButtonDownMessage>("button", {8}, [](auto& m) { m.ButtonId = 8; }),
        With<VibrateMessage>("default vibration", {0, 0, 6, 0, 0, 0}, [](auto& m) { m.Duration = EVibrationDurations::DEFAULT; }),
        With<VibrateMessage>("vibration", {2, 0, 100, 0xf1, 0x3c, 6, 0, 0, 0},
                             [](auto& m) {
                                 m.Pattern = {100, 300};
                                 m.Duration = EVibrationDurations::DEFAULT;
                             }),
        With<LoadSceneMessage>("level 3, theme 201, mode 2", {3, 201, 2},
                               [](auto& m) {
                                   m.LevelId = 3;
                                   m.ThemeId = 201;
                                   m.Mode = 2;
                               }),
        With<ControlMessage>("control", {4, 0, 'M', 'a', 'i', 'n', 5, 0, 'P', 'a', 'r', 't', 'y', 0, 0, 0x80, 0x3f, 0},
                             [](auto& m) {
                                 m.PanelId = "Main";
                                 m.ItemId = "Party";
                                 m.Value = 1;
                             }),
        With<PropsChangedMessage>("props", {3, 0, 19, 20, 21}, [](auto& m) { m.PropIds = {19, 20, 21}; }),
        With<PropsChangedMessage>("no props", {0, 0}, [](auto&) {}),
        With<StarGainedMessage>("stars", {0xf1, 0x3c}, [](auto& m) { m.StarGained = 300; }),
        With<CustomizeAvatarMessage>("nothing", {}, [](auto&) {}),
        With<MyNetworkManager::PlayerIntroductionMessage>("introduction without a secret", {2, 0, 'm', 'e', 7},
                                                          [](auto& m) {
                                                              m.Guid = "me";
                                                              m.ClientBuildNumber = 7;
                                                          }),
    };
    for (const Golden& golden : table) {
        NetworkWriter writer;
        golden.message->Serialize(writer);
        EXPECT_EQ(writer.Data(), golden.payload) << golden.name;

        NetworkReader reader(golden.payload);
        golden.message->Deserialize(reader);
        EXPECT_TRUE(reader.IsAtEnd()) << golden.name;
        NetworkWriter again;
        golden.message->Serialize(again);
        EXPECT_EQ(again.Data(), golden.payload) << golden.name;
    }
}

TEST(WireMessages, OverlongVibrationPatternIsRejected)
{
    VibrateMessage message;
    message.Pattern.assign(5000, 1000);
    NetworkWriter writer;
    message.Serialize(writer);
    NetworkReader reader(writer.Take());
    EXPECT_THROW(message.Deserialize(reader), MalformedMessage);
}
