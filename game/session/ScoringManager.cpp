#include "ScoringManager.h"
#include "game/foundation/D.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/net/MyNetworkManager.h"

REGISTER(ScoringManager)

void ScoringManager::OnCreate()
{
    BRGameObject::OnCreate();
    m_Instance = this;
    BREvents::AddListener(this, &ScoringManager::OnPlayersInLevelReady);
    BREvents::AddListener(this, &ScoringManager::OnPlayerGainedPoints);
}

void ScoringManager::OnPlayersInLevelReady(const OnPlayersInLevelReadyEvent& event)
{
    m_Players = event.Players;
    m_PointsAtStart.clear();
    for (const Ref<PlayerData>& player : m_Players)
        m_PointsAtStart.push_back(player->PointsCount());
    IsTeamGame = false;
}

// Points

void ScoringManager::OnPlayerGainedPoints(const OnPlayerGainedPointsEvent& event)
{
    if (!CanScore)
        return D::GameWarning("Scoring is disable - player will not earn points");
    if (!AddPoints(event.PlayerGuid, event.Addition, event.OverridePoints))
        return;
    OnPlayerPointsChangedEvent changed;
    changed.PlayerGuid = event.PlayerGuid;
    changed.Points = GetPoints(event.PlayerGuid);
    if (event.Team != EPlayerTeam::None)
        teamScores[event.Team] = changed.Points;
    BREvents::Raise(changed);
}

bool ScoringManager::AddPoints(const std::string& playerGuid, int32_t change, bool overridePoints)
{
    const Ref<PlayerData> player = GetPlayerData(playerGuid);
    if (!player) {
        D::GameWarning("Points for a player that does not exist: " + playerGuid);
        return false;
    }
    player->SetPointsCount((overridePoints ? 0 : int64_t(player->PointsCount())) + change);
    return true;
}

void ScoringManager::AddCrowns(const std::string& playerGuid, int32_t change)
{
    const Ref<PlayerData> player = GetPlayerData(playerGuid);
    if (!player)
        return D::GameWarning("Stars for a player that does not exist: " + playerGuid);
    player->SetStarsCount(int64_t(player->StarsCount()) + change);
    player->SetStarsInLastLevel(change);
}

// Stars

static int32_t MostPoints(const std::vector<Ref<PlayerData>>& players)
{
    int32_t most = 0;
    for (const Ref<PlayerData>& player : players)
        if (player)
            most = std::max(most, player->PointsCount());
    return most;
}

// One star for each threshold that is reached, and one more for the best player.
std::map<std::string, ScoringManager::Scoring> ScoringManager::ComputeResults(const std::vector<int32_t>& pointsPerOneStar)
{
    const std::vector<Ref<PlayerData>> players = MyNetworkManager::Instance()->GetPlayers(true, true);
    const int32_t most = MostPoints(players);
    std::map<std::string, Scoring> results;
    for (const Ref<PlayerData>& player : players) {
        const int32_t points = player->PointsCount();
        const auto reached =
            std::find_if(pointsPerOneStar.rbegin(), pointsPerOneStar.rend(), [&](int32_t limit) { return points >= limit; });
        const bool isWinner = points == most;
        const int32_t stars = (static_cast<int32_t>(pointsPerOneStar.rend() - reached) + isWinner) * StarsMultiplier;
        D::CoreLog(Format("Stars for player {0} stars: {1} from points: {2}", player->Guid, stars, points));
        AddCrowns(player->Guid, stars);
        results[player->Guid] = {player->Guid, points, stars, isWinner};
    }
    return results;
}

Json ScoringManager::Scoring::ToAnalyticsDictionary() const
{
    return Json::Map{{"client_user_id", Guid}, {"points", Points}, {"stars", Stars}, {"is_winner", IsWinner}};
}

// Players

Ref<PlayerData> ScoringManager::GetPlayerData(const std::string& guid) const { return MyNetworkManager::Instance()->GetPlayerData(guid); }

Ref<PlayerData> ScoringManager::GetPlayerData(int index) const
{
    if (index < 0 || index >= static_cast<int>(m_Players.size())) {
        D::GameError("No player info for player with index " + std::to_string(index));
        return nullptr;
    }
    if (!m_Players[index])
        D::GameError("Asking for nonexisting player data " + std::to_string(index));
    return m_Players[index];
}

