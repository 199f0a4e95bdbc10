#pragma once
#include "Font.h"
#include "Painter.h"

namespace engine {
// How letters and icons come onto a surface: first what glows and what drops below, then all outlines, then all faces, or each letter's
// outline would cut into the one before.
struct Ink {
    Color upper, lower; // of the face, from the top of the capitals to their foot
    Color outline, dropColor, glowColor;
    float outlineWidth = 0, drop = 0, glow = 0; // canvas units

    static Ink Of(const TextLook* look, Color color, const Sight& sight, float size);

    struct Sign {
        const Letter* letter;
        Vector2 at;  // where it stands
        float em;    // its size
        float grow;  // how much fatter it is, in ems
        Color color; // of its face, instead of the ink's
        bool hasColor = false;
    };
    void Draw(Painter& painter, const Sight& sight, std::span<const Sign> signs) const;
};
}
