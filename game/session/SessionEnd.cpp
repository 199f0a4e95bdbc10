// The end of a session and the return to the couch.
#include "FlowManager.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/D.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "game/net/ServersideClientStateManager.h"
#include "game/platform/Analytics.h"
#include "ServerPrefs.h"

bool FlowManager::AwaitingCelebrationSetup::CanAddAI() const { return !SessionFinished || !FlowManager::Instance()->IsInSurvivalMode(); }

void FlowManager::RestartGame(bool finishedSession)
{
    if (m_RestartInProgress)
        return D::CoreWarning("Trying to restart while restarting!");
    StopTimeBeforeLoad();
    m_RestartInProgress = true;
    MyNetworkManager::Instance()->RemainingPlayerCountToPause = -1; // don't pause for missing players during the return
    BREvents::Raise(RestartFullGameStartedEvent());
    if (const Ref<BRTimeManager> time = BRTimeManager::Instance(); time->IsPaused())
        time->Reset(); // the menus are closed, but phones would act as gamepads until the pause ends

    if (finishedSession)
        ComputePlayerPositions();
    GubboNetworking::Instance()->ClientStatesManager()->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV);
    ReportEnd(finishedSession);
    AwaitingCelebration.SessionFinished = finishedSession;
    m_GamesCompletedInThisSession.clear();
    if (finishedSession) {
        ServerPrefs& prefs = ServerPrefs::Instance();
        ++prefs.SessionsFinishedCount;
        if (IsInSurvivalMode())
            UnlockNextDifficulty();
        if (IsInBoardGameMode())
            prefs.BoardGamePlayed = true;
        prefs.Save();
    }
    GameId = Random::NewGuid();
    StartRoutine(LoadHubCR());
}

// Only a win at the highest unlocked difficulty unlocks the next one.
void FlowManager::UnlockNextDifficulty()
{
    EDifficultyMode& unlocked = ServerPrefs::Instance().LastUnlockedDifficulty;
    if (m_LastPlayModeSetup.Difficulty != unlocked || unlocked >= EDifficultyMode::HARD)
        return;
    unlocked = static_cast<EDifficultyMode>(static_cast<int>(unlocked) + 1);
    ServerPrefs::Instance().Save();
    AwaitingCelebration.UnlockSurvivalDifficulty = unlocked;
    GubboNetworking::Instance()->ClientStatesManager()->SetAllDifficultyParam(unlocked);
}

// Players with equally many stars share a position, and the next position follows without a gap.
void FlowManager::ComputePlayerPositions()
{
    std::map<int32_t, std::vector<Ref<PlayerData>>, std::greater<>> byStars;
    for (const Ref<PlayerData>& player : MyNetworkManager::Instance()->GetIngamePlayers())
        byStars[player->StarsCount()].push_back(player);
    int32_t place = 0;
    for (const auto& [stars, players] : byStars) {
        ++place;
        for (const Ref<PlayerData>& player : players)
            player->PositionInLastSession = place;
    }
}

void FlowManager::ReportEnd(bool finishedSession) const
{
    Json::Map data{{"is_completed", finishedSession}, {"game_id", GameId}};
    if (finishedSession) {
        Json::List positions;
        for (const Ref<PlayerData>& player : MyNetworkManager::Instance()->GetIngamePlayers())
            positions.push_back(Json::Map{{"client_user_id", player->Guid}, {"position", player->PositionInLastSession}});
        data.emplace_back("positions", std::move(positions));
    }
    AnalyticsHelper::SendEvent("GameEnd", std::move(data));
}

Routine FlowManager::LoadHubCR()
{
    m_LoadedCust = false;
    BREvents::AddListener(this, &FlowManager::OnGamePreLoaded);
    const auto hub = Shared<MinigameConfig>::Make(std::string(EssentialSceneNames::Wrap));
    hub->InstructionWithoutReady = true;
    LoadLevel(hub);
    while (!m_LoadedCust)
        co_await NextFrame();
    BRTimeManager::Instance()->Reset();
    BREvents::RemoveListener(this, &FlowManager::OnGamePreLoaded);
    CleanGames();
    BREvents::Raise(RestartFullGameFinishedEvent());
    m_RestartInProgress = false;
}

void FlowManager::OnGamePreLoaded(const SceneLoader::OnGamePreLoaded& event)
{
    if (event.Name != EssentialSceneNames::Wrap)
        return;
    BRTimeManager::Instance()->Reset();
    m_LoadedCust = true;
}
