#include "engine/data/Json.h"
#include "game/loc/BriLoc.h"
#include "game/session/GamePackMessage.h"
#include "game/session/TarvoxenSettings.h"
#include "tests/game/Fixture.h"

struct Catalogue : GameTest {};

TEST_F(Catalogue, CatalogueFindsGamesByNameAndIndex)
{
    const Ref<EnabledGames> games = EnabledGames::Instance();
    EXPECT_EQ(games->GetMinigame("Pong").coreMechanic, ECoreMechanic::TugNTug);
    EXPECT_EQ(games->GetMinigame(games->GetMinigameIndex("Jumper")).levelName, "Jumper");
    EXPECT_EQ(errors.size(), 0u);

    EXPECT_FALSE(games->GetMinigame("Chess").IsValid());
    EXPECT_TRUE(Logged("Asking for level that's not present in available games: Chess"));
    EXPECT_FALSE(games->GetMinigame(255).IsValid());
    EXPECT_FALSE(games->GetGameByLevelName("").IsValid());
}

// Without the announcement of a game's name, the board game stops. Instead of a missing text, players see its key.
TEST_F(Catalogue, EveryGameHasTextsAndAnnouncements)
{
    const BriLocData& texts = BriLoc::Instance().Data();
    const auto games = EnabledGames::Instance()->GetAllMiniGames(EXCLUDE_DISABLED | EXCLUDE_NON_A_GAME | EXCLUDE_TUTORIAL);
    ASSERT_FALSE(games.empty() || texts.LangCodes().empty());
    for (const MiniGame& game : games) {
        std::vector<std::string> keys{game.displayName, game.GoalKey()};
        for (const MinigameHintConfig& hint : game.LoadingScreenHints)
            keys.push_back(hint.HintTextKey);
        for (const ThemeSettings& world : game.availableThemes)
            for (const MinigameHintConfig& hint : game.GetThemedHints(world.Theme))
                keys.push_back(hint.HintTextKey);
        for (const std::string& key : keys) {
            std::string languages;
            for (const std::string& language : texts.LangCodes())
                if (const std::string text = texts.GetStringValue(language, key); text == key || text.starts_with("#"))
                    languages += " " + language;
            EXPECT_EQ(languages, "") << "languages in content/texts/BriLoc without a text for " << key;
        }
        const std::string title = "BOARD_HYPE_BOB_TITLE_" + game.levelName;
        EXPECT_TRUE(ParseEnum<AudioList::Sounds>(title, true)) << "game/audio/AudioList.inc has no " << title;
        EXPECT_TRUE(game.InstructionVO != AudioList::Sounds::NONE)
            << game.levelName << " has no InstructionVO, which is played on its loading cover";
        EXPECT_TRUE(game.InGameInstructionVO != AudioList::Sounds::NONE)
            << game.levelName << " has no InGameInstructionVO, which is played when it begins";
    }
}

// Players are never offered a level without a core mechanic, and nothing else reports that it is missing.
TEST_F(Catalogue, EveryGameHasCoreMechanic)
{
    const auto games = EnabledGames::Instance()->GetAllMiniGames(NONE);
    ASSERT_FALSE(games.empty());
    for (const MiniGame& game : games)
        EXPECT_TRUE(game.IsAnActualMinigame() || game.levelName == "Wrap" || game.levelName == "Board")
            << game.levelName << " has no coreMechanic";
}

