#pragma once
#include "engine/data/Registry.h"

namespace engine {
// The family of one colour: whatever is drawn in it stays recognisable as one thing.
struct Tones {
    Color light, face, deep, dark;

    static const Tones& Of(Color face); // until the next call
};

// How a shape is made from one colour. Numbers are canvas units.
class Look : public Asset {
public:
    enum class Kind {
        Solid,    // light above, the colour itself below
        Line,     // only the edge, inside the area. Round ones fill like a clock
        Backdrop, // the colour to its dark, with rays behind what matters
    };
    Kind kind = Kind::Solid;
    bool isTrack = false;                      // an empty part: the colour's dark, see-through; of white a breath of white
    float radius = 0;                          // of the corners; −1: fully round
    float lip = 0;                             // the same shape in deep below; a press sinks the face towards it
    float gloss = 0;                           // of the upper part: its alpha
    float line = 0;                            // how wide a Line is
    float rim = 0;                             // white, on both sides of it
    float shadow = 0;                          // its alpha
    float shadowDrop = 0, shadowDropShare = 0; // down: units below the lip, and parts of the short side
    float shadowBlur = 0, shadowBlurShare = 0;
    bool deepOutlines = false; // what stands on it is outlined in deep, not in dark: on whatever can be pressed

    CLASS(Look, Asset, kind, isTrack, radius, lip, gloss, line, rim, shadow, shadowDrop, shadowDropShare, shadowBlur, shadowBlurShare,
          deepOutlines)
};
}
