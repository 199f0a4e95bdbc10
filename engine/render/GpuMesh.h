#pragma once
#include "engine/data/Mesh.h"

namespace engine {
// A mesh on the GPU.
struct GpuMesh {
    unsigned array = 0, vertices = 0, triangles = 0;
    uint32_t version = 0, count = 0; // count: number of indices in `triangles`
    bool isSkin = false;
    std::vector<uint32_t> furry; // for each part: how many of its first indices belong to triangles that can have fur
};

// Uploads meshes to the GPU when they are first drawn or have changed, and frees those that were destroyed.
struct GpuMeshes {
    static const GpuMesh& Get(Mesh& mesh);
    static void FreeDestroyed();
};
}
