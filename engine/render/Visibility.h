#pragma once
#include "Renderer.h"

namespace engine {
// Which renderers any active camera sees. Goes on when nothing is drawn: a sling's arm stops turning unseen and starts itself again.
struct Visibility {
    static void Update(); // once a frame, when all have moved
    static std::span<Renderer* const> Renderers();
    static void Tell(Renderer& renderer, bool isVisible);
};
}
