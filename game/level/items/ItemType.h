#pragma once
#include <cstdint>

// Items that players can carry for a while. The values are sent over the network and stored, so don't change them.
enum class ItemType : uint8_t {
    StickyScoreAddition, // the coconut: adds two points to each score
    StickyScorePerTime,
    StickyDoubleScoreType2, // triples the points
    StickyScorePhysicalDrop,
    Star,
    Undefined = 255
};

namespace ItemTypeExtensions {
inline bool IsCoconut(ItemType type) { return type == ItemType::StickyScoreAddition; }
}
