#include "EnabledGames.h"
#include "engine/data/Resources.h"
#include "game/foundation/D.h"
#include "game/framework/level/GameRules.h"
#include "game/loc/BriLoc.h"

REGISTER(EnabledGames)

std::string MiniGame::GetThemedName(ETheme theme) const
{
    return BriLocalized("LOADINGSCREEN_THEME_GAME_CONCAT", EThemeExtensions::GetLocalizedName(theme), BriLocalized(displayName));
}

std::vector<ThemeSettings> MiniGame::GetAllEnableThemes() const
{
    std::vector<ThemeSettings> enabled;
    std::copy_if(availableThemes.begin(), availableThemes.end(), std::back_inserter(enabled), [](auto& theme) { return !theme.Disabled; });
    return enabled;
}

std::vector<MinigameHintConfig> MiniGame::GetThemedHints(ETheme theme) const
{
    for (const ThemeSettings& world : availableThemes)
        if (world.Theme == theme)
            return world.LoadingScreenHints;
    return {};
}

bool MiniGame::IsOffered(ETheme theme) const
{
    return !disabled && std::any_of(availableThemes.begin(), availableThemes.end(),
                                    [&](const ThemeSettings& offered) { return offered.Theme == theme && !offered.Disabled; });
}

Ref<EnabledGames> EnabledGames::LoadDefaultRules() { return Resources::Load<EnabledGames>("Rules/EnabledGames"); }

bool EnabledGames::AreReady() { return static_cast<bool>(LoadDefaultRules()); }

Ref<EnabledGames> EnabledGames::Instance()
{
    if (!m_Instance)
        ReloadInstance();
    return m_Instance;
}

void EnabledGames::ReloadInstance() { m_Instance = Copy(LoadDefaultRules()); }

void EnabledGames::OnLoad()
{
    if (m_gamesToPlay.size() > UnknownGame)
        D::CoreError("The catalogue has more than 255 levels, but messages identify a level by one byte");
    for (const MiniGame& game : m_gamesToPlay) // scene names, which contain the level's name, are split at "_"
        if (game.levelName.find('_') != std::string::npos)
            D::CoreError("Level names must not contain '_': " + game.levelName);
    std::erase_if(m_gamesToPlay, [](const MiniGame& game) { return game.levelName.find('_') != std::string::npos; });
    for (MiniGame& game : m_gamesToPlay)
        if (!game.gameRules)
            game.gameRules = Resources::Load<GameRules>("Rules/" + game.levelName);
}

MiniGame EnabledGames::GetMinigame(uint8_t id) const { return id < m_gamesToPlay.size() ? m_gamesToPlay[id] : MiniGame(); }

const MiniGame* EnabledGames::Find(std::string_view levelName) const
{
    const auto found = std::find_if(m_gamesToPlay.begin(), m_gamesToPlay.end(), [&](auto& game) { return game.levelName == levelName; });
    return found == m_gamesToPlay.end() ? nullptr : &*found;
}

uint8_t EnabledGames::GetMinigameIndex(std::string_view levelName) const
{
    if (const MiniGame* game = Find(levelName))
        return game - m_gamesToPlay.data();
    D::CoreError("Asking for level that's not present in available games: " + std::string(levelName));
    return UnknownGame;
}

MiniGame EnabledGames::GetGameByLevelName(std::string_view levelName) const
{
    const MiniGame* game = Find(levelName);
    return game ? *game : MiniGame();
}

std::vector<uint8_t> EnabledGames::GetEnabledMinigamesIds()
{
    std::vector<uint8_t> ids;
    for (size_t i = 0; i < m_gamesToPlay.size(); ++i)
        if (!m_gamesToPlay[i].disabled)
            ids.push_back(m_gamesToPlay[i].m_Id = i);
    return ids;
}

std::vector<MiniGame> EnabledGames::GetAllMiniGames(int filter) const
{
    const auto isExcluded = [filter](const MiniGame& game) {
        const auto isTutorial = [](const ThemeSettings& theme) { return theme.Theme == ETheme::TUTORIAL; };
        return (filter & EXCLUDE_DISABLED && game.disabled) || (filter & EXCLUDE_TEAM_GAMES && game.IsTeamGame) ||
               (filter & EXCLUDE_NON_A_GAME && !game.IsAnActualMinigame()) ||
               (filter & EXCLUDE_TUTORIAL && std::any_of(game.availableThemes.begin(), game.availableThemes.end(), isTutorial));
    };
    std::vector<MiniGame> games;
    std::remove_copy_if(m_gamesToPlay.begin(), m_gamesToPlay.end(), std::back_inserter(games), isExcluded);
    return games;
}

std::vector<MiniGame> EnabledGames::GetGamesByMechanic(ECoreMechanic mechanic, bool ignoreDisabled) const
{
    std::vector<MiniGame> games;
    std::copy_if(m_gamesToPlay.begin(), m_gamesToPlay.end(), std::back_inserter(games),
                 [&](auto& game) { return game.coreMechanic == mechanic && !(ignoreDisabled && game.disabled); });
    return games;
}
