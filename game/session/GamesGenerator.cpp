#include "GamesGenerator.h"
#include "FlowManager.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/net/MyNetworkManager.h"

REGISTER(GamesGenerator)

static std::vector<ECoreMechanic> ShuffledMechanics()
{
    std::vector mechanics{ECoreMechanic::GolfShooting, ECoreMechanic::Rotate,  ECoreMechanic::RunNJump,
                          ECoreMechanic::Swing,        ECoreMechanic::TugNTug, ECoreMechanic::Wobble};
    Shuffle(mechanics);
    return mechanics;
}

static GamesGenerator::Condition HasMechanic(ECoreMechanic mechanic, ETheme theme)
{
    return [=](const MinigameConfig& level) { return level.Theme == theme && level.Minigame().coreMechanic == mechanic; };
}
static GamesGenerator::Condition HasMechanic(ECoreMechanic mechanic)
{
    return [=](const MinigameConfig& level) { return level.Minigame().coreMechanic == mechanic; };
}
static bool IsIndividualGame(const MinigameConfig& level) { return !level.Minigame().IsTeamGame; }

static void Truncate(GamesGenerator::Levels& levels, int count)
{
    levels.resize(std::min(levels.size(), static_cast<size_t>(std::max(count, 0))));
}

static Ref<GamePack> PackOf(const GamesGenerator::Levels& levels)
{
    const Ref<GamePack> pack = New<GamePack>();
    for (const Shared<MinigameConfig>& level : levels)
        pack->AddMiniGame(level);
    return pack;
}

bool GamesGenerator::AddAndClean(Levels& addTo, Levels& cleanFrom, const Condition& condition)
{
    const auto found =
        std::find_if(cleanFrom.begin(), cleanFrom.end(), [&](const Shared<MinigameConfig>& level) { return condition(*level); });
    if (found == cleanFrom.end()) {
        D::CoreWarning("Can't find game with given conditions!");
        return false;
    }
    addTo.push_back(*found);
    cleanFrom.erase(found);
    return true;
}

GamesGenerator::Levels GamesGenerator::GenerateAllAvailableMinigames(float duration, bool excludeTeamGamesContidion,
                                                                     bool showGameLoadingScreen) const
{
    const bool isAlone = MyNetworkManager::Instance()->GetPlayers(false, true).size() == 1;
    const int filter =
        EXCLUDE_DISABLED | EXCLUDE_NON_A_GAME | EXCLUDE_TUTORIAL | (excludeTeamGamesContidion && isAlone ? EXCLUDE_TEAM_GAMES : NONE);
    Levels all;
    for (const MiniGame& game : EnabledGames::Instance()->GetAllMiniGames(filter))
        for (const ThemeSettings& theme : game.GetAllEnableThemes())
            if (theme.Theme < ETheme::TUTORIAL) {
                const auto level = Shared<MinigameConfig>::Make(game.levelName, theme.Theme);
                level->GameDuration = duration;
                level->UseTransition = showGameLoadingScreen;
                level->InstructionWithoutReady = false;
                all.push_back(level);
            }
    return all;
}

