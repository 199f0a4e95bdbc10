#pragma once
#include "engine/render/Texture.h"
#include "game/foundation/ETheme.h"
#include "game/ui/host/MinigameHints.h"

class GameRules;

enum class EDifficulty : uint8_t { EASY, MEDIUM, HARD }; // of a game in one theme

struct ThemeSettings {
    ETheme Theme = ETheme::UNIVERSAL;
    EDifficulty Difficulty = EDifficulty::EASY;
    bool Disabled = false;                              // not offered
    bool VisibleOnClient = false;                       // listed on phones
    std::vector<MinigameHintConfig> LoadingScreenHints; // what is new in this theme; shown in addition to the game's own hints
    RECORD(Theme, Difficulty, Disabled, VisibleOnClient, LoadingScreenHints)
};

// The catalogue's entry for one level. Functions return copies. An empty one means that the level does not exist.
struct MiniGame {
    std::string displayName; // text key
    std::string levelName;
    ECoreMechanic coreMechanic = ECoreMechanic::UNIVERSAL;
    bool TapButton = false; // phones show "tap" instead of "hold"
    std::vector<ThemeSettings> availableThemes;
    bool disabled = false;
    Ref<Sprite> GameIcon;
    Color UIColor;
    bool VisibleOnClient = false;
    uint8_t OrderInGameList = 0; // on the phones
    std::string instructionVideo;
    bool IsTeamGame = false;
    uint8_t m_Id = 0;
    AudioList::Sounds InstructionVO = AudioList::Sounds::NONE; // played on the loading cover
    // Played during the level. Skipped once the minigame has been played for points since the program's start.
    AudioList::Sounds InGameInstructionVO = AudioList::Sounds::NONE;
    std::vector<MinigameHintConfig> LoadingScreenHints;
    Ref<GameRules> gameRules; // default: the rules with the level's name, if they exist

    bool IsValid() const { return !levelName.empty(); }
    uint8_t Id() const { return m_Id; }
    bool IsAnActualMinigame() const { return coreMechanic != ECoreMechanic::UNIVERSAL; }
    std::string GetThemedName(ETheme theme) const;
    std::string GoalKey() const { return "GEN_GAMEDESC_" + levelName; }
    std::vector<ThemeSettings> GetAllEnableThemes() const;
    std::vector<MinigameHintConfig> GetThemedHints(ETheme theme) const; // what is new in this theme
    bool IsOffered(ETheme theme) const;                                 // whether players may start it; phones can request anything

    RECORD(displayName, levelName, coreMechanic, TapButton, availableThemes, disabled, GameIcon, UIColor, VisibleOnClient, OrderInGameList,
           instructionVideo, InstructionVO, InGameInstructionVO, LoadingScreenHints, IsTeamGame, gameRules)
};

// What to leave out of a selection. These flags can be combined.
enum MiniGameFilter : int { NONE = 0, EXCLUDE_DISABLED = 1, EXCLUDE_TEAM_GAMES = 2, EXCLUDE_NON_A_GAME = 4, EXCLUDE_TUTORIAL = 8 };

// The catalogue of all levels. A level's index in it is its identifier, also in network messages. 255 means no level.
class EnabledGames : public Asset {
public:
    static constexpr uint8_t UnknownGame = 255;

    static Ref<EnabledGames> Instance(); // a copy that may be changed
    static void ReloadInstance();
    static Ref<EnabledGames> LoadDefaultRules(); // the unchanged original from the file
    static bool AreReady();

    const std::vector<MiniGame>& GamesToPlay() const { return m_gamesToPlay; }
    MiniGame GetMinigame(uint8_t id) const;
    MiniGame GetMinigame(std::string_view levelName) const { return GetMinigame(GetMinigameIndex(levelName)); }
    uint8_t GetMinigameIndex(std::string_view levelName) const;    // logs an error if the level is unknown
    MiniGame GetGameByLevelName(std::string_view levelName) const; // empty if the level is unknown
    std::vector<uint8_t> GetEnabledMinigamesIds();
    std::vector<MiniGame> GetAllMiniGames(int filter) const;
    std::vector<MiniGame> GetGamesByMechanic(ECoreMechanic mechanic, bool ignoreDisabled) const;
    void AddMiniGame(MiniGame minigame) { m_gamesToPlay.push_back(std::move(minigame)); }

    void OnLoad() override;

private:
    const MiniGame* Find(std::string_view levelName) const;

    static inline Ref<EnabledGames> m_Instance;

    std::vector<MiniGame> m_gamesToPlay;

    CLASS(EnabledGames, Asset, m_gamesToPlay)
};
