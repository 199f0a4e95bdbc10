#pragma once
#include "engine/data/Mesh.h"

namespace engine {
// A mesh as the graphics card has it.
struct MeshOnCard {
    unsigned array = 0, vertices = 0, triangles = 0;
    uint32_t version = 0, count = 0; // numbers in `triangles`
    bool isSkin = false;
    std::vector<uint32_t> furry; // of each part: how many numbers at its start belong to triangles on which fur can stand
};

// Copies meshes to the card when they are first drawn or were changed, and forgets those that are gone.
struct MeshStore {
    static const MeshOnCard& Get(Mesh& mesh);
    static void ForgetGone();
};
}
