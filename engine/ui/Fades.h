#pragma once
#include "Canvas.h"
#include "engine/animation/Tween.h"
#include "Graphic.h"

namespace engine {
Tween FadeTo(WidgetGroup& target, float alpha, float seconds);
Tween ColorTo(Graphic& target, Color color, float seconds);
}
