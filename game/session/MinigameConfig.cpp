#include "MinigameConfig.h"

REGISTER(GamePack)

MinigameConfig::MinigameConfig(std::string levelName, ETheme theme)
    : LevelName(std::move(levelName)),
      Theme(theme),
      InstructionWithoutReady(!EThemeExtensions::IsGameTheme(theme))
{
}

void MinigameConfig::FromJson(const MinigameConfigJSONHelper& helper)
{
    LevelName = helper.LevelName;
    Mode = helper.Mode;
    Theme = helper.Theme;
    GameDuration = helper.GameDuration;
}

GamePack::GamePackJSONHelper GamePack::ToJson() const
{
    GamePackJSONHelper helper{GamePackName, {}};
    for (const Shared<MinigameConfig>& config : m_MiniGames)
        helper.MiniGamesJSON.push_back(config->ToJson());
    return helper;
}

Ref<GamePack> GamePack::FromJson(const GamePackJSONHelper& helper)
{
    const Ref<GamePack> pack = New<GamePack>();
    pack->GamePackName = helper.GamePackName;
    for (const auto& level : helper.MiniGamesJSON) {
        pack->m_MiniGames.push_back(Shared<MinigameConfig>::Make());
        pack->m_MiniGames.back()->FromJson(level);
    }
    return pack;
}
