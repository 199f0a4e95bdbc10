#pragma once
#include "engine/animation/Tween.h"

using namespace engine;

// Moves `who` to `place` in an arc. Halfway, it is `height` metres above its start.
Tween HopTo(Transform& who, Vector3 place, float height, float seconds);
