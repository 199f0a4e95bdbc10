#pragma once
#include "engine/animation/Tween.h"

using namespace engine;

// In an arc, which half-way is so many metres above where it began.
Tween HopTo(Transform& who, Vector3 place, float height, float seconds);
