#pragma once
#include "TrophyManager.h"

class FlowManager;
class SceneContext;
class ServerPlayer;

// Decides which achievements earn a trophy. Only human players win trophies. A player who is replaced by an AI during a round, even for a
// moment, cannot earn that round's trophies for four stars or for a shutout.
struct TrophyHelper {
    static void ListenToEvents(); // one call is enough, more do no harm
    static void ForgetCustomGames();
    static void SaveRoundStartPlayers(const std::vector<Ref<ServerPlayer>>& players);

    static void CheckRoundEndTrophies(SceneContext& context);                         // call it when a game's stars are awarded
    static void CheckGameEndTrophies(const FlowManager& flow, SceneContext& context); // call it when a session's end is celebrated

    static void UnlockTrophy(ETrophyTypes trophy); // does nothing while only AI players play
};
