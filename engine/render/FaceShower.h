#pragma once
#include "engine/data/Bones.h"

namespace engine {
// Turns a character's head towards the camera, as far as necks go, so that its face shows in play. Its trunk may help: arms that are spread
// then stand beside the face, not before it.
class FaceShower : public Component {
public:
    float sideways = 40, upwards = 16, downwards = 0; // degrees at most
    float trunk = 0;                                  // … from the hips
    float tilt = 0;                                   // … to its shoulders, until its face is upright
    Ref<Transform> neck;                              // on which the head is seen, when that is not the animated one
    Quaternion turned{1, 0, 0, 0};                    // … and how that is seen turned

    void OnAfterFrame() override;

    CLASS(FaceShower, Component, sideways, upwards, downwards, trunk)
};
}
