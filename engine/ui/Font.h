#pragma once
#include "engine/data/Registry.h"
#include "Face.h"

namespace engine {
// A chain of font files. Each letter comes from the first file that contains it, so a player's name in another script is still shown.
class Font : public Asset {
public:
    struct Entry {
        std::string file;
        float grow = 0; // makes letters bolder and rounder; like the next two, a fraction of the font size
        float scale = 1, raise = 0;

        Face* face = nullptr;
        RECORD(file, grow, scale, raise)
    };
    std::vector<Entry> faces;
    float boldGrow = .02f; // added to `grow` for <b>

    void OnLoad() override;
    const Entry& EntryFor(char32_t character) const; // the first entry if no file contains the character

    CLASS(Font, Asset, faces, boldGrow)
};

struct Fonts {
    static inline std::string language = "en"; // decides upper case and line breaks. Localisation sets it
    static Ref<Font> Default();                // for labels without a font of their own
};

// Outline, drop shadow and colours of letters and icons. The outline's colour is derived from the surface behind it, so it always fits.
class TextLook : public Asset {
public:
    float outline = 0;    // width; like `drop`, a fraction of the font size
    float drop = 0;       // how far a second outline is shifted down, as a shadow
    bool ownTone = false; // derives the outline from the letters' colour, not the surface's: for text over the game
    Color upper, lower;   // gradient that multiplies the label's colour, from the top of the capitals to the baseline
    bool isWhite = false; // the face is white; the label's colour shows only in the outline, and only with ownTone

    CLASS(TextLook, Asset, outline, drop, ownTone, upper, lower, isWhite)
};
}