TEST_F(Catalogue, CatalogueFiltersExcludeGames)
{
    const Ref<EnabledGames> games = New<EnabledGames>();
    const auto add = [&](const char* name, ECoreMechanic mechanic, bool disabled, bool team, std::vector<ThemeSettings> themes = {}) {
        MiniGame game;
        game.levelName = name;
        game.coreMechanic = mechanic;
        game.disabled = disabled;
        game.IsTeamGame = team;
        game.availableThemes = std::move(themes);
        games->AddMiniGame(game);
    };
    add("Hub", ECoreMechanic::UNIVERSAL, false, false);
    add("Off", ECoreMechanic::Swing, true, false);
    add("Team", ECoreMechanic::Swing, false, true);
    add("School", ECoreMechanic::Swing, false, false, {{ETheme::TUTORIAL, EDifficulty::EASY, true}});
    const std::pair<int, std::string> table[] = {
        {NONE, "Hub Off Team School "},          {EXCLUDE_DISABLED, "Hub Team School "},
        {EXCLUDE_TEAM_GAMES, "Hub Off School "}, {EXCLUDE_NON_A_GAME, "Off Team School "},
        {EXCLUDE_TUTORIAL, "Hub Off Team "},     {EXCLUDE_DISABLED | EXCLUDE_TEAM_GAMES | EXCLUDE_NON_A_GAME | EXCLUDE_TUTORIAL, ""},
    };
    for (const auto& [filter, expected] : table) {
        std::string names;
        for (const MiniGame& game : games->GetAllMiniGames(filter))
            names += game.levelName + " ";
        EXPECT_EQ(names, expected) << filter;
    }
    for (const auto& [withoutDisabled, expected] : {std::pair(false, "Off Team School "), std::pair(true, "Team School ")}) {
        std::string names;
        for (const MiniGame& game : games->GetGamesByMechanic(ECoreMechanic::Swing, withoutDisabled))
            names += game.levelName + " ";
        EXPECT_EQ(names, expected);
    }
    EXPECT_EQ(games->GetEnabledMinigamesIds(), (std::vector<uint8_t>{0, 2, 3}));
    EXPECT_EQ(games->GetMinigame(uint8_t{3}).Id(), 3);
}

TEST_F(Catalogue, GamePackCanBeStoredAsJson)
{
    const Ref<GamePack> pack = New<GamePack>();
    pack->GamePackName = "Evening";
    pack->AddMiniGame(Shared<MinigameConfig>::Make("Pong", ETheme::ALIEN));
    pack->AddMiniGame(Shared<MinigameConfig>::Make("TutSwing", ETheme::TUTORIAL));
    EXPECT_FALSE(pack->GetMiniGames()[0]->InstructionWithoutReady);
    EXPECT_TRUE(pack->GetMiniGames()[1]->InstructionWithoutReady);

    const std::string text = ToJson(pack->ToJson());
    EXPECT_EQ(text, R"({"GamePackName":"Evening","MiniGamesJSON":[{"LevelName":"Pong","Mode":0,"Theme":3,"GameDuration":0},)"
                    R"({"LevelName":"TutSwing","Mode":0,"Theme":101,"GameDuration":0}]})");
    GamePack::GamePackJSONHelper helper;
    ASSERT_TRUE(FromJson(text, helper));
    EXPECT_EQ(GamePack::FromJson(helper)->GetMiniGames()[1]->LevelName, "TutSwing");
}

TEST_F(Catalogue, GamePackMessageContainsOnlyName)
{
    GamePackMessage sent, received;
    sent.GamePack = New<GamePack>();
    sent.GamePack->GamePackName = "Evening";
    sent.GamePack->AddMiniGame(Shared<MinigameConfig>::Make("Pong", ETheme::ALIEN));
    NetworkWriter wire;
    sent.Serialize(wire);
    NetworkReader reader(wire.Data());
    received.Deserialize(reader);
    EXPECT_EQ(received.GamePack->GamePackName, "Evening");
    EXPECT_TRUE(received.GamePack->GetMiniGames().empty());
}

TEST_F(Catalogue, RootSettingsGiveAccessToOtherSettings)
{
    EXPECT_EQ(TarvoxenSettings::FlowConfig()->ControlButtonBackPressTime, .5f);
    EXPECT_EQ(TarvoxenSettings::ThemeIconSettings()->GetDecalIconForTheme(ETheme::TUTORIAL), nullptr);
    EXPECT_EQ(errors.size(), 0u);
}

TEST_F(Catalogue, ThemeUsesItsFirstAssetEntry)
{
    const auto looks = New<ThemeAssetSettings>();
    const Ref<Sprite> jungle = New<Sprite>(), other = New<Sprite>();
    FindField(*looks, "m_ThemeAssets").As<std::vector<ThemeAssetsDefinition>>() = {
        {ETheme::JUNGLE, jungle, jungle, {AudioList::Sounds::GEN_GO}}, {ETheme::JUNGLE, other, other, {}}};
    EXPECT_EQ(looks->GetBackgroundIconForTheme(ETheme::JUNGLE), jungle);
    EXPECT_EQ(looks->GetDecalIconForTheme(ETheme::JUNGLE), jungle);
    EXPECT_EQ(looks->GetMusicTracksForTheme(ETheme::JUNGLE).size(), 1u);
    EXPECT_FALSE(looks->GetDecalIconForTheme(ETheme::PIRATE));
    EXPECT_TRUE(looks->GetMusicTracksForTheme(ETheme::PIRATE).empty());
}
