#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// The world in which a level is set.
enum class ETheme : uint8_t {
    UNIVERSAL, // no particular world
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

// The worlds that players can choose. `GamesGenerator` puts one game from each into a pack, in this order.
constexpr std::array gameThemes{ETheme::PIRATE, ETheme::ALIEN, ETheme::JUNGLE, ETheme::HAUNTED, ETheme::WIZARD};

enum class EGameMode : uint8_t { NONE, PRACTICE, NORMAL, HARD };

// What the phone's only button does. UNIVERSAL is for levels that are not minigames: the hub and the board.
enum class ECoreMechanic : uint8_t { UNIVERSAL, GolfShooting, Rotate, Turn, Wobble, RunNJump, Swing, TugNTug };

enum class EDifficultyMode : uint8_t { NONE, EASY, NORMAL, HARD }; // of the board game for a single player

enum class ETutorialMode : int32_t { Off, Once /* in a run of the program */, On /* once in a session */ };

namespace EThemeExtensions {
std::string GetSuffix(ETheme theme);      // of scene names, such as "_jungle"; empty for UNIVERSAL
std::string GetAudioPrefix(ETheme theme); // "JUNGLE"
bool IsGameTheme(ETheme theme);           // players can choose it
std::string GetLocalizedName(ETheme theme);
// Replaces "Dummy" in the name of a sound, effect or text with the theme's name.
std::string ReplaceDummyToTheme(ETheme theme, std::string dummyId);
}

// Scenes that are loaded by name. A level's name never contains "_", because that begins the suffix for host or phone scenes.
struct EssentialSceneNames {
    static constexpr std::string_view LoadScene = "LoadScene"; // the program's first scene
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
    static constexpr std::string_view Empty = "Empty"; // loading it removes all other scenes
    static constexpr std::string_view ServerSuffix = "_server";
    static constexpr std::string_view ClientSuffix = "_client";

    static std::string GetServerSceneName(std::string_view name) { return std::string(name).append(ServerSuffix); }
    static std::string GetClientSceneName(std::string_view name) { return std::string(name).append(ClientSuffix); }
    static std::string GetSceneNameWithoutSuffix(std::string_view name) { return std::string(name.substr(0, name.find('_'))); }
};
