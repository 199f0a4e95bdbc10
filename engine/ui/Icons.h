#pragma once
#include "engine/render/Texture.h"
#include "Face.h"

namespace engine {
// A picture that is sharp at every size: a sign from the icon font. Files and code call it "icon:star".
class Icon : public Sprite {
public:
    Face* face = nullptr;
    uint32_t number = 0;
};

struct Icons {
    static constexpr float middle = .375f;      // of the sign, above the line that letters stand on, in ems
    static constexpr float inlineScale = 1.15f; // within a text
    static constexpr float grow = .006f;        // fatter, in ems

    static Ref<Icon> Find(std::string_view name); // "star", or what the game calls it: "jungle"
};
}
