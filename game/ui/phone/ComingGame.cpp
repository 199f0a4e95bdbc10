#include "ComingGame.h"
#include "game/session/EnabledGames.h"

REGISTER(ComingGame)

static std::string TextOf(const std::vector<MinigameHintConfig>& hints, auto wanted)
{
    const auto found = std::ranges::find_if(hints, wanted);
    return found == hints.end() ? "" : found->HintTextKey;
}

void ComingGame::Show(const std::string& gameKey)
{
    const size_t middle = std::min(gameKey.find('_'), gameKey.size());
    const auto theme = ParseEnum<ETheme>(gameKey.substr(0, middle));
    const MiniGame game =
        theme ? EnabledGames::Instance()->GetGameByLevelName(gameKey.substr(std::min(middle + 1, gameKey.size()))) : MiniGame();
    object->SetActive(game.IsValid());
    if (!game.IsValid())
        return;
    m_Name->SetText(game.displayName);
    m_Goal->SetText(TextOf(game.LoadingScreenHints, [](const MinigameHintConfig& hint) { return hint.HintType == LoadingHintType::GOAL; }));
    const std::string world = TextOf(game.GetThemedHints(*theme), [](const MinigameHintConfig&) { return true; });
    m_WorldCard->SetActive(!world.empty());
    m_World->SetText(world);
}
