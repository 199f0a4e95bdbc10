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

// `props/Phone blue`: the model, and what its materials add to their names where there is such a material, as in `Case blue`.
struct ModelName {
    Ref<Mesh> mesh; // none: there is no such model
    std::string color;

    explicit ModelName(std::string_view words);
};
}
