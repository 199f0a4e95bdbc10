#include "TrophyHelper.h"
#include "Analytics.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "game/session/ScoringManager.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/shared/MenuEvents.h"

using Players = std::vector<Ref<ServerPlayer>>;

static Players viablePlayers;             // human players who have been there since the start of the round
static std::vector<MiniGame> customGames; // the games that players last selected one by one

static bool IsHuman(const Ref<ServerPlayer>& player) { return player && player->playerData && player->playerData->IsCurrentlyHuman(); }
static bool IsViable(const Ref<ServerPlayer>& player) { return IsHuman(player) && Contains(viablePlayers, player); }

// State

static void OnStartCustomGameMode(const StartCustomGameModeEvent& event)
{
    customGames.clear();
    for (const std::string& key : event.GamesArray) // world and level, such as "JUNGLE_Pong"
        customGames.push_back(EnabledGames::Instance()->GetGameByLevelName(key.substr(key.rfind('_') + 1)));
}

static void OnPlayerDisconnect(const std::string&)
{
    std::erase_if(viablePlayers, [](const Ref<ServerPlayer>& player) { return !IsHuman(player); });
}

void TrophyHelper::ListenToEvents()
{
    BREvents::AddListener<StartCustomGameModeEvent>(&OnStartCustomGameMode);
    MyNetworkManager::Instance()->OnPlayerDisconnected.Add(&OnPlayerDisconnect);
}

void TrophyHelper::ForgetCustomGames() { customGames.clear(); }

void TrophyHelper::SaveRoundStartPlayers(const Players& players)
{
    viablePlayers.clear();
    std::ranges::copy_if(players, std::back_inserter(viablePlayers), IsHuman);
}

void TrophyHelper::UnlockTrophy(ETrophyTypes trophy)
{
    const std::vector<Ref<PlayerData>> players = MyNetworkManager::Instance()->GetIngamePlayers();
    if (std::ranges::none_of(players, [](const Ref<PlayerData>& player) { return player->IsCurrentlyHuman(); }))
        return;
    AnalyticsHelper::SendEvent("TrophyAchieve", {{"game_id", FlowManager::Instance()->GameId},
                                                 {"trophy_id", static_cast<int>(trophy)},
                                                 {"trophy_name", std::string(EnumName(trophy))}});
    TrophyManager::Instance().UnlockTrophy(trophy);
}

// Unlocks the trophy with this combined name, such as "FOURSTAR_" and "Pong". Levels and themes without a trophy unlock nothing.
static void UnlockByName(std::string_view prefix, std::string_view name)
{
    if (const auto trophy = ParseEnum<ETrophyTypes>(std::string(prefix) + std::string(name), true))
        TrophyHelper::UnlockTrophy(*trophy);
}

// A game's end

static bool HasFourStars(const Ref<ServerPlayer>& player) { return IsViable(player) && player->playerData->StarsInLastLevel() == 4; }

static bool IsFourStarGame(SceneContext& context)
{
    const auto teams = context.PlayerManager().As<ServerTeamPlayerManager>();
    if (!teams)
        return std::ranges::any_of(viablePlayers, HasFourStars);
    return std::ranges::any_of(ScoringManager::Instance()->GetWinningTeams(), [&](EPlayerTeam team) {
        const Players players = teams->GetPlayersForTeam(team);
        return !players.empty() && std::ranges::all_of(players, HasFourStars);
    });
}

static bool WearsAny(const Ref<ServerPlayer>& player, const std::vector<EAvatarPropId>& props)
{
    return std::ranges::any_of(player->playerData->Props(), [&](EAvatarPropId prop) { return Contains(props, prop); });
}

// True if a human winner wears the theme's costume. An AI player before them in the list prevents the trophy. If nobody has won, all
// players count as winners.
static bool IsDressedToWin(const Players& players, const std::vector<EAvatarPropId>& props)
{
    const Players winners = ScoringManager::GetWinningPlayers(players);
    const Players& candidates = winners.empty() ? players : winners;
    const auto first = std::ranges::find_if(candidates, [&](const auto& player) { return !IsHuman(player) || WearsAny(player, props); });
    return first != candidates.end() && IsHuman(*first);
}

static bool IsFullyDressed(const Ref<ServerPlayer>& player)
{
    using enum EAvatarPropId;
    return !player->playerData->Props().empty() && !WearsAny(player, {NONE_HEAD, NONE_BODY, NONE_FEET});
}

