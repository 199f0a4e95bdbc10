#pragma once
#include "Maths.h"

namespace engine {
// Numbers that are the same for the same seed, on every machine.
struct Random {
    explicit Random(uint64_t seed = 0);

    int Range(int from, int below);    // `from` when there is nothing between
    float Range(float from, float to); // both ends included
    float Value() { return Range(0.f, 1.f); }
    Vector3 InSphere();
    Vector3 OnSphere();
    Quaternion Rotation();
    uint64_t Next();

    // Decides what happens in play. Particles, shuffles and the like have their own numbers, or one more of them would change the game.
    static Random game;
    static void Seed(uint64_t seed); // makes a whole run repeatable: host and phones need different seeds, or two phones are one player
    static uint64_t NewSeed();       // for numbers of one's own
    static std::string NewGuid();    // from the system, unless the run is seeded

private:
    uint64_t m_State;
};
}
