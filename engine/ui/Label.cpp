#include "Label.h"
#include "Ink.h"

namespace engine {
REGISTER(Label, SetText)
REGISTER(PlainLabel)
REGISTER(RichLabel)

std::string Label::LogicalText() const { return isVisual ? FromVisualOrder(text, richText) : text; }

const Font& Label::FontToUse() const
{
    if (font)
        return *font;
    static const Ref<Font> usual = Fonts::Usual();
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
    const Vector2 area = transform().IsFlat() ? static_cast<Rectangle&>(transform()).Size() : Vector2(0);
    const PlacedText& placed = Placed(area);
    return {placed.size, placed.width, placed.height, placed.lines, placed.fits};
}

void Label::Draw(Painter& painter, const Sight& sight)
{
    if (text.empty() && !hasCaret)
        return;
    const PlacedText& placed = Placed(sight.area.Size());
    const Vector2 corner(sight.area.x, sight.area.y);
    if (hasCaret && std::fmod(Time::real, 1.) < .6) {
        const Vector2 at = corner + placed.end;
        const float width = placed.size * .08f;
        painter.Box(sight, {at.x, at.y - placed.size * .12f, width, placed.size * .94f}, -1, color, color);
    }
    Ink ink = Ink::Of(look.Get(), color, sight, placed.size);
    ink.glow = glow;
    ink.glowColor = glowColor.WithAlpha(glowColor.a * color.a);
    const ShapedText& shaped = m_Kept.shaped;
    static std::vector<Ink::Sign> signs;
    signs.clear();
    for (const PlacedText::Letter& at : placed.letters) {
        const ShapedText::Letter& letter = shaped.letters[at.index];
        const std::optional<Color>& own = m_Kept.markup.stretches[letter.stretch].style.color;
        signs.push_back({&letter.face->LetterOf(letter.number), corner + at.position, letter.scale * placed.size, letter.grow});
        if (own) {
            signs.back().color = own->WithAlpha(own->a * color.a);
            signs.back().hasColor = true;
        }
    }
    if (lastBelow)
        std::ranges::reverse(signs);
    ink.Draw(painter, sight, signs);
}
}
