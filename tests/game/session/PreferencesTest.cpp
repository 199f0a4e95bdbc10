#include "engine/platform/Preferences.h"
#include "engine/platform/Installation.h"
#include "game/net/ClientPrefs.h"
#include "game/session/ServerPrefs.h"
#include "tests/game/Fixture.h"
#include "tests/game/net/Role.h"
#include <filesystem>

// An installation's folder that lasts as long as the test.
struct StoredPreferences : GameTest {
    std::string folder = testing::TempDir() + "preferences" + std::to_string(getpid());
    StoredPreferences()
    {
        std::filesystem::create_directories(folder);
        setenv("XDG_CONFIG_HOME", folder.c_str(), 1); // folder of the key that encrypts secrets
        EXPECT_TRUE(Installation::Open(folder));
    }
    ~StoredPreferences() override { std::filesystem::remove_all(folder); }
};

TEST_F(StoredPreferences, PhoneKeepsItsIdentifier)
{
    const Role phone(Role::Phone);
    ClientPrefs first;
    first.Load();
    EXPECT_EQ(first.Guid.size(), 36u);
    EXPECT_EQ(first.UnlockedPropIds, (std::vector<int32_t>{19, 20, 21}));
    ClientPrefs second;
    second.Load();
    EXPECT_EQ(second.Guid, first.Guid);
}

TEST_F(StoredPreferences, AnalyticsPasswordIsNotKeptInPreferencesText)
{
    const Role phone(Role::Phone);
    Preferences::Set("ClientPrefs", R"({"Guid":"me","AnalyticsCommunicationId":"id","AnalyticsPassword":"secret","StarsCount":7})");
    ClientPrefs prefs;
    prefs.Load();
    EXPECT_TRUE(prefs.AreAnalyticsDataValid());
    EXPECT_EQ(prefs.StarsCount, 7);
    EXPECT_EQ(Preferences::Get("ClientPrefs").find("secret"), std::string::npos);
    EXPECT_FALSE(Logged("secret"));
    ClientPrefs again;
    again.Load();
    EXPECT_EQ(again.AnalyticsPassword, "secret");
}

TEST_F(StoredPreferences, DamagedPreferencesAreBackedUpAndPartlyRead)
{
    Preferences::Set("ServerPrefs", R"({"GameStartedCount":5,"MusicVolume":9,"TutorialMode":77,"m_MinigamesPlayCounts":"none"})");
    ServerPrefs prefs;
    prefs.Load();
    EXPECT_EQ(prefs.GameStartedCount, 5);
    EXPECT_EQ(prefs.MusicVolume, 1);
    EXPECT_EQ(prefs.TutorialMode, ETutorialMode::Once);
    EXPECT_TRUE(prefs.m_MinigamesPlayCounts.empty());

    Preferences::Set("ServerPrefs", R"({"GameStartedCount":5,"Music)");
    ServerPrefs fresh;
    fresh.Load();
    fresh.Save();
    EXPECT_EQ(Preferences::Get("ServerPrefs.damaged"), R"({"GameStartedCount":5,"Music)");
    EXPECT_TRUE(Preferences::Get("ServerPrefs").starts_with(R"({"GameStartedCount":0,"SessionsFinishedCount":0,)"));
}

TEST_F(StoredPreferences, PlayCountsAreStoredButSessionCountsAreNot)
{
    ServerPrefs prefs;
    prefs.AddPlayCount("Pong", ETheme::ALIEN);
    EXPECT_EQ(prefs.AddPlayCount("Pong", ETheme::ALIEN), 2);
    prefs.AddPlayCount("Pong", ETheme::JUNGLE);
    prefs.AddPlayCount("TutSwing", ETheme::TUTORIAL);
    EXPECT_EQ(prefs.GetPlayCount("Pong"), 2);
    EXPECT_EQ(prefs.GetPlayCount(ETheme::ALIEN), 1);
    EXPECT_EQ(prefs.GetPlayCountInSession("Pong"), 3);
    EXPECT_TRUE(prefs.WasTutorialPlayedInRuntimeInstance(ECoreMechanic::Swing));

    ServerPrefs nextRun;
    nextRun.Load();
    EXPECT_EQ(nextRun.GetPlayCount("Pong", ETheme::ALIEN), 2);
    EXPECT_EQ(nextRun.GetPlayCountInSession("Pong"), 0);
    EXPECT_FALSE(nextRun.WasTutorialPlayedInRuntimeInstance(ECoreMechanic::Swing));
}
