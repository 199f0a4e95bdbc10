#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// How a level looks.
enum class ETheme : uint8_t {
    UNIVERSAL, // none
    JUNGLE,
    HAUNTED,
    ALIEN,
    PIRATE,
    WIZARD,
    TUTORIAL = 101, // the level is played as its mechanic's tutorial
    Experiment1 = 201,
    Experiment2,
    Experiment3,
    Experiment4,
    Experiment5,
    Experiment6,
    Experiment7,
    Experiment8
};

// The worlds that players choose from, in the order in which a pack looks for its games.
constexpr std::array gameThemes{ETheme::PIRATE, ETheme::ALIEN, ETheme::JUNGLE, ETheme::HAUNTED, ETheme::WIZARD};

enum class EGameMode : uint8_t { NONE, PRACTICE, NORMAL, HARD };

// What the phone's one button does. UNIVERSAL levels are no minigames: the hub and the board.
enum class ECoreMechanic : uint8_t { UNIVERSAL, GolfShooting, Rotate, Turn, Wobble, RunNJump, Swing, TugNTug };

enum class EDifficultyMode : uint8_t { NONE, EASY, NORMAL, HARD }; // of the board game for one

enum class ETutorialMode : int32_t { Off, Once /* in a run of the program */, On /* once in a session */ };

namespace EThemeExtensions {
std::string GetSuffix(ETheme theme);      // of scene names: "_jungle"; none for UNIVERSAL
std::string GetAudioPrefix(ETheme theme); // "JUNGLE"
bool IsGameTheme(ETheme theme);           // one for players to choose
std::string GetLocalizedName(ETheme theme);
// Names of sounds, effects and texts hold "Dummy" where the theme's name belongs.
std::string ReplaceDummyToTheme(ETheme theme, std::string dummyId);
}

// Scenes that are loaded by name. A level's name never contains "_": what follows it says for whom the scene is.
struct EssentialSceneNames {
    static constexpr std::string_view LoadScene = "LoadScene"; // the first of all
    static constexpr std::string_view SplashScreen = "SplashScreen";
    static constexpr std::string_view InitScene = "InitScene";
    static constexpr std::string_view Lobby = "Lobby";
    static constexpr std::string_view Wrap = "Wrap"; // the hub
    static constexpr std::string_view Board = "Board";
    static constexpr std::string_view TutLauncher = "TutLauncher";
    static constexpr std::string_view TutRotateMove = "TutRotateMove";
    static constexpr std::string_view TutWobble = "TutWobble";
    static constexpr std::string_view TutTugNTug = "TutTugNTug";
    static constexpr std::string_view TutSwing = "TutSwing";
    static constexpr std::string_view TutRunNJump = "TutRunNJump";
    static constexpr std::string_view ResultScreen = "ResultScreen";
    static constexpr std::string_view Empty = "Empty"; // throws every other scene away
    static constexpr std::string_view ServerSuffix = "_server";
    static constexpr std::string_view ClientSuffix = "_client";

    static std::string GetServerSceneName(std::string_view name) { return std::string(name).append(ServerSuffix); }
    static std::string GetClientSceneName(std::string_view name) { return std::string(name).append(ClientSuffix); }
    static std::string GetSceneNameWithoutSuffix(std::string_view name) { return std::string(name.substr(0, name.find('_'))); }
};
