#include "Label.h"
#include "GlyphPainter.h"

namespace engine {
REGISTER(Label, SetText)
REGISTER(PlainLabel)
REGISTER(RichLabel)

std::string Label::LogicalText() const { return isVisual ? FromVisualOrder(text, richText) : text; }

const Font& Label::FontToUse() const
{
    if (font)
        return *font;
    static const Ref<Font> usual = Fonts::Default();
    return *usual;
}

const PlacedText& Label::Placed(Vector2 area) const
{
    const Font& used = FontToUse();
    Shaping& last = m_Kept.shapedFor;
    const bool isSame = last.font == &used && last.text == text && last.isVisual == isVisual && last.richText == richText &&
                        last.rightToLeft == rightToLeft && last.spacing == characterSpacing && last.language == Fonts::language;
    if (!isSame) {
        last = {text, Fonts::language, &used, isVisual, richText, rightToLeft, characterSpacing};
        m_Kept.markup = Markup::Read(isVisual ? LogicalText() : text, richText, Fonts::language);
        m_Kept.shaped = ShapedText::Of(m_Kept.markup, used, rightToLeft, characterSpacing / 100, Fonts::language);
    }
    const TextBox box{area, autoSize ? maxSize : size, autoSize ? minSize : size, wrap, horizontal, vertical};
    if (!isSame || !(box == m_Kept.placedFor)) {
        m_Kept.placedFor = box;
        m_Kept.placed = PlacedText::Of(m_Kept.shaped, box);
    }
    return m_Kept.placed;
}

Label::Measure Label::Measured() const
{
    const Vector2 area = transform().IsRectangle() ? static_cast<Rectangle&>(transform()).Size() : Vector2(0);
    const PlacedText& placed = Placed(area);
    return {placed.size, placed.width, placed.height, placed.lines, placed.fits};
}

void Label::Draw(Painter& painter, const DrawContext& context)
{
    if (text.empty() && !hasCaret)
        return;
    const PlacedText& placed = Placed(context.area.Size());
    const Vector2 corner(context.area.x, context.area.y);
    if (hasCaret && std::fmod(Time::real, 1.) < .6) {
        const Vector2 at = corner + placed.end;
        const float width = placed.size * .08f;
        painter.Box(context, {at.x, at.y - placed.size * .12f, width, placed.size * .94f}, -1, color, color);
    }
    GlyphPainter glyphPainter = GlyphPainter::Of(look.Get(), color, context, placed.size);
    glyphPainter.glow = glow;
    glyphPainter.glowColor = glowColor.WithAlpha(glowColor.a * color.a);
    const ShapedText& shaped = m_Kept.shaped;
    static std::vector<GlyphPainter::PlacedGlyph> glyphs;
    glyphs.clear();
    for (const PlacedText::Glyph& at : placed.glyphs) {
        const ShapedText::Glyph& letter = shaped.glyphs[at.index];
        const std::optional<Color>& own = m_Kept.markup.runs[letter.run].style.color;
        glyphs.push_back({&letter.face->GlyphAt(letter.number), corner + at.position, letter.scale * placed.size, letter.grow});
        if (own) {
            glyphs.back().color = own->WithAlpha(own->a * color.a);
            glyphs.back().hasColor = true;
        }
    }
    if (firstOnTop)
        std::ranges::reverse(glyphs);
    glyphPainter.Draw(painter, context, glyphs);
}
}
