#include "ComingGameKey.h"
#include "FlowManager.h"

std::vector<std::string> ComingGameKey()
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    const MiniGame game = flow ? flow->GetActiveGame() : MiniGame();
    if (!game.IsAnActualMinigame())
        return {};
    return {std::string(EnumName(flow->GetConfigForLoadedLevel(game.levelName)->Theme)) + "_" + game.levelName};
}
