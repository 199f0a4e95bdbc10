#pragma once
#include "engine/data/Registry.h"

namespace engine {
// Lighter and darker shades of one colour. An object drawn in these shades is still recognised as one object.
struct Tones {
    Color light, face, deep, dark;

    static const Tones& Of(Color face); // the reference is valid until the next call
};

// How a shape is drawn from a single colour. Lengths are in canvas units.
class Look : public Asset {
public:
    enum class Kind {
        Solid,    // gradient from `light` at the top to the colour itself at the bottom
        Line,     // only the outline, drawn inside the area. Round ones fill clockwise
        Backdrop, // gradient from the colour at the top to its `dark` at the bottom, with rays from Image::focus
    };
    Kind kind = Kind::Solid;
    bool isTrack = false; // the unfilled part of a bar: translucent `dark`, or faint white if the colour is white
    float radius = 0;     // of the corners; −1: fully round
    float lip = 0;        // height of the edge below the face, drawn in `deep`; pressing moves the face down over it
    float gloss = 0;      // alpha of the white highlight on the upper part
    float line = 0;       // width of a Line
    float rim = 0;        // width of the white rims on both sides of a round Line
    float shadow = 0;     // alpha of the shadow
    // Drop and blur are each a length plus a share of the shape's shorter side. The drop is measured down from the lip.
    float shadowDrop = 0, shadowDropShare = 0;
    float shadowBlur = 0, shadowBlurShare = 0;
    bool deepOutlines = false; // text and icons on it are outlined in `deep`, not `dark`: for everything that can be pressed

    CLASS(Look, Asset, kind, isTrack, radius, lip, gloss, line, rim, shadow, shadowDrop, shadowDropShare, shadowBlur, shadowBlurShare,
          deepOutlines)
};
}
