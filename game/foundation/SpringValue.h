#pragma once
#include "engine/core/Standard.h"

// A number on a spring, for things that squash, lean or give way: change `speed`, and `value` swings back by itself.
struct SpringValue {
    float stiffness, damping; // with 200 and 12, it swings back and forth once in half a second, and is then almost at rest
    float value = 0, speed = 0;

    void Advance(float deltaTime, float target = 0)
    {
        constexpr float fineStep = 1 / 240.f; // one step per frame would make stiff springs unstable
        for (float left = std::min(deltaTime, .1f); left > 0; left -= fineStep) {
            const float step = std::min(left, fineStep);
            speed += ((target - value) * stiffness - speed * damping) * step;
            value += speed * step;
        }
    }
};
