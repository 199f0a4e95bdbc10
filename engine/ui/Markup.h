#pragma once
#include "engine/core/Maths.h"

namespace engine {
// Text without its tags, and the styles that the tags set.
// <b> <color=#RRGGBB> (or with AA) <size=75%> <uppercase> <sprite="sheet" name="jungle">, in any letter case, Turkish upper case included.
// Unclosed tags apply to the end; anything else in <> is plain text.
struct Markup {
    struct Style {
        float size = 1; // relative to the label's
        std::optional<Color> color;
        bool bold = false, upperCase = false;
        std::string sprite; // icon name, such as "jungle"; the icon is drawn in place of a single character
        bool operator==(const Style&) const = default;
    };
    struct Run {
        uint32_t begin; // index into `text`
        Style style;
    };
    std::u16string text;
    std::vector<Run> runs; // at least one; the first begins at 0

    // `language`, such as "tr", decides how letters are converted to upper case.
    static Markup Read(std::string_view text, bool hasTags, const std::string& language);
    static std::u16string Plain(std::string_view text); // from UTF-8; replaces invalid characters
};

// Restores the reading order of text prepared for a renderer without right-to-left support: characters are reversed, and Arabic letters
// replaced by their joined forms. Tags in it are not reversed.
std::string FromVisualOrder(std::string_view visual, bool hasTags);
}
