#include "BoardGameManager.h"
#include "engine/data/Resources.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"

REGISTER(BoardGameManager)

void BoardGameManager::Reset()
{
    m_CurrentBoardConfig = nullptr;
    m_IsFisrtStartOfBoardLevel = true;
    OrangutanPosition = -1;
    m_OrangutanMoveAmount = 1;
    m_PlayerOnTurn.clear();
    m_BoardGameHistory.clear();
    m_PlayersInFinish.clear();
    m_CurrentTileIndexByPlayer.clear();
    m_TheDieHistory.clear();
    m_GamesByMechanicStack.clear();
}

void BoardGameManager::StartBoardGame(Ref<BoardGameConfig> boardConfig, bool isSurvival)
{
    Reset();
    m_CurrentBoardConfig = Copy(boardConfig);
    m_OrangutanMoveAmount = m_CurrentBoardConfig->OrangutanStartingSpeed;
    DealGames();
    EnterPlayers(isSurvival);

    FlowManager::Instance()->ClearGamesToPlay();
    AddBoardGameToList(false);
    SceneLoader::Instance()->NeedsBoardGameIntroType = isSurvival ? 2 : 1;
    FlowManager::Instance()->LoadNextLevel();
}

// AI players are entered, too. In survival mode they have no piece and stay at the start.
void BoardGameManager::EnterPlayers(bool isSurvival)
{
    const std::vector<Ref<PlayerData>> players = MyNetworkManager::Instance()->GetIngamePlayers();
    for (const Ref<PlayerData>& player : players)
        m_CurrentTileIndexByPlayer.push_back({player->Guid, 0});
    if (!isSurvival || players.empty())
        return;
    const auto human = std::find_if(players.begin(), players.end(), [](const Ref<PlayerData>& player) { return !player->IsAI; });
    m_PlayerOnTurn = (human == players.end() ? players.front() : *human)->Guid;
}

// Positions

Shared<BoardTile> BoardGameManager::GetBoardTileByIndex(int index) const
{
    if (!m_CurrentBoardConfig || index < 0 || index >= static_cast<int>(m_CurrentBoardConfig->BoardTiles.size()))
        return nullptr;
    return m_CurrentBoardConfig->BoardTiles[index];
}

int BoardGameManager::RefreshPlayerOnBoard(const std::string& guid, int index)
{
    auto place = std::find_if(m_CurrentTileIndexByPlayer.begin(), m_CurrentTileIndexByPlayer.end(),
                              [&](const Place& one) { return one.guid == guid; });
    if (place == m_CurrentTileIndexByPlayer.end())
        place = m_CurrentTileIndexByPlayer.insert(place, {guid, 0});
    place->index = std::clamp(index, 0, static_cast<int>(m_CurrentBoardConfig->BoardTiles.size()) - 1);
    const BoardTile& tile = *GetBoardTileByIndex(place->index);
    if (tile.TileType == EBoardTileType::FINISH) {
        m_PlayersInFinish.push_back(guid);
        // The winner is decided, so don't pause for missing players any more.
        MyNetworkManager::Instance()->RemainingPlayerCountToPause = -1;
    }
    m_OrangutanMoveAmount += tile.SurvivalBobCheckpoint;
    return place->index;
}

int BoardGameManager::GetIndexForPlayer(const std::string& guid) const
{
    for (const Place& place : m_CurrentTileIndexByPlayer)
        if (place.guid == guid)
            return place.index;
    return 0;
}

template<class Condition>
BoardGameManager::Players BoardGameManager::PlayersWhere(Condition condition) const
{
    Players players;
    for (const Place& place : m_CurrentTileIndexByPlayer)
        if (condition(place.index))
            players.push_back(place.guid);
    return players;
}

BoardGameManager::Players BoardGameManager::GetPlayersOnTile(int index) const
{
    return PlayersWhere([=](int at) { return at == index; });
}

bool BoardGameManager::IsPlayerOnTile(const std::string& guid, int index) const { return Contains(GetPlayersOnTile(index), guid); }

BoardGameManager::Players BoardGameManager::GetLastPlayers() const
{
    int last = std::numeric_limits<int>::max();
    for (const Place& place : m_CurrentTileIndexByPlayer)
        last = std::min(last, place.index);
    return GetPlayersOnTile(last);
}

BoardGameManager::Players BoardGameManager::GetAllLeadPlayers() const
{
    int first = 0;
    for (const Place& place : m_CurrentTileIndexByPlayer)
        first = std::max(first, place.index);
    return GetPlayersOnTile(first);
}

std::string BoardGameManager::GetLeadPlayer() const { return RandomOf(GetAllLeadPlayers()); }
void BoardGameManager::ComputePlayerOnTurn() { m_PlayerOnTurn = RandomOf(GetLastPlayers()); }

BoardGameManager::Players BoardGameManager::GetPlayersOrderOnBoard(bool desc) const
{
    const auto starsOf = [](const std::string& guid) { return MyNetworkManager::Instance()->GetPlayerData(guid, true)->StarsCount(); };
    Players players = PlayersWhere([](int) { return true; });
    std::stable_sort(players.begin(), players.end(), [&](const std::string& one, const std::string& other) {
        const int at = GetIndexForPlayer(one), otherAt = GetIndexForPlayer(other);
        return at == otherAt ? starsOf(one) < starsOf(other) : desc ? at > otherAt : at < otherAt;
    });
    return players;
}

// The die

void BoardGameManager::LogDieRoll(ETheme theme, ETheDieFaces face)
{
    m_TheDieHistory.push_back({GetIndexForPlayer(m_PlayerOnTurn), theme, face, m_PlayerOnTurn});
    const BoardGameConfig::TheDieConfig die = m_CurrentBoardConfig->GetTheDieConfigForTheme(theme);
    m_ChanceOfSpecialFace =
        ETheDieFacesExtensions::IsFaceSpecial(face) ? die.ChanceOfSpecial : m_ChanceOfSpecialFace + die.ChanceOfSpecialIncrement;
}

bool BoardGameManager::WasTheDiePlayed(ETheme theme) const
{
    return std::any_of(m_TheDieHistory.begin(), m_TheDieHistory.end(), [=](const TheDieHistory& roll) { return roll.Theme == theme; });
}
