#pragma once
#include "TrophyManager.h"

class FlowManager;
class SceneContext;
class ServerPlayer;

// Which feats earn a trophy. Only people win any: who leaves the game to the computer, even for a moment, has lost this round's.
struct TrophyHelper {
    static void ListenToEvents(); // once is enough, more do no harm
    static void ForgetCustomGames();
    static void SaveRoundStartPlayers(const std::vector<Ref<ServerPlayer>>& players);

    static void CheckRoundEndTrophies(SceneContext& context);                         // of a game, when its stars are given
    static void CheckGameEndTrophies(const FlowManager& flow, SceneContext& context); // of a session, when it is celebrated

    static void UnlockTrophy(ETrophyTypes trophy); // not while only the computer plays
};
