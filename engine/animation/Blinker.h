#pragma once
#include "engine/data/Registry.h"

namespace engine {
// A pair of eyes: flattens its object for a moment every few seconds.
class Blinker : public Component {
public:
    float least = 3, most = 5; // seconds between two
    Ref<SceneObject> lashes;   // shown meanwhile, if there are any

    void OnEnable() override;
    void OnDisable() override;

private:
    Routine Blink();
    void Open(bool open);

    CLASS(Blinker, Component, least, most, lashes)
};
}
