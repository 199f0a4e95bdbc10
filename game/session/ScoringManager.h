#pragma once
#include "engine/data/Json.h"
#include "SceneLoader.h"

enum class EScoreType : int32_t { UNKNOWN, COLLECTIBLE, SCORE_FOR_PLACE };

class ServerPlayer;

struct OnPlayerGainedPointsEvent : BRBaseEvent { // asks for points
    std::string PlayerGuid;
    int32_t Addition = 0;
    bool OverridePoints = false; // it takes the place of what the player had
    int32_t RoundNumber = -1;
    EPlayerTeam Team = EPlayerTeam::None; // whose score follows the player's
    EScoreType ScoreType = EScoreType::UNKNOWN;
};
struct OnPlayerPointsChangedEvent : BRBaseEvent {
    std::string PlayerGuid;
    int32_t Points = 0; // all of them
};

// How many points of a level are worth how many stars, from few to many.
struct PointsPerStars {
    int32_t PointsPer1Star = 10, PointsPer2Stars = 20, PointsPer3Stars = 30;

    void Init() { m_PointPerStarsList = {PointsPer1Star, PointsPer2Stars, PointsPer3Stars}; }
    const std::vector<int32_t>& GetList() const { return m_PointPerStarsList; }

    RECORD(PointsPer1Star, PointsPer2Stars, PointsPer3Stars)

private:
    std::vector<int32_t> m_PointPerStarsList;
};

// Counts the points of the level that is played and turns them into stars at its end. Both are kept in the players' records.
class ScoringManager : public BRGameObject {
public:
    struct Scoring { // what a level brought a player
        std::string Guid;
        int32_t Points = 0, Stars = 0;
        bool IsWinner = false;
        Json ToAnalyticsDictionary() const;
    };
    using TeamScores = std::map<EPlayerTeam, int32_t>;

    static Ref<ScoringManager> Instance() { return m_Instance; }

    bool CanScore = true; // off between rounds: what still rolls then counts for nobody
    TeamScores teamScores{{EPlayerTeam::One, 0}, {EPlayerTeam::Two, 0}};
    bool IsTeamGame = false;
    int32_t StarsMultiplier = 1;

    bool AddPoints(const std::string& playerGuid, int32_t change, bool overridePoints); // false: nobody is called that
    void AddCrowns(const std::string& playerGuid, int32_t change);
    std::map<std::string, Scoring> ComputeResults(const std::vector<int32_t>& pointsPerOneStar); // gives the stars

    // The level's players, by their place in the order of joining
    Ref<PlayerData> GetPlayerData(int index) const;
    Ref<PlayerData> GetPlayerData(const std::string& guid) const; // of all players; none when nobody is called that
    int32_t GetPoints(const std::string& guid) const;
    int32_t GetMiniGamePoints(int playerIndex) const;             // since the level's start
    std::vector<int> OrderedPlayerIndexesByMinigameScore() const; // the lowest first
    std::vector<std::string> GetPlayersRankedByPoint() const;     // the highest first
    bool ReachSomePlayerPoints(int32_t points) const;

    // Ties give several winners, no points at all give none.
    static std::vector<Ref<ServerPlayer>> GetWinningPlayers(const std::vector<Ref<ServerPlayer>>& players);
    static std::vector<int> GetWinningPlayerIndexes(const std::vector<Ref<PlayerData>>& players);
    static std::vector<std::string> GetEndGameWinners(const std::vector<Ref<PlayerData>>& players); // by stars
    int32_t GetPointsForTeam(EPlayerTeam team) const;
    EPlayerTeam GetWinningTeam() const; // None: they are equal
    std::vector<EPlayerTeam> GetWinningTeams() const;

    void ResetPlayerScore();
    void ResetTeamScores();
    void ResetPlayerData(); // the stars too

    void OnCreate() override;

private:
    void OnPlayersInLevelReady(const OnPlayersInLevelReadyEvent& event);
    void OnPlayerGainedPoints(const OnPlayerGainedPointsEvent& event);

    static inline Ref<ScoringManager> m_Instance;

    std::vector<Ref<PlayerData>> m_Players;
    std::vector<int32_t> m_PointsAtStart;

    CLASS(ScoringManager, BRGameObject)
};
