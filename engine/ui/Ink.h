#pragma once
#include "Font.h"
#include "Painter.h"

namespace engine {
// How letters and icons come onto a surface: first what glows and what drops below, then all outlines, then all faces, or each letter's
// outline would cut into the one before.
struct Ink {
    Color upper, lower; // of the face, from the top of the capitals to their foot
    Color outline, dropColor;
    Color glowColor;
    float outlineWidth = 0, drop = 0, glow = 0; // canvas units

    static Ink Of(const TextLook* look, Color color, const Sight& sight, float size);

    enum class Layer { Glow, Drop, Outline, Face };
    static constexpr Layer AllLayers[] = {Layer::Glow, Layer::Drop, Layer::Outline, Layer::Face};
    bool Has(Layer layer) const;
    // `at` is where the letter stands, `em` its size there, `grow` how much fatter it is, in ems.
    void Draw(Painter& painter, const Sight& sight, Layer layer, Face& face, uint32_t number, Vector2 at, float em, float grow) const;
};
}
