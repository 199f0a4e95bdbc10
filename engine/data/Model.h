#pragma once
#include "Mesh.h"
#include "Shapes.h"
#include "Skeleton.h"

namespace engine {
// The parsed description of a model, from which MakeMesh creates the triangles.
struct Model {
    struct Group { // shapes with the same material and, if the model has bones, the same bone
        std::string material;
        int bone = -1;              // the shapes are in its local space; -1: the model has no bones
        bool isOnBothSides = false; // `bone` is the one on the right side; the one on the left gets the mirror image
        std::vector<Shape> shapes;
    };
    std::vector<Group> groups;
    Ref<Skeleton> skeleton;

    void MakeMesh(Mesh& mesh) const;
};

// Splits `props/Phone blue` into model and colour. The model's material `Case` is then replaced by `Case blue`, if that material exists.
struct ModelName {
    Ref<Mesh> mesh; // null: there is no such model
    std::string color;

    explicit ModelName(std::string_view words);
};
}
