#pragma once
#include "engine/data/Registry.h"

namespace engine {
// Makes a pair of eyes blink: flattens its object for a moment every few seconds.
class Blinker : public Component {
public:
    float least = 3, most = 5; // seconds between two blinks
    Ref<SceneObject> lashes;   // shown while the eyes are closed; may be null

    void OnEnable() override;
    void OnDisable() override;

private:
    Routine Blink();
    void Open(bool open);

    CLASS(Blinker, Component, least, most, lashes)
};
}
