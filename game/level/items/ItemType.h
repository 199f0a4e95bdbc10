#pragma once
#include <cstdint>

// Items that players can carry for a while. The values are sent over the network and stored, so don't change them.
enum class ItemType : uint8_t {
    StickyScoreAddition,    // the coconut in Basket and Jumper: adds two points to each score
    StickyScorePerTime,     // scores as long as it is carried: the coconut in RunJump, and the beehive in SwHunter, which costs points
    StickyDoubleScoreType2, // triples the points, despite its name
    StickyScorePhysicalDrop,
    Star,
    Undefined = 255
};

namespace ItemTypeExtensions {
inline bool IsCoconut(ItemType type) { return type == ItemType::StickyScoreAddition; }
}
