#pragma once
#include "engine/render/Texture.h"
#include "game/foundation/ETheme.h"
#include "game/ui/host/MinigameHints.h"

class GameRules;

enum class EDifficulty : uint8_t { EASY, MEDIUM, HARD }; // of one theme of a game

struct ThemeSettings {
    ETheme Theme = ETheme::UNIVERSAL;
    EDifficulty Difficulty = EDifficulty::EASY;
    bool Disabled = false;                              // not offered
    bool VisibleOnClient = false;                       // in the phones' lists
    std::vector<MinigameHintConfig> LoadingScreenHints; // what is new in this world, beside the game's own
    RECORD(Theme, Difficulty, Disabled, VisibleOnClient, LoadingScreenHints)
};

// What the game knows of one level. Handed out as copies; an empty one stands for a level that does not exist.
struct MiniGame {
    std::string displayName; // text key
    std::string levelName;
    ECoreMechanic coreMechanic = ECoreMechanic::UNIVERSAL;
    bool TapButton = false; // the phones say "tap" and not "hold"
    std::vector<ThemeSettings> availableThemes;
    bool disabled = false;
    Ref<Sprite> GameIcon;
    Color UIColor;
    bool VisibleOnClient = false;
    uint8_t OrderInGameList = 0; // on the phones
    std::string instructionVideo;
    bool IsTeamGame = false;
    uint8_t m_Id = 0;
    AudioList::Sounds InstructionVO = AudioList::Sounds::NONE;       // on the loading cover
    AudioList::Sounds InGameInstructionVO = AudioList::Sounds::NONE; // when it is played for the first time in a session
    std::vector<MinigameHintConfig> LoadingScreenHints;
    Ref<GameRules> gameRules; // those with the level's name, if there are any

    bool IsValid() const { return !levelName.empty(); }
    uint8_t Id() const { return m_Id; }
    bool IsAnActualMinigame() const { return coreMechanic != ECoreMechanic::UNIVERSAL; }
    std::string GetThemedName(ETheme theme) const;
    std::string GoalKey() const { return "GEN_GAMEDESC_" + levelName; }
    std::vector<ThemeSettings> GetAllEnableThemes() const;
    std::vector<MinigameHintConfig> GetThemedHints(ETheme theme) const; // what is new in this world
    bool IsOffered(ETheme theme) const;                                 // to players, who may name anything

    RECORD(displayName, levelName, coreMechanic, TapButton, availableThemes, disabled, GameIcon, UIColor, VisibleOnClient, OrderInGameList,
           instructionVideo, InstructionVO, InGameInstructionVO, LoadingScreenHints, IsTeamGame, gameRules)
};

// What to leave out of a selection; to be combined.
enum MiniGameFilter : int { NONE = 0, EXCLUDE_DISABLED = 1, EXCLUDE_TEAM_GAMES = 2, EXCLUDE_NON_A_GAME = 4, EXCLUDE_TUTORIAL = 8 };

// The catalogue: every level that the game knows. A level's place in it is its identifier, in messages too; 255 is none.
class EnabledGames : public Asset {
public:
    static constexpr uint8_t UnknownGame = 255;

    static Ref<EnabledGames> Instance(); // a copy that may be changed
    static void ReloadInstance();
    static Ref<EnabledGames> LoadDefaultRules(); // what the file says
    static bool AreReady();

    const std::vector<MiniGame>& GamesToPlay() const { return m_gamesToPlay; }
    MiniGame GetMinigame(uint8_t id) const;
    MiniGame GetMinigame(std::string_view levelName) const { return GetMinigame(GetMinigameIndex(levelName)); }
    uint8_t GetMinigameIndex(std::string_view levelName) const;    // an unknown level is an error
    MiniGame GetGameByLevelName(std::string_view levelName) const; // … and here it is not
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