GamesGenerator::Levels GamesGenerator::GenerateBlitzGames(int count) const
{
    Levels pool = GenerateAllAvailableMinigames(static_cast<float>(DefaultGameDuration), true, false), games;
    Shuffle(pool);
    std::vector themes(gameThemes.begin(), gameThemes.end());
    Shuffle(themes);

    // Choose one game of each mechanic, each in another theme. A mechanic without a game in the next theme is skipped, and the theme is
    // left to the next mechanic. When all five themes are used, the sixth mechanic may have any theme.
    for (const ECoreMechanic mechanic : ShuffledMechanics())
        if (themes.empty())
            AddAndClean(games, pool, HasMechanic(mechanic));
        else if (AddAndClean(games, pool, HasMechanic(mechanic, themes.front())))
            themes.erase(themes.begin());
    Shuffle(games);

    const Condition isNew = [&games](const MinigameConfig& level) {
        return std::none_of(games.begin(), games.end(),
                            [&](const Shared<MinigameConfig>& game) { return game->LevelName == level.LevelName; });
    };
    for (int missing = count - 1 - static_cast<int>(games.size()); missing > 0; --missing)
        AddAndClean(games, pool, isNew);
    if (!AddAndClean(games, pool, [&](const MinigameConfig& level) { return isNew(level) && IsIndividualGame(level); }))
        AddAndClean(games, pool, IsIndividualGame);
    Truncate(games, count);

    std::string names;
    for (const Shared<MinigameConfig>& game : games)
        names += (names.empty() ? "" : ", ") + game->LevelName;
    D::CoreLog("Generated Blitz game pack : " + names);
    D::CoreLog("Generated Blizt game count : " + std::to_string(games.size()));
    return games;
}

Ref<GamePack> GamesGenerator::GenerateGamePack(GamePackGeneratorSetup& setup) const
{
    Levels pool = GenerateAllAvailableMinigames(static_cast<float>(setup.Duration), setup.ExcludeTeamGamesContidion, true);
    if (setup.GameCount == -1) {
        setup.GameCount = static_cast<int32_t>(pool.size());
        return PackOf(pool);
    }
    Shuffle(pool);
    const std::vector<ECoreMechanic> mechanics = ShuffledMechanics();
    Levels games;
    for (size_t i = 0; i < gameThemes.size(); ++i)
        AddAndClean(games, pool, HasMechanic(mechanics[i % mechanics.size()], gameThemes[i]));
    AddAndClean(games, pool, HasMechanic(mechanics.back()));
    for (int more = setup.GameCount - 7; more > 0; --more)
        AddAndClean(games, pool, [](const MinigameConfig&) { return true; });
    AddAndClean(games, pool, IsIndividualGame);
    Truncate(games, setup.GameCount);
    return PackOf(games);
}

static std::string_view TutorialOf(ECoreMechanic mechanic)
{
    switch (mechanic) {
    case ECoreMechanic::GolfShooting:
        return EssentialSceneNames::TutLauncher;
    case ECoreMechanic::Rotate:
        return EssentialSceneNames::TutRotateMove;
    case ECoreMechanic::Wobble:
        return EssentialSceneNames::TutWobble;
    case ECoreMechanic::Swing:
        return EssentialSceneNames::TutSwing;
    case ECoreMechanic::RunNJump:
        return EssentialSceneNames::TutRunNJump;
    case ECoreMechanic::TugNTug:
        return EssentialSceneNames::TutTugNTug;
    default:
        return {};
    }
}

Ref<GamePack> GamesGenerator::GenerateGamepackFromClientData(const std::vector<std::string>& clientData) const
{
    const Ref<GamePack> pack = New<GamePack>();
    std::set<ECoreMechanic> introduced;
    for (const std::string& key : clientData) {
        const size_t middle = std::min(key.find('_'), key.size());
        const auto theme = ParseEnum<ETheme>(key.substr(0, middle));
        const MiniGame game = EnabledGames::Instance()->GetGameByLevelName(key.substr(std::min(middle + 1, key.size())));
        if (!theme || !game.IsValid()) {
            D::CoreWarning("Ignored an unknown game in the players' selection: " + key);
            continue;
        }
        const std::string_view tutorial = TutorialOf(game.coreMechanic);
        if (!tutorial.empty() && FlowManager::Instance()->ShouldPlayTutorial() && introduced.insert(game.coreMechanic).second)
            pack->AddMiniGame(Shared<MinigameConfig>::Make(std::string(tutorial), ETheme::TUTORIAL));
        const auto level = Shared<MinigameConfig>::Make(game.levelName, *theme);
        level->InstructionWithoutReady = false;
        pack->AddMiniGame(level);
    }
    return pack;
}
