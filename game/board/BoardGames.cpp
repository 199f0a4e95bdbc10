// Chooses the game for each space, and queues it with its tutorial and the return to the board.
#include "BoardGameManager.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/session/FlowManager.h"

using Games = BoardGameManager::Games;
using Levels = std::vector<std::string>;

// The tutorial of each control mechanic. `Turn` has none, so its games are never dealt to spaces.
static constexpr std::pair<ECoreMechanic, std::string_view> selectorSceneByMechanic[] = {
    {ECoreMechanic::GolfShooting, EssentialSceneNames::TutLauncher}, {ECoreMechanic::Rotate, EssentialSceneNames::TutRotateMove},
    {ECoreMechanic::Wobble, EssentialSceneNames::TutWobble},         {ECoreMechanic::Swing, EssentialSceneNames::TutSwing},
    {ECoreMechanic::RunNJump, EssentialSceneNames::TutRunNJump},     {ECoreMechanic::TugNTug, EssentialSceneNames::TutTugNTug},
};
static constexpr int playable = EXCLUDE_DISABLED | EXCLUDE_NON_A_GAME | EXCLUDE_TUTORIAL;

static std::vector<ECoreMechanic> Mechanics()
{
    std::vector<ECoreMechanic> mechanics;
    for (const auto& [mechanic, scene] : selectorSceneByMechanic)
        mechanics.push_back(mechanic);
    return mechanics;
}

static bool MayGive(const BoardTile& tile, const MiniGame& game)
{
    return !(tile.ExcludeTeamGames && game.IsTeamGame) && !Contains(tile.ExcludeGames, game.levelName);
}

static void TopUpMinigameToTile(BoardTile& tile, const MiniGame& game)
{
    tile.GameToPlay = game.levelName;
    tile.Mechanic = game.coreMechanic;
}

// Start of the board

void BoardGameManager::DealGames()
{
    m_GamesByMechanic.clear();
    for (const ECoreMechanic mechanic : Mechanics()) {
        Games& deck = m_GamesByMechanic[mechanic] = EnabledGames::Instance()->GetAllMiniGames(playable);
        std::erase_if(deck, [=](const MiniGame& game) { return game.coreMechanic != mechanic; });
        Shuffle(deck);
    }
    for (const Shared<BoardTile>& tile : m_CurrentBoardConfig->BoardTiles)
        PrepareTile(*tile);
}

void BoardGameManager::PrepareTile(BoardTile& tile)
{
    if (tile.TileType == EBoardTileType::SPRING && !tile.SpringShiftPossibilities.empty())
        tile.SpringShift = RandomOf(tile.SpringShiftPossibilities);
    if (tile.TileType != EBoardTileType::START && tile.TileType != EBoardTileType::GAME)
        return;
    if (tile.GameToPlay.empty())
        GenerateValidGameForTile(tile);
    else
        TopUpMinigameToTile(tile, EnabledGames::Instance()->GetGameByLevelName(tile.GameToPlay));
}

static bool DealFrom(Games& pile, BoardTile& tile)
{
    const auto dealt = std::find_if(pile.begin(), pile.end(), [&](const MiniGame& game) { return MayGive(tile, game); });
    if (dealt == pile.end())
        return false;
    TopUpMinigameToTile(tile, *dealt);
    pile.erase(dealt);
    return true;
}

// Deals a game from its mechanic's pile. If no game in the pile suits this space, the pile is refilled.
void BoardGameManager::GenerateValidGameForTile(BoardTile& tile)
{
    std::vector<ECoreMechanic> mechanics = tile.Mechanic == ECoreMechanic::UNIVERSAL ? Mechanics() : std::vector{tile.Mechanic};
    while (!mechanics.empty()) {
        const ECoreMechanic mechanic = RandomOf(mechanics);
        Games &pile = m_GamesByMechanicStack[mechanic], &deck = m_GamesByMechanic[mechanic];
        if (DealFrom(pile, tile))
            return;
        pile = deck;
        if (std::none_of(deck.begin(), deck.end(), [&](const MiniGame& game) { return MayGive(tile, game); }))
            std::erase(mechanics, mechanic);
    }
    Games others = GetValidMinigamesForTile(tile);
    if (others.empty())
        others = EnabledGames::Instance()->GetAllMiniGames(playable);
    D::GameLog("No game suits the space " + tile.ToString() + ", so it gets a random one");
    TopUpMinigameToTile(tile, RandomOf(others));
}

// Random games, chosen when a player lands on the space

Games BoardGameManager::GetValidMinigamesForTile(const BoardTile& tile) const
{
    Games games = EnabledGames::Instance()->GetAllMiniGames(playable);
    std::erase_if(games, [&](const MiniGame& game) { return !MayGive(tile, game); });
    return games;
}

Levels BoardGameManager::GetMinigamesFromBoard(int start, int shift) const
{
    Levels levels;
    for (int index = start; const Shared<BoardTile> tile = GetBoardTileByIndex(index); index += shift)
        if (tile->TileType == EBoardTileType::GAME && !tile->GameToPlay.empty())
            levels.push_back(tile->GameToPlay);
    return levels;
}

// A random level from the first half of the list.
static std::string RandomFromFirstHalf(Levels levels)
{
    levels.resize((levels.size() + 1) / 2);
    return RandomOf(levels);
}

