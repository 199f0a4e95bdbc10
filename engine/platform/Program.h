#pragma once
#include "engine/core/Maths.h"

namespace engine {
// The game as a program: its window, the loop around the frames, and its end.
struct Program {
    struct Options {
        bool isPhone = false;
        std::string title;
        std::string script;    // plays by itself, see Script.h
        Vector2 window{0};     // its size; 0: a sensible one for this screen
        bool isBeside = false; // television and phone share the screen
        bool fullScreen = false;
    };
    // Opens the window, calls `begin` once and runs frames until the game closes. Gives the exit code.
    static int Run(const Options& options, const std::function<void()>& begin);

    static inline std::string hostAddress; // phone: the television to join at once; empty: the player chooses
    static inline int port = 25100;
    static inline bool isPlayed = false; // television: somebody has come to play; until then the phones' page goes first

    static void Fail(const std::string& reason); // ends the program with a code other than 0, and says why
    static bool HasFailed();
};
}
