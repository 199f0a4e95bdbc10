#include "Look.h"
#include "engine/data/AssetFolder.h"

namespace engine {
REGISTER(Look)

static const AssetFolder<Look> looks("looks");

static Color Each(Color color, float (*change)(float)) { return {change(color.r), change(color.g), change(color.b), color.a}; }

static Tones MakeTones(Color face)
{
    Tones tones;
    tones.face = face;
    // Nearly white faces, such as paper, brighten to pure white.
    tones.light = std::min({face.r, face.g, face.b}) > .85f ? Color{1, 1, 1, face.a}
                                                            : Each(face, [](float x) { return x + .5f * (1 - x) * std::sqrt(x); });
    tones.deep = Each(face, [](float x) { return .8f * std::pow(x, 1.6f); });
    tones.dark = Each(face, [](float x) { return .55f * x * x; });
    return tones;
}

const Tones& Tones::Of(Color face)
{
    static Tones last = MakeTones(face); // cached, because a button and the elements on it need the same tones in a row
    if (!(last.face == face))
        last = MakeTones(face);
    return last;
}
}
