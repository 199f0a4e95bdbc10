#pragma once
#include "engine/data/Bones.h"

namespace engine {
// Rotates a character's head towards the camera, as far as a neck allows, so that players see its face. The trunk can rotate too: spread
// arms are then beside the face instead of in front of it.
class HeadLookAt : public Component {
public:
    float sideways = 40, upwards = 16, downwards = 0; // maximum rotation of the head, degrees
    float trunk = 0;                                  // maximum rotation of the trunk from the hips up, degrees
    float tilt = 0;                                   // maximum tilt towards a shoulder to keep the face upright, degrees
    Ref<Transform> neck;                              // parent of the visible head, if that is not the animated bone
    Quaternion turned{1, 0, 0, 0};                    // extra world-space rotation with which `neck` is drawn

    void OnAfterFrame() override;

    CLASS(HeadLookAt, Component, sideways, upwards, downwards, trunk)
};
}
