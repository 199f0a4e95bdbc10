#pragma once
#include "Registry.h"
#include "Skeleton.h"

namespace engine {
// The objects that stand for a skeleton's bones, for whoever moves them (animator, ragdoll) or follows them (the skin). They exist before
// any creation hook: the word `skeleton: ape` makes them below the object that has this component.
class Bones : public Component {
public:
    Ref<Skeleton> skeleton;
    std::vector<Ref<Transform>> bones; // in the skeleton's order

    Ref<Transform> Find(std::string_view bone) const; // none when there is no such bone
    void Make(Ref<Skeleton> from);                    // the objects, at rest

    CLASS(Bones, Component, skeleton, bones)
};
}
