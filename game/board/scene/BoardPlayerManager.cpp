#include "BoardAnnouncements.h"
#include "BoardDiceController.h"
#include "BoardPlayer.h"
#include "game/board/BoardGameManager.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/session/FlowManager.h"

REGISTER(BoardPlayerManager)

void BoardPlayerManager::OnCreate()
{
    InLevel::OnCreate();
    m_BoardSpaces = BoardSceneContext->object->AllInChildren<BoardSpace>(true);
    std::erase_if(m_BoardSpaces, [](const Ref<BoardSpace>& space) { return !space->BoardTile(); });
    std::stable_sort(m_BoardSpaces.begin(), m_BoardSpaces.end(),
                     [](const Ref<BoardSpace>& one, const Ref<BoardSpace>& other) { return one->BoardIndex() < other->BoardIndex(); });
    BREvents::AddListener(this, &BoardPlayerManager::OnDressed);
}

// In survival mode the player is alone against the orangutan, so remove the AI players.
void BoardPlayerManager::OnPlayersCreated()
{
    InLevel::OnPlayersCreated();
    if (FlowManager::Instance()->IsInSurvivalMode())
        for (const Ref<ServerPlayer>& player : std::vector(Players()))
            if (player->playerData->IsAI && player->Guid() != BoardGameManager::Instance()->GetPlayerOnTurn())
                DestroyPlayer(player);
}

void BoardPlayerManager::OnPlayersInitialized()
{
    InLevel::OnPlayersInitialized();
    ForEach<BoardPlayer>([](BoardPlayer& player) { player.InitPositionOnBoard(); });
}

void BoardPlayerManager::SpawnPlayerToPosition(const std::string& guid)
{
    if (PlayerCount() != 1)
        return InLevel::SpawnPlayerToPosition(guid);
    const Transform& start = PlayerSpawnManager->transform();
    Place(*GetPlayerFromGuid(guid), start.Position(), start.Rotation());
}

Ref<BoardSpace> BoardPlayerManager::GetBoardSpaceByIndex(int index) const
{
    return m_BoardSpaces.at(std::clamp(index, 0, static_cast<int>(m_BoardSpaces.size()) - 1));
}

Ref<BoardPlayer> BoardPlayerManager::OtherPieceOnSpace(const BoardPlayer& piece, const BoardSpace& space) const
{
    if (space.BoardIndex() != 0) // the start has room for all
        for (const std::string& guid : BoardGameManager::Instance()->GetPlayersOnTile(space.BoardIndex()))
            if (guid != piece.Guid() && HasPlayer(guid))
                return Piece(guid);
    return nullptr;
}

Ref<BoardPlayer> BoardPlayerManager::PlayerOnTurn() const { return m_PlayerOnTurn ? m_PlayerOnTurn : Players().at(0).As<BoardPlayer>(); }

void BoardPlayerManager::CrownLeader()
{
    const BoardGameManager::Players leaders = BoardGameManager::Instance()->GetAllLeadPlayers();
    const bool isAhead = leaders.size() == 1 && PlayerCount() > 1;
    ForEach<BoardPlayer>([&](BoardPlayer& player) { player.ShowLeads(isAhead && leaders.front() == player.Guid()); });
}

void BoardPlayerManager::RolligForPlayerOnTurn()
{
    m_PlayerOnTurn = Piece(BoardGameManager::Instance()->GetPlayerOnTurn());
    ForEach<BoardPlayer>([this](BoardPlayer& player) {
        player.ChangeState(m_PlayerOnTurn == &player ? BoardPlayer::EPlayerState::ROLL_DIE : BoardPlayer::EPlayerState::WAITING);
    });
    BREvents::Raise(TriggerAnnouncementEvent{.Type = EAnnouncementType::PLAYER_ROLL_THE_DIE,
                                             .Player = m_PlayerOnTurn,
                                             .Theme = BoardSceneContext->DiceController()->CurrentConfig().Theme});
}
