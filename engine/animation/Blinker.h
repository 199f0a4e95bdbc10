#pragma once
#include "engine/data/Registry.h"

namespace engine {
// A pair of eyes: flattens its object for a moment every few seconds.
class Blinker : public Component {
public:
    float least = 3, most = 5; // seconds between two

    void OnEnable() override;
    void OnDisable() override;

private:
    Routine Blink();

    CLASS(Blinker, Component, least, most)
};
}
