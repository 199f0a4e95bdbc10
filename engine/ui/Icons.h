#pragma once
#include "engine/render/Texture.h"
#include "Face.h"

namespace engine {
// A symbol from the icon font, sharp at every size. Files and code refer to it as "icon:star".
class Icon : public Sprite {
public:
    Face* face = nullptr;
    uint32_t number = 0;
};

struct Icons {
    static constexpr float middle = .375f;      // height of an icon's centre above the baseline, in ems
    static constexpr float inlineScale = 1.15f; // size within a text, relative to the letters
    static constexpr float grow = .006f;        // extra boldness, in ems

    static Ref<Icon> Find(std::string_view name); // by its name in the icon font ("star") or in the game ("jungle"); null if unknown
};
}
