#pragma once
#include "Maths.h"

namespace engine {
// A random number generator. The same seed gives the same numbers on every machine.
struct Random {
    explicit Random(uint64_t seed = 0);

    int Range(int from, int below);    // excludes `below`; `from` when the range is empty
    float Range(float from, float to); // both ends included
    float Value() { return Range(0.f, 1.f); }
    Vector3 InSphere();
    Vector3 OnSphere();
    Quaternion Rotation();
    uint64_t Next();

    // For gameplay only. Particles, shuffles and the like have their own generators: otherwise one more particle would change the gameplay.
    static Random game;
    static Random cosmetic; // for what players only see or hear, such as the choice between several sounds
    // Makes a whole run repeatable. Host and phones need different seeds: two phones with the same GUID would count as one player.
    static void Seed(uint64_t seed);
    static uint64_t NewSeed();    // for a generator of your own
    static std::string NewGuid(); // random from the system, unless the run is seeded

private:
    uint64_t m_State;
};
}
