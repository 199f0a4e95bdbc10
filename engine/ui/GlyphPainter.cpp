#include "GlyphPainter.h"

namespace engine {
GlyphPainter GlyphPainter::Of(const TextLook* look, Color color, const DrawContext& context, float size)
{
    GlyphPainter painter;
    painter.upper = painter.lower = color;
    if (!look)
        return painter;
    const Tones& tones = Tones::Of(look->ownTone ? color : context.surface);
    if (look->isWhite)
        painter.upper = painter.lower = Color{1, 1, 1, color.a};
    else if (look->ownTone)
        painter.upper = tones.light;
    painter.upper = painter.upper * look->upper;
    painter.lower = painter.lower * look->lower;
    painter.outline = (look->ownTone ? look->isWhite : context.deepOutlines) ? tones.deep : tones.dark;
    painter.outline.a = color.a;
    painter.outlineWidth = look->outline * size;
    painter.drop = context.hasSurface ? 0 : look->drop * size; // no drop shadow on buttons and panels, where it looks like dirt
    painter.dropColor = look->ownTone ? Color{0, 0, 0, .35f * color.a} : painter.outline.WithAlpha(.7f * color.a);
    return painter;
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

void GlyphPainter::Draw(Painter& painter, const DrawContext& context, std::span<const PlacedGlyph> glyphs) const
{
    static constexpr float measure = GlyphAtlas::emPixels / (2 * GlyphAtlas::reach); // change of the atlas's distance value per em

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

    const size_t count = glyphs.size();
    const std::span<Quad> quads = painter.Glyphs(context, count * (layers + 1));
    for (size_t i = 0; i < count; ++i) {
        const PlacedGlyph& glyph = glyphs[i];
        const Rect& box = glyph.source->box;
        const float low = glyph.at.y + box.y * glyph.em, height = box.height * glyph.em;
        Quad& face = quads[layers * count + i];
        context.WriteCorners(face.corners, {glyph.at.x + box.x * glyph.em, low, box.width * glyph.em, height});
        face.part = glyph.source->part;
        const float edge = .5f - glyph.grow * measure;
        if (glyph.hasColor || upper == lower) {
            const Color& color = glyph.hasColor ? glyph.color : lower;
            Fill(face, edge, 0, color, color, context.alpha);
        } else {
            const float foot = (low - glyph.at.y) / (.7f * glyph.em), head = foot + height / (.7f * glyph.em);
            Fill(face, edge, 0, Lerp(lower, upper, foot), Lerp(lower, upper, head), context.alpha);
        }

        for (size_t l = 0; l < layers; ++l) {
            const Layer& layer = behind[l];
            Quad& quad = quads[l * count + i];
            quad.corners = face.corners;
            quad.part = face.part;
            if (layer.drop > 0)
                for (Vector3& corner : quad.corners)
                    corner -= context.up * layer.drop;
            const float wider = edge - outlineWidth / glyph.em * measure;
            const float soft = std::min(layer.glow / glyph.em * measure, wider); // a glow must end within the letter's image
            Fill(quad, wider - soft / 2, soft, layer.color, layer.color, context.alpha);
        }
    }
}
}