// Prefers a game behind the last player, because nobody will reach that space any more. Otherwise chooses one that appears only once ahead,
// and far away.
MiniGame BoardGameManager::GetRandomMinigame(const BoardTile& tile) const
{
    const Games suitable = GetValidMinigamesForTile(tile);
    Games valid = suitable;
    std::erase_if(valid, [&](const MiniGame& game) {
        return std::any_of(m_BoardGameHistory.begin(), m_BoardGameHistory.end(),
                           [&](const BoardGameHistoryEvent& played) { return played.LevelName == game.levelName; });
    });
    std::string names;
    for (const MiniGame& game : valid)
        names += (names.empty() ? "" : ",") + game.levelName;
    D::GameLog("validGames : " + names);
    if (valid.empty()) // on long boards, all games may have been played
        valid = suitable.empty() ? EnabledGames::Instance()->GetAllMiniGames(playable) : suitable;
    const auto isValid = [&](const std::string& level) {
        return std::any_of(valid.begin(), valid.end(), [&](const MiniGame& game) { return game.levelName == level; });
    };

    const Players lastPlayers = GetLastPlayers();
    const int last = lastPlayers.empty() ? 0 : GetIndexForPlayer(lastPlayers.front());
    const Levels ahead = GetMinigamesFromBoard(last + 1, 1);
    Levels behind, once;
    for (const std::string& level : GetMinigamesFromBoard(last, -1))
        if (isValid(level) && !Contains(ahead, level) && !Contains(behind, level))
            behind.push_back(level);
    for (const std::string& level : ahead)
        if (isValid(level) && std::count(ahead.begin(), ahead.end(), level) == 1)
            once.insert(once.begin(), level);
    const std::string level = RandomFromFirstHalf(behind.empty() ? once : behind);
    return level.empty() ? RandomOf(valid) : EnabledGames::Instance()->GetGameByLevelName(level);
}

void BoardGameManager::TopUpRandomMinigame(BoardTile& tile) { TopUpMinigameToTile(tile, GetRandomMinigame(tile)); }

// Into the game and back

void BoardGameManager::PlayGameInBoardGame(BoardTile& tile)
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    flow->ClearGamesToPlay();
    D::CoreLogFormat("BoardGame - will play {0} in {1} theme", EnumValue(tile.Mechanic).Name(), EnumValue(tile.Theme).Name());
    AddTutorialToFlow(EnabledGames::Instance()->GetGameByLevelName(tile.GameToPlay));
    SetupNextMinigameToFlow(tile);
    flow->LoadNextLevel();
    m_IsFisrtStartOfBoardLevel = false;
    LogCurrentTile();
    if (tile.TileType != EBoardTileType::START && tile.TileType != EBoardTileType::GAME)
        return;
    tile.TileType = EBoardTileType::RANDOM_GAME; // the next player who lands here plays something else
    tile.Mechanic = ECoreMechanic::UNIVERSAL;
    tile.GameToPlay.clear();
}

void BoardGameManager::AddTutorialToFlow(const MiniGame& minigame) const
{
    if (!FlowManager::Instance()->ShouldPlayTutorial())
        return D::CoreLogFormat("Skipping tutorial for {0} as game with this mechanic was already played or tutorials are disabled.",
                                minigame.levelName);
    const auto find = [](ECoreMechanic mechanic) {
        return std::find_if(std::begin(selectorSceneByMechanic), std::end(selectorSceneByMechanic),
                            [=](const auto& entry) { return entry.first == mechanic; });
    };
    auto lesson = find(minigame.coreMechanic);
    if (lesson == std::end(selectorSceneByMechanic)) {
        D::CoreWarning("Missing level for core mechanic: " + std::string(EnumValue(minigame.coreMechanic).Name()) +
                       ", choosing random valid.");
        lesson = find(RandomOf(Mechanics()));
    }
    FlowManager::Instance()->AddMinigame(Shared<MinigameConfig>::Make(std::string(lesson->second), ETheme::TUTORIAL));
}

void BoardGameManager::SetupNextMinigameToFlow(const BoardTile& tile) const
{
    const std::vector<ThemeSettings> themes = EnabledGames::Instance()->GetGameByLevelName(tile.GameToPlay).GetAllEnableThemes();
    const bool hasTheme =
        std::any_of(themes.begin(), themes.end(), [&](const ThemeSettings& settings) { return settings.Theme == tile.Theme; });
    const ETheme theme = hasTheme ? tile.Theme : themes.empty() ? ETheme::UNIVERSAL : themes.front().Theme;
    const auto game = Shared<MinigameConfig>::Make(tile.GameToPlay, theme);
    game->GameDuration = m_CurrentBoardConfig->GameDuration;
    FlowManager::Instance()->AddMinigame(game);
    AddBoardGameToList(true);
}

void BoardGameManager::AddBoardGameToList(bool withoutRequestReady) const
{
    const auto board = Shared<MinigameConfig>::Make(std::string(EssentialSceneNames::Board), ETheme::UNIVERSAL);
    board->InstructionWithoutReady = withoutRequestReady;
    FlowManager::Instance()->AddMinigame(board);
}

void BoardGameManager::LogCurrentTile()
{
    const BoardTile& tile = *GetBoardTileForPlayerOnTurn();
    const int index = GetIndexForPlayer(m_PlayerOnTurn);
    D::GameLog("tile = " + tile.ToString() + ", index = " + std::to_string(index));
    m_BoardGameHistory.push_back({index, tile.TileType, tile.Mechanic, tile.GameToPlay, tile.Theme});
}
