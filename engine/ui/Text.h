#pragma once
#include "Font.h"
#include "Layout.h"
#include "Markup.h"

namespace engine {
// Text whose letters have been chosen, joined and measured at a size of one em. Other font sizes only scale the result.
struct ShapedText {
    struct Glyph {
        Face* face;
        uint32_t number;  // glyph index in the face
        Vector2 position; // relative to the start of its piece
        float scale;
        float grow;   // extra boldness, in ems
        uint16_t run; // index into Markup::runs, for its colour
    };
    // A run of letters that is never split across lines.
    struct Piece {
        uint32_t firstGlyph, glyphCount;
        float width;
        float height;  // relative to a normal line
        uint8_t level; // bidirectional level; odd: runs from right to left
        bool isSpace, canBreakAfter, mustBreakAfter;
    };
    std::vector<Glyph> glyphs;
    std::vector<Piece> pieces;
    bool rightToLeft = false;

    static ShapedText Of(const Markup& markup, const Font& font, bool rightToLeft, float spacing, const std::string& language);
};

// The box that text is placed in, and how the text fills it.
struct TextBox {
    Vector2 size{0};
    // Range of font sizes. The largest size at which all text fits is used, or `smallest` if none fits.
    float largest = 0, smallest = 0;
    bool wrap = true;
    Align horizontal = Align::Center, vertical = Align::Center;
    bool operator==(const TextBox&) const = default;
};
struct PlacedText {
    struct Glyph {
        uint32_t index;   // into ShapedText::glyphs
        Vector2 position; // in the box, from its lower left corner
    };
    std::vector<Glyph> glyphs;
    float size = 0;
    int lines = 0;
    float width = 0, height = 0; // width of the widest line; height of all lines
    bool fits = true;
    Vector2 end{0}; // position of the next letter, for the caret

    // Fractions of the font size. `baseline` is measured from the line's lower edge, and centres capitals vertically.
    static constexpr float lineHeight = 1.22f, baseline = .26f;

    static PlacedText Of(const ShapedText& text, const TextBox& box);
};
}
