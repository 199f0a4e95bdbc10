#pragma once
#include "BoardGameConfig.h"
#include "game/foundation/BRMonoBehaviour.h"

// Stores the state of a board game while minigames are played: the spaces, the players' positions, the games played and the faces rolled.
// The board's scene is created anew from it after each minigame. It also chooses the minigames and queues them.
class BoardGameManager : public BRGameObject {
public:
    using ETheDieFaces = BoardGameConfig::ETheDieFaces;
    using Players = std::vector<std::string>; // player identifiers
    using Games = std::vector<MiniGame>;

    static Ref<BoardGameManager> Instance() { return m_Instance; }

    void StartBoardGame(Ref<BoardGameConfig> boardConfig, bool isSurvival);
    Ref<BoardGameConfig> CurrentBoardConfig() const { return m_CurrentBoardConfig; } // the session's own copy
    bool IsFisrtStartOfBoardLevel() const { return m_IsFisrtStartOfBoardLevel; }     // no minigame has been queued yet

    // Positions
    Shared<BoardTile> GetBoardTileByIndex(int index) const;       // null outside the board
    int RefreshPlayerOnBoard(const std::string& guid, int index); // returns the new index, which is limited to the board
    int GetIndexForPlayer(const std::string& guid) const;         // 0 for unknown players
    Players GetPlayersOrderOnBoard(bool desc) const;              // players on the same space are sorted by stars, fewest first
    Players GetPlayersOnTile(int index) const;
    bool IsPlayerOnTile(const std::string& guid, int index) const;
    Players GetLastPlayers() const;
    Players GetAllLeadPlayers() const;
    std::string GetLeadPlayer() const;                                   // a random one of the players in the lead
    const Players& PlayersInFinish() const { return m_PlayersInFinish; } // in order of arrival, with one entry for each arrival

    // Whose turn it is
    const std::string& GetPlayerOnTurn() const { return m_PlayerOnTurn; }
    void ComputePlayerOnTurn(); // a random player among those in last place
    Shared<BoardTile> GetBoardTileForPlayerOnTurn() const { return GetBoardTileByIndex(GetIndexForPlayer(m_PlayerOnTurn)); }

    // Games
    void TopUpRandomMinigame(BoardTile& tile); // chooses the space's game when a player's turn ends there
    void PlayGameInBoardGame(BoardTile& tile); // queues its tutorial, the game and the board, and loads the first of them

    // The die
    void LogDieRoll(ETheme theme, ETheDieFaces face);
    float ChangeOfSpecialFace() const { return m_ChanceOfSpecialFace; }
    bool WasTheDiePlayed(ETheme theme) const;

    // The orangutan, on the board for one player
    int OrangutanPosition = -1; // −1: not on the board yet
    int OrangutanMoveAmount() const { return m_OrangutanMoveAmount; }
    // The orangutan only wakes up after the first minigame, and moves after each later one.
    bool OrangutanCanMoveInMellowind() const { return m_BoardGameHistory.size() > 1; }

    void OnCreate() override { m_Instance = this; }

private:
    struct BoardGameHistoryEvent { // a game that was played
        int BoardIndex = 0;
        EBoardTileType TileType = EBoardTileType::START;
        ECoreMechanic Mechanic = ECoreMechanic::UNIVERSAL;
        std::string LevelName;
        ETheme Theme = ETheme::UNIVERSAL;
    };
    struct TheDieHistory {
        int BoardIndex = 0;
        ETheme Theme = ETheme::UNIVERSAL;
        ETheDieFaces Face = ETheDieFaces::NONE;
        std::string PlayerGuid;
    };
    struct Place {
        std::string guid;
        int index = 0;
    };
    template<class Condition>
    Players PlayersWhere(Condition condition) const;

    void Reset();
    void EnterPlayers(bool isSurvival);

    // BoardGames.cpp
    void DealGames();
    void PrepareTile(BoardTile& tile);
    void GenerateValidGameForTile(BoardTile& tile);
    Games GetValidMinigamesForTile(const BoardTile& tile) const;
    Players GetMinigamesFromBoard(int start, int shift) const; // returns level names
    MiniGame GetRandomMinigame(const BoardTile& tile) const;
    void AddTutorialToFlow(const MiniGame& minigame) const;
    void SetupNextMinigameToFlow(const BoardTile& tile) const;
    void AddBoardGameToList(bool withoutRequestReady) const;
    void LogCurrentTile();

    static inline Ref<BoardGameManager> m_Instance;

    Ref<BoardGameConfig> m_CurrentBoardConfig;
    std::map<ECoreMechanic, Games> m_GamesByMechanic, m_GamesByMechanicStack; // all games, shuffled once; `Stack`: those not dealt yet
    std::vector<Place> m_CurrentTileIndexByPlayer;                            // in the order of joining
    std::string m_PlayerOnTurn;
    Players m_PlayersInFinish;
    bool m_IsFisrtStartOfBoardLevel = true;
    int m_OrangutanMoveAmount = 1; // spaces per turn
    std::vector<BoardGameHistoryEvent> m_BoardGameHistory;
    std::vector<TheDieHistory> m_TheDieHistory;
    float m_ChanceOfSpecialFace = .5f; // 0 to 1; kept from one board game to the next

    CLASS(BoardGameManager, BRGameObject)
};
