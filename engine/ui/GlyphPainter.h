#pragma once
#include "Font.h"
#include "Painter.h"

namespace engine {
// Draws letters and icons in layers: first all glows and drop shadows, then all outlines, then all faces. Otherwise each letter's outline
// would cut into the previous letter.
struct GlyphPainter {
    Color upper, lower; // of the face: a gradient from the top of the capitals to the baseline
    Color outline, dropColor, glowColor;
    float outlineWidth = 0, drop = 0, glow = 0; // canvas units

    static GlyphPainter Of(const TextLook* look, Color color, const DrawContext& context, float size);

    struct PlacedGlyph {
        const Glyph* source;
        Vector2 at;  // the glyph's origin on the baseline, relative to the pivot
        float em;    // size of an em, in canvas units
        float grow;  // extra boldness: moves the edge outwards, in ems
        Color color; // of the glyph's face if hasColor is set; otherwise `upper` and `lower` apply
        bool hasColor = false;
    };
    void Draw(Painter& painter, const DrawContext& context, std::span<const PlacedGlyph> glyphs) const;
};
}
