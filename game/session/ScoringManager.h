#pragma once
#include "engine/data/Json.h"
#include "SceneLoader.h"

enum class EScoreType : int32_t { UNKNOWN, COLLECTIBLE, SCORE_FOR_PLACE };

class ServerPlayer;

struct OnPlayerGainedPointsEvent : BRBaseEvent { // asks `ScoringManager` to change a player's points
    std::string PlayerGuid;
    int32_t Addition = 0;
    bool OverridePoints = false; // `Addition` replaces the player's points
    int32_t RoundNumber = -1;
    EPlayerTeam Team = EPlayerTeam::None; // this team's score is set to the player's new points
    EScoreType ScoreType = EScoreType::UNKNOWN;
};
struct OnPlayerPointsChangedEvent : BRBaseEvent {
    std::string PlayerGuid;
    int32_t Points = 0; // the new total
};

// The points that a player needs in a level for 1, 2 and 3 stars, in ascending order.
struct PointsPerStars {
    int32_t PointsPer1Star = 10, PointsPer2Stars = 20, PointsPer3Stars = 30;

    void Init() { m_PointPerStarsList = {PointsPer1Star, PointsPer2Stars, PointsPer3Stars}; }
    const std::vector<int32_t>& GetList() const { return m_PointPerStarsList; }

    RECORD(PointsPer1Star, PointsPer2Stars, PointsPer3Stars)

private:
    std::vector<int32_t> m_PointPerStarsList;
};

// Counts the points of the current level and converts them into stars at its end. Both are stored in `PlayerData`.
class ScoringManager : public BRGameObject {
public:
    struct Scoring { // a player's result in a level
        std::string Guid;
        int32_t Points = 0, Stars = 0;
        bool IsWinner = false;
        Json ToAnalyticsDictionary() const;
    };
    using TeamScores = std::map<EPlayerTeam, int32_t>;

    static Ref<ScoringManager> Instance() { return m_Instance; }

    bool CanScore = true; // false between rounds: objects that still roll then give no points
    TeamScores teamScores{{EPlayerTeam::One, 0}, {EPlayerTeam::Two, 0}};
    bool IsTeamGame = false;
    int32_t StarsMultiplier = 1;

    bool AddPoints(const std::string& playerGuid, int32_t change, bool overridePoints); // false: there is no such player
    void AddCrowns(const std::string& playerGuid, int32_t change);
    std::map<std::string, Scoring> ComputeResults(const std::vector<int32_t>& pointsPerOneStar); // also gives the players their stars

    // The level's players. An index is the player's position in the order of joining
    Ref<PlayerData> GetPlayerData(int index) const;
    Ref<PlayerData> GetPlayerData(const std::string& guid) const; // searches all players; null if there is no such player
    int32_t GetPoints(const std::string& guid) const;
    int32_t GetMiniGamePoints(int playerIndex) const;             // since the level's start
    std::vector<int> OrderedPlayerIndexesByMinigameScore() const; // lowest score first
    std::vector<std::string> GetPlayersRankedByPoint() const;     // highest score first
    bool ReachSomePlayerPoints(int32_t points) const;

    // A tie has several winners. If nobody has any points, nobody wins.
    static std::vector<Ref<ServerPlayer>> GetWinningPlayers(const std::vector<Ref<ServerPlayer>>& players);
    static std::vector<int> GetWinningPlayerIndexes(const std::vector<Ref<PlayerData>>& players);
    static std::vector<std::string> GetEndGameWinners(const std::vector<Ref<PlayerData>>& players); // by stars; all win if nobody has any
    int32_t GetPointsForTeam(EPlayerTeam team) const;
    EPlayerTeam GetWinningTeam() const; // None: a tie
    std::vector<EPlayerTeam> GetWinningTeams() const;

    void ResetPlayerScore();
    void ResetTeamScores();
    void ResetPlayerData(); // also resets the stars

    void OnCreate() override;

private:
    void OnPlayersInLevelReady(const OnPlayersInLevelReadyEvent& event);
    void OnPlayerGainedPoints(const OnPlayerGainedPointsEvent& event);

    static inline Ref<ScoringManager> m_Instance;

    std::vector<Ref<PlayerData>> m_Players;
    std::vector<int32_t> m_PointsAtStart;

    CLASS(ScoringManager, BRGameObject)
};
