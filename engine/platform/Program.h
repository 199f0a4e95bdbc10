#pragma once
#include "engine/core/Maths.h"

namespace engine {
// The game as a program: its window, its frame loop and its exit.
struct Program {
    struct Options {
        bool isPhone = false;
        std::string title;
        std::string script;    // file with steps that play the game automatically, see Script.h
        Vector2 window{0};     // size; 0: a sensible one for this screen
        bool isBeside = false; // television and phone share the screen
        bool fullScreen = false;
    };
    // Opens the window, calls `begin` once and runs frames until the game closes. Returns the exit code.
    static int Run(const Options& options, const std::function<void()>& begin);

    static inline std::string hostAddress; // phone: address of the television to join immediately; empty: the player chooses one
    static inline int port = 25100;
    static inline bool hasPlayers = false; // television: a player has joined. Until then, building the phones' web page has priority

    static void Fail(const std::string& reason); // logs the reason and ends the program with an exit code other than 0
    static bool HasFailed();
};
}
