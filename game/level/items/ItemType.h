#pragma once
#include <cstdint>

// What players can carry for a while. Numbers travel and are stored.
enum class ItemType : uint8_t {
    StickyScoreAddition, // the coconut: two points more each time
    StickyScorePerTime,
    StickyDoubleScoreType2, // three times the points
    StickyScorePhysicalDrop,
    Star,
    Undefined = 255
};

namespace ItemTypeExtensions {
inline bool IsCoconut(ItemType type) { return type == ItemType::StickyScoreAddition; }
}
