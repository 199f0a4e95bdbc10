#pragma once
#include "engine/core/Maths.h"

namespace engine {
// Text with its tags taken out, and what they ask for.
// <b> <color=#RRGGBB> (or with AA) <size=75%> <uppercase> <sprite="sheet" name="jungle">, in any letter case, Turkish upper case included.
// Unclosed ones run to the end; anything else in <> is text.
struct Markup {
    struct Style {
        float size = 1; // of the label's
        std::optional<Color> color;
        bool bold = false, upperCase = false;
        std::string sprite; // "jungle": stands for a single character
        bool operator==(const Style&) const = default;
    };
    struct Stretch {
        uint32_t begin; // in `text`
        Style style;
    };
    std::u16string text;
    std::vector<Stretch> stretches; // at least one, the first at 0

    // `language` ("tr") decides about upper case.
    static Markup Read(std::string_view text, bool hasTags, const std::string& language);
    static std::u16string Plain(std::string_view text); // damaged letters are replaced
};

// Reads text back that was made for a renderer without sense of direction: back to front, letters joined by form. Tags are whole in it.
std::string FromVisualOrder(std::string_view visual, bool hasTags);
}
