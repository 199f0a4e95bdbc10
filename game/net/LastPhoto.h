#pragma once
#include "engine/core/Standard.h"

// A phone keeps its player's photo, and offers it to the next television.
struct LastPhoto {
    static std::vector<uint8_t> Load(); // JPEG; empty when there is none
    static void Save(const std::vector<uint8_t>& photo);
};
