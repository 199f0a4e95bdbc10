#include "Ink.h"

namespace engine {
Ink Ink::Of(const TextLook* look, Color color, const Sight& sight, float size)
{
    Ink ink;
    ink.upper = ink.lower = color;
    if (!look)
        return ink;
    const Tones own = Tones::Of(color);
    if (look->isWhite)
        ink.upper = ink.lower = Color{1, 1, 1, color.a};
    else if (look->ownTone)
        ink.upper = own.light;
    ink.upper = ink.upper * look->upper;
    ink.lower = ink.lower * look->lower;
    ink.outline = look->ownTone ? look->isWhite ? own.deep : own.dark : sight.deepOutlines ? sight.surface.deep : sight.surface.dark;
    ink.outline.a = color.a;
    ink.outlineWidth = look->outline * size;
    ink.drop = sight.hasSurface ? 0 : look->drop * size; // only over what is open: on buttons and panels it looks like dirt
    ink.dropColor = look->ownTone ? Color{0, 0, 0, .35f * color.a} : ink.outline.WithAlpha(.7f * color.a);
    return ink;
}

bool Ink::Has(Layer layer) const
{
    switch (layer) {
    case Layer::Glow:
        return glow > 0;
    case Layer::Drop:
        return outlineWidth > 0 && drop > 0;
    case Layer::Outline:
        return outlineWidth > 0;
    default:
        return true;
    }
}

void Ink::Draw(Painter& painter, const Sight& sight, Layer layer, Face& face, uint32_t number, Vector2 at, float em, float grow) const
{
    const Letter& letter = face.LetterOf(number);
    if (letter.part.width == 0)
        return;
    Rect place{at.x + letter.box.x * em, at.y + letter.box.y * em, letter.box.width * em, letter.box.height * em};
    float fatter = grow;
    if (layer != Layer::Face)
        fatter += outlineWidth / em;
    if (layer == Layer::Drop)
        place.y -= drop;
    const float measure = LetterAtlas::emPixels / (2 * LetterAtlas::reach); // of the atlas, for an em
    const float edge = .5f - fatter * measure;
    if (layer == Layer::Glow) {
        const float soft = std::min(glow / em * measure, edge); // it ends where the letter's picture does
        return painter.Letter(sight, place, letter.part, edge - soft / 2, glowColor, glowColor, soft);
    }

    if (layer != Layer::Face) {
        const Color color = layer == Layer::Drop ? dropColor : outline;
        return painter.Letter(sight, place, letter.part, edge, color, color);
    }
    if (upper == lower)
        return painter.Letter(sight, place, letter.part, edge, lower, upper);
    const auto colorAt = [&](float y) { return Lerp(lower, upper, (y - at.y) / (.7f * em)); };
    painter.Letter(sight, place, letter.part, edge, colorAt(place.y), colorAt(place.y + place.height));
}
}
