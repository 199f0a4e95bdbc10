#pragma once
#include "Rectangle.h"

namespace engine {
// Finds widgets, the objects with a Rectangle on a canvas, for scripts that play in place of a person. A widget's name is that of its
// object, the end of the object's path (Panel/Party), or the text of its label (text:Beach battle).
struct Widgets {
    static Ref<SceneObject> Find(std::string_view name);         // on the screen; of several, the one drawn last
    static bool IsVisible(std::string_view name);                // on the screen, not faded out, and inside the frame
    static Vector2 CenterOf(const SceneObject& widget);          // in pixels of the frame, y up
    static std::string WhyNotPressable(const std::string& name); // why a finger on its centre would not press it; empty if it would
};
}