static void CheckCostumes(const Players& players, ETheme theme)
{
    using enum EAvatarPropId;
    if (theme == ETheme::ALIEN && IsDressedToWin(players, {HEAD_OBJECT_ASTRONAUTHELMET, ACC_OBJECT_STARSHADES, FEET_OBJECT_MOONBOOTS}))
        TrophyHelper::UnlockTrophy(ETrophyTypes::ALIEN_CUST);
    if (theme == ETheme::JUNGLE && IsDressedToWin(players, {FEET_OBJECT_DINOSHOES, ACC_OBJECT_BONE, HEAD_OBJECT_DINOHAT}))
        TrophyHelper::UnlockTrophy(ETrophyTypes::JUNGLE_CUST);

    constexpr size_t fullSofa = 4;
    if (players.size() < fullSofa || !std::ranges::all_of(players, IsHuman))
        return;
    if (std::ranges::all_of(players, [](const auto& player) {
            return WearsAny(player, {ACC_OBJECT_HEADPHONES, ACC_OBJECT_STARSHADES, ACC_OBJECT_YESHADES, ACC_OBJECT_SWIRLYGLASSES,
                                     ACC_OBJECT_FUNNYNOSE});
        }))
        TrophyHelper::UnlockTrophy(ETrophyTypes::SPECIFIC_CUST);
    if (std::ranges::all_of(players, IsFullyDressed))
        TrophyHelper::UnlockTrophy(ETrophyTypes::FULL_CUST);
}

// One team has scored, and the other has no points.
static bool IsShutout(SceneContext& context)
{
    const auto teams = context.PlayerManager().As<ServerTeamPlayerManager>();
    const Ref<ScoringManager> scoring = ScoringManager::Instance();
    const EPlayerTeam winner = scoring->GetWinningTeam();
    if (!teams || winner == EPlayerTeam::None || scoring->GetPointsForTeam(Opponent(winner)) != 0)
        return false;
    const Players players = teams->GetPlayersForTeam(winner);
    return !players.empty() && std::ranges::all_of(players, IsViable);
}

static bool IsEveryGamePlayed(ETheme theme)
{
    const size_t games = EnabledGames::Instance()->GetAllMiniGames(EXCLUDE_DISABLED | EXCLUDE_NON_A_GAME | EXCLUDE_TUTORIAL).size();
    return ServerPrefs::Instance().GetPlayCount(theme) == static_cast<int>(games);
}

void TrophyHelper::CheckRoundEndTrophies(SceneContext& context)
{
    const Shared<MinigameConfig> level = context.Config();
    if (IsFourStarGame(context))
        UnlockByName("FOURSTAR_", level->LevelName);
    CheckCostumes(context.PlayerManager()->Players(), level->Theme);
    if (IsShutout(context))
        UnlockTrophy(ETrophyTypes::TEAM_NOGOALS);
    if (IsEveryGamePlayed(level->Theme))
        UnlockByName("THEME_ALL_", EnumName(level->Theme));
    if (std::ranges::all_of(gameThemes, IsEveryGamePlayed))
        UnlockTrophy(ETrophyTypes::ALLGAMES);
}

// A session's end

void TrophyHelper::CheckGameEndTrophies(const FlowManager& flow, SceneContext& context)
{
    const auto isSameAsFirst = [](const MiniGame& game) { return game.levelName == customGames.front().levelName; };
    if (customGames.size() >= 5 && std::ranges::all_of(customGames, isSameAsFirst))
        UnlockTrophy(ETrophyTypes::SAMEGAME);
    if (customGames.size() >= 10)
        UnlockTrophy(ETrophyTypes::CUSTOMGAME_TEN_GAMES);
    if (flow.IsInBlitzGameMode() && flow.AwaitingCelebration.SessionFinished)
        for (const Ref<ServerPlayer>& player : context.PlayerManager()->Players())
            if (IsHuman(player) && player->playerData->PositionInLastSession == 1)
                UnlockTrophy(ETrophyTypes::BLITZ_WIN);
    const std::vector<Ref<PlayerData>> players = MyNetworkManager::Instance()->GetIngamePlayers();
    if (flow.IsInBoardGameMode() && std::ranges::all_of(players, [](const auto& player) { return player->IsCurrentlyHuman(); }))
        UnlockTrophy(ETrophyTypes::BOARDGAME_FOUR_PLAYERS); // has no effect if the session has no players
    if (flow.IsInSurvivalMode() && flow.LastPlayModeSetup().Difficulty == EDifficultyMode::HARD)
        UnlockTrophy(ETrophyTypes::SURVIVAL);
}
