#pragma once
#include "Rectangle.h"

namespace engine {
// Finds widgets for scripts that take a player's place: by their object's name, the end of its path (Panel/Party), or what players read on
// them (text:Beach battle).
struct Widgets {
    static Ref<SceneObject> Find(std::string_view name); // on the screen; of several the one that is drawn last
    static bool IsSeen(std::string_view name);           // … and neither faded away nor out of the picture
    static Vector2 MiddleOf(const SceneObject& widget);  // on the picture, y up
    static std::string WhyNot(const std::string& name);  // a finger in its middle would not press it; empty: it would
};
}
