#pragma once
#include "engine/data/Registry.h"
#include "Face.h"

namespace engine {
// A style of writing: a chain of font files. Each letter comes from the first that has it, so a player's name in another script still
// shows.
class Font : public Asset {
public:
    struct Link {
        std::string file;
        float grow = 0; // fatter and rounder; this and what follows in parts of the size
        float scale = 1, raise = 0;

        Face* face = nullptr;
        RECORD(file, grow, scale, raise)
    };
    std::vector<Link> faces;
    float boldGrow = .02f; // more, for <b>

    void OnLoad() override;
    const Link& LinkFor(char32_t character) const; // the first one when none has it

    CLASS(Font, Asset, faces, boldGrow)
};

struct Fonts {
    static inline std::string language = "en"; // of upper case and line breaks. Localisation sets it
    static Ref<Font> Usual();                  // of labels that name none
};

// How letters and icons are dressed. Colours come from the surface that they stand on, so they always fit.
class TextLook : public Asset {
public:
    float outline = 0;    // this and the next in parts of the size
    float drop = 0;       // how far a second outline hangs below
    bool ownTone = false; // the outline is of the letters' colour, not of the surface's: over the game
    Color upper, lower;   // multiply the label's colour, from the top of the capitals to their foot
    bool isWhite = false; // the face is white, and the label's colour shows in the outline alone

    CLASS(TextLook, Asset, outline, drop, ownTone, upper, lower, isWhite)
};
}
