#pragma once
#include "Registry.h"
#include "Skeleton.h"

namespace engine {
// The scene objects of a skeleton's bones. The animator and the ragdoll move them, and the skin follows them. They exist before any
// creation hook runs: the keyword `skeleton: ape` creates them below the object that has this component.
class Bones : public Component {
public:
    Ref<Skeleton> skeleton;
    std::vector<Ref<Transform>> bones; // in the skeleton's order

    Ref<Transform> Find(std::string_view bone) const; // null when there is no such bone
    void Make(Ref<Skeleton> from);                    // creates the objects in the rest pose

    CLASS(Bones, Component, skeleton, bones)
};
}
