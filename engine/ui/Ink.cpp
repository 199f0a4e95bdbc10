#include "Ink.h"

namespace engine {
Ink Ink::Of(const TextLook* look, Color color, const Sight& sight, float size)
{
    Ink ink;
    ink.upper = ink.lower = color;
    if (!look)
        return ink;
    const Tones& tones = Tones::Of(look->ownTone ? color : sight.surface);
    if (look->isWhite)
        ink.upper = ink.lower = Color{1, 1, 1, color.a};
    else if (look->ownTone)
        ink.upper = tones.light;
    ink.upper = ink.upper * look->upper;
    ink.lower = ink.lower * look->lower;
    ink.outline = (look->ownTone ? look->isWhite : sight.deepOutlines) ? tones.deep : tones.dark;
    ink.outline.a = color.a;
    ink.outlineWidth = look->outline * size;
    ink.drop = sight.hasSurface ? 0 : look->drop * size; // no drop shadow on buttons and panels, where it looks like dirt
    ink.dropColor = look->ownTone ? Color{0, 0, 0, .35f * color.a} : ink.outline.WithAlpha(.7f * color.a);
    return ink;
}

static void Fill(Quad& quad, float edge, float soft, Color lower, Color upper, float alpha)
{
    quad.shape.x = edge;
    quad.shape.y = soft;
    quad.lower = lower;
    quad.upper = upper;
    quad.lower.a *= alpha;
    quad.upper.a *= alpha;
}

void Ink::Draw(Painter& painter, const Sight& sight, std::span<const Sign> signs) const
{
    static constexpr float measure = LetterAtlas::emPixels / (2 * LetterAtlas::reach); // change of the atlas's distance value per em

    struct Layer {
        Color color;
        float drop = 0, glow = 0;
    };
    Layer behind[3];
    size_t layers = 0;
    if (glow > 0)
        behind[layers++] = {glowColor, 0, glow};
    if (outlineWidth > 0 && drop > 0)
        behind[layers++] = {dropColor, drop, 0};
    if (outlineWidth > 0)
        behind[layers++] = {outline, 0, 0};

    const size_t count = signs.size();
    const std::span<Quad> quads = painter.Letters(sight, count * (layers + 1));
    for (size_t i = 0; i < count; ++i) {
        const Sign& sign = signs[i];
        const Rect& box = sign.letter->box;
        const float low = sign.at.y + box.y * sign.em, height = box.height * sign.em;
        Quad& face = quads[layers * count + i];
        sight.Place(face.corners, {sign.at.x + box.x * sign.em, low, box.width * sign.em, height});
        face.part = sign.letter->part;
        const float edge = .5f - sign.grow * measure;
        if (sign.hasColor || upper == lower) {
            const Color& color = sign.hasColor ? sign.color : lower;
            Fill(face, edge, 0, color, color, sight.alpha);
        } else {
            const float foot = (low - sign.at.y) / (.7f * sign.em), head = foot + height / (.7f * sign.em);
            Fill(face, edge, 0, Lerp(lower, upper, foot), Lerp(lower, upper, head), sight.alpha);
        }

        for (size_t l = 0; l < layers; ++l) {
            const Layer& layer = behind[l];
            Quad& quad = quads[l * count + i];
            quad.corners = face.corners;
            quad.part = face.part;
            if (layer.drop > 0)
                for (Vector3& corner : quad.corners)
                    corner -= sight.up * layer.drop;
            const float wider = edge - outlineWidth / sign.em * measure;
            const float soft = std::min(layer.glow / sign.em * measure, wider); // a glow must end within the letter's image
            Fill(quad, wider - soft / 2, soft, layer.color, layer.color, sight.alpha);
        }
    }
}
}
