#pragma once
#include "BoardGameConfig.h"
#include "game/foundation/BRMonoBehaviour.h"

// Keeps a board session while the television goes from the board to a game and back: its spaces, who stands where, what was played and
// rolled. The board's scene is made anew from it each time. It also deals the games and queues them.
class BoardGameManager : public BRGameObject {
public:
    using ETheDieFaces = BoardGameConfig::ETheDieFaces;
    using Players = std::vector<std::string>; // by their identifiers
    using Games = std::vector<MiniGame>;

    static Ref<BoardGameManager> Instance() { return m_Instance; }

    void StartBoardGame(Ref<BoardGameConfig> boardConfig, bool isSurvival);
    Ref<BoardGameConfig> CurrentBoardConfig() const { return m_CurrentBoardConfig; } // the session's own copy
    bool IsFisrtStartOfBoardLevel() const { return m_IsFisrtStartOfBoardLevel; }     // no game has been queued yet

    // Where everybody stands
    Shared<BoardTile> GetBoardTileByIndex(int index) const;       // none beyond the last
    int RefreshPlayerOnBoard(const std::string& guid, int index); // returns where they stand now: never beyond the ends
    int GetIndexForPlayer(const std::string& guid) const;         // 0 for strangers
    Players GetPlayersOrderOnBoard(bool desc) const;              // who shares a space goes by stars, the fewest first
    Players GetPlayersOnTile(int index) const;
    bool IsPlayerOnTile(const std::string& guid, int index) const;
    Players GetLastPlayers() const;
    Players GetAllLeadPlayers() const;
    std::string GetLeadPlayer() const;                                   // one of them
    const Players& PlayersInFinish() const { return m_PlayersInFinish; } // in the order of arriving, and again at each arrival

    // Whose turn it is
    const std::string& GetPlayerOnTurn() const { return m_PlayerOnTurn; }
    void ComputePlayerOnTurn(); // one of the last
    Shared<BoardTile> GetBoardTileForPlayerOnTurn() const { return GetBoardTileByIndex(GetIndexForPlayer(m_PlayerOnTurn)); }

    // Games
    void TopUpRandomMinigame(BoardTile& tile); // when somebody lands there
    void PlayGameInBoardGame(BoardTile& tile); // with its lesson, and then the board again

    // The die
    void LogDieRoll(ETheme theme, ETheDieFaces face);
    float ChangeOfSpecialFace() const { return m_ChanceOfSpecialFace; }
    bool WasTheDiePlayed(ETheme theme) const;

    // The orangutan, of the board for one
    int OrangutanPosition = -1; // −1: not on the board yet
    int OrangutanMoveAmount() const { return m_OrangutanMoveAmount; }
    bool OrangutanCanMoveInMellowind() const { return m_BoardGameHistory.size() > 1; } // it sleeps until then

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
    Players GetMinigamesFromBoard(int start, int shift) const; // levels
    MiniGame GetRandomMinigame(const BoardTile& tile) const;
    void AddTutorialToFlow(const MiniGame& minigame) const;
    void SetupNextMinigameToFlow(const BoardTile& tile) const;
    void AddBoardGameToList(bool withoutRequestReady) const;
    void LogCurrentTile();

    static inline Ref<BoardGameManager> m_Instance;

    Ref<BoardGameConfig> m_CurrentBoardConfig;
    std::map<ECoreMechanic, Games> m_GamesByMechanic, m_GamesByMechanicStack; // shuffled once; what is left to be dealt
    std::vector<Place> m_CurrentTileIndexByPlayer;                            // in the order of joining
    std::string m_PlayerOnTurn;
    Players m_PlayersInFinish;
    bool m_IsFisrtStartOfBoardLevel = true;
    int m_OrangutanMoveAmount = 1; // spaces a turn
    std::vector<BoardGameHistoryEvent> m_BoardGameHistory;
    std::vector<TheDieHistory> m_TheDieHistory;
    float m_ChanceOfSpecialFace = .5f; // also from one board to the next

    CLASS(BoardGameManager, BRGameObject)
};
