#include "game/foundation/ETheme.h"
#include <gtest/gtest.h>

TEST(Theme, ThemeDeterminesSceneAndSoundNames)
{
    using namespace EThemeExtensions;
    EXPECT_EQ(EssentialSceneNames::GetServerSceneName("Pong" + GetSuffix(ETheme::JUNGLE)), "Pong_jungle_server");
    EXPECT_EQ(EssentialSceneNames::GetServerSceneName("Wrap" + GetSuffix(ETheme::UNIVERSAL)), "Wrap_server");
    EXPECT_EQ(EssentialSceneNames::GetSceneNameWithoutSuffix("Pong_jungle_server"), "Pong");
    EXPECT_EQ(EssentialSceneNames::GetSceneNameWithoutSuffix("Wrap"), "Wrap");
    EXPECT_EQ(GetAudioPrefix(ETheme::Experiment2), "Experiment2");
    EXPECT_EQ(ReplaceDummyToTheme(ETheme::PIRATE, "DummyShip_DUMMY_Dummy"), "PirateShip_DUMMY_Pirate");
    EXPECT_EQ(ReplaceDummyToTheme(ETheme::Experiment1, "Dummy"), "Experiment1");
    EXPECT_TRUE(IsGameTheme(ETheme::WIZARD));
    EXPECT_FALSE(IsGameTheme(ETheme::TUTORIAL));
}
