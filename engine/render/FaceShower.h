#pragma once
#include "engine/data/Bones.h"

namespace engine {
// Turns a character's head towards the camera, as far as necks go, so that its face shows in play.
class FaceShower : public Component {
public:
    float sideways = 40, upwards = 16; // degrees at most

    void OnAfterFrame() override;

    CLASS(FaceShower, Component, sideways, upwards)
};
}
