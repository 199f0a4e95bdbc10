#pragma once
#include "Standard.h"

namespace engine {
// Number of a layer: a named group of objects. Cameras and collisions select objects by layer. Throws on an unknown name.
int Layer(std::string_view name);
std::string_view LayerName(int layer);

// A set of layers.
struct LayerMask {
    uint32_t bits = 0;

    static LayerMask Of(std::initializer_list<std::string_view> names);
    bool Has(int layer) const { return bits >> layer & 1; }
    bool operator==(const LayerMask&) const = default;
};
constexpr LayerMask AllLayers{~0u};
}
