#pragma once
#include "Renderer.h"

namespace engine {
// Tracks which renderers any active camera sees. Also runs when nothing is drawn, because gameplay depends on it: a sling's arm stops
// rotating when it becomes invisible and restarts when it becomes visible.
struct Visibility {
    static void Update(); // call once per frame, after all objects have moved
    static std::span<Renderer* const> Renderers();
    static void SetVisible(Renderer& renderer, bool isVisible);
};
}
