#pragma once
#include "Font.h"
#include "Layout.h"
#include "Markup.h"

namespace engine {
// Letters chosen, joined and measured at a size of one em. From here on they are only multiplied.
struct ShapedText {
    struct Letter {
        Face* face;
        uint32_t number; // in the face
        Vector2 place;   // from the piece's beginning
        float scale;
        float grow;       // fatter, in ems
        uint16_t stretch; // of the markup: its colour
    };
    // What stays together in a line.
    struct Piece {
        uint32_t firstLetter, letterCount;
        float width;
        float height;  // of its line, in lines
        uint8_t level; // odd: runs from right to left
        bool isSpace, canBreakAfter, mustBreakAfter;
    };
    std::vector<Letter> letters;
    std::vector<Piece> pieces;
    bool rightToLeft = false;

    static ShapedText Of(const Markup& markup, const Font& font, bool rightToLeft, float spacing, const std::string& language);
};

// How letters fill a box.
struct TextBox {
    Vector2 size{0};
    float largest = 0, smallest = 0; // letters; the largest at which all fits is taken, the smallest even if it doesn't
    bool wrap = true;
    Align horizontal = Align::Center, vertical = Align::Center;
    bool operator==(const TextBox&) const = default;
};
struct PlacedText {
    struct Letter {
        uint32_t index;   // of the shaped one
        Vector2 position; // in the box, from its lower left corner
    };
    std::vector<Letter> letters;
    float size = 0;
    int lines = 0;
    float width = 0, height = 0; // of the widest line; of all lines
    bool fits = true;
    Vector2 end{0}; // where the next letter would stand

    static constexpr float lineHeight = 1.22f,
                           baseline = .26f; // of the size; the baseline above the line's lower edge: capitals stand centred

    static PlacedText Of(const ShapedText& text, const TextBox& box);
};
}
