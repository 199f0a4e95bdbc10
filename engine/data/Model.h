#pragma once
#include "Mesh.h"
#include "Shapes.h"
#include "Skeleton.h"

namespace engine {
// What a model's file says, before any triangle is made.
struct Model {
    struct Group { // shapes of one material, and under one bone when the model has bones
        std::string material;
        int bone = -1; // on the right side or in the middle; then the numbers are in its frame, x outwards
        bool isOnBothSides = false;
        std::vector<Shape> shapes;
    };
    std::vector<Group> groups;
    Ref<Skeleton> skeleton;

    void MakeMesh(Mesh& mesh) const;
};
}