int32_t ScoringManager::GetPoints(const std::string& guid) const
{
    const Ref<PlayerData> player = GetPlayerData(guid);
    return player ? player->PointsCount() : 0;
}

int32_t ScoringManager::GetMiniGamePoints(int playerIndex) const
{
    const Ref<PlayerData> player = GetPlayerData(playerIndex);
    return player ? player->PointsCount() - m_PointsAtStart[playerIndex] : 0;
}

// The indexes of the players that still exist, ordered by the value that `rank` returns.
template<class Rank>
static std::vector<int> Ordered(const std::vector<Ref<PlayerData>>& players, Rank rank)
{
    std::vector<int> order;
    for (size_t i = 0; i < players.size(); ++i)
        if (players[i])
            order.push_back(static_cast<int>(i));
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return rank(a) < rank(b); });
    return order;
}

std::vector<int> ScoringManager::OrderedPlayerIndexesByMinigameScore() const
{
    return Ordered(m_Players, [this](int index) { return GetMiniGamePoints(index); });
}

std::vector<std::string> ScoringManager::GetPlayersRankedByPoint() const
{
    std::vector<std::string> guids;
    for (const int index : Ordered(m_Players, [this](int index) { return -m_Players[index]->PointsCount(); }))
        guids.push_back(m_Players[index]->Guid);
    return guids;
}

bool ScoringManager::ReachSomePlayerPoints(int32_t points) const
{
    return std::any_of(m_Players.begin(), m_Players.end(),
                       [&](const Ref<PlayerData>& player) { return player && player->PointsCount() >= points; });
}

// Winners

std::vector<int> ScoringManager::GetWinningPlayerIndexes(const std::vector<Ref<PlayerData>>& players)
{
    const int32_t most = MostPoints(players);
    std::vector<int> winners;
    for (size_t i = 0; most > 0 && i < players.size(); ++i)
        if (players[i] && players[i]->PointsCount() == most)
            winners.push_back(static_cast<int>(i));
    return winners;
}

std::vector<Ref<ServerPlayer>> ScoringManager::GetWinningPlayers(const std::vector<Ref<ServerPlayer>>& players)
{
    std::vector<Ref<PlayerData>> records;
    for (const Ref<ServerPlayer>& player : players)
        records.push_back(player->playerData);
    std::vector<Ref<ServerPlayer>> winners;
    for (int index : GetWinningPlayerIndexes(records))
        winners.push_back(players[index]);
    return winners;
}

std::vector<std::string> ScoringManager::GetEndGameWinners(const std::vector<Ref<PlayerData>>& players)
{
    int32_t most = 0;
    for (const Ref<PlayerData>& player : players)
        if (player)
            most = std::max(most, player->StarsCount());
    std::vector<std::string> winners;
    for (const Ref<PlayerData>& player : players)
        if (player && player->StarsCount() == most)
            winners.push_back(player->Guid);
    return winners;
}

int32_t ScoringManager::GetPointsForTeam(EPlayerTeam team) const
{
    const auto found = teamScores.find(team);
    return found == teamScores.end() ? 0 : found->second;
}

std::vector<EPlayerTeam> ScoringManager::GetWinningTeams() const
{
    const EPlayerTeam winner = GetWinningTeam();
    return winner == EPlayerTeam::None ? std::vector{EPlayerTeam::One, EPlayerTeam::Two} : std::vector{winner};
}

EPlayerTeam ScoringManager::GetWinningTeam() const
{
    const int32_t one = GetPointsForTeam(EPlayerTeam::One), two = GetPointsForTeam(EPlayerTeam::Two);
    return one == two ? EPlayerTeam::None : one > two ? EPlayerTeam::One : EPlayerTeam::Two;
}

// Reset

void ScoringManager::ResetPlayerScore()
{
    for (const Ref<PlayerData>& player : m_Players)
        if (player)
            player->ResetLevelData();
    ResetTeamScores();
    StarsMultiplier = 1;
}

void ScoringManager::ResetTeamScores() { teamScores = {{EPlayerTeam::One, 0}, {EPlayerTeam::Two, 0}}; }

void ScoringManager::ResetPlayerData()
{
    ResetPlayerScore();
    for (const Ref<PlayerData>& player : m_Players)
        if (player) {
            player->SetStarsCount(0);
            player->SetStarsInLastLevel(0);
        }
}
