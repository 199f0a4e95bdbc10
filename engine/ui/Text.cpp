#include "Text.h"
#include "Icons.h"
#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/utf16.h>

namespace engine {
namespace {
// Keeps one iterator per language, because opening one takes far longer than breaking a text.
UBreakIterator* LineBreaks(const std::string& language)
{
    static auto& iterators = *new std::map<std::string, UBreakIterator*>;
    const auto [at, isNew] = iterators.try_emplace(language, nullptr);
    if (isNew) {
        UErrorCode error = U_ZERO_ERROR;
        // The default rules for Japanese break lines inside words and before small kana.
        at->second = ubrk_open(UBRK_LINE, language.starts_with("ja") ? "ja@lw=phrase" : language.c_str(), nullptr, 0, &error);
    }
    return at->second;
}

// The direction of each character: odd levels run from right to left.
const UBiDiLevel* Levels(std::u16string text, bool rightToLeft)
{
    // Keep a sign before its number: otherwise "+3" would become "3+" in right-to-left text.
    for (size_t i = 0; i + 1 < text.size(); ++i)
        if ((text[i] == '+' || text[i] == '-') && u_isdigit(text[i + 1]) && (i == 0 || u_isspace(text[i - 1])))
            text[i] = text[i + 1];
    static UBiDi* const bidi = ubidi_open();
    UErrorCode error = U_ZERO_ERROR;
    ubidi_setPara(bidi, text.data(), text.size(), rightToLeft ? 1 : 0, nullptr, &error);
    return ubidi_getLevels(bidi, &error);
}

enum Cut : uint8_t { Together, Here = 1, CanBreak = 2, MustBreak = 4 };

// For each position between two characters: whether a line can or must break there.
std::vector<uint8_t> Cuts(const std::u16string& text, const std::string& language)
{
    std::vector<uint8_t> cuts(text.size() + 1, Together);
    UErrorCode error = U_ZERO_ERROR;
    if (UBreakIterator* breaks = LineBreaks(language)) {
        ubrk_setText(breaks, text.data(), text.size(), &error);
        ubrk_first(breaks);
        for (int32_t at = ubrk_next(breaks); at != UBRK_DONE; at = ubrk_next(breaks))
            cuts[at] = ubrk_getRuleStatus(breaks) >= UBRK_LINE_HARD && ubrk_getRuleStatus(breaks) < UBRK_LINE_HARD_LIMIT &&
                               (at < static_cast<int32_t>(text.size()) || text[at - 1] == '\n')
                           ? Here | CanBreak | MustBreak
                           : Here | CanBreak;
    }
    return cuts;
}

// Shapes a stretch of equally styled text, with the text around it as context: Arabic letters join even where the colour changes.
class Shaper {
public:
    Shaper(const std::u16string& text, const std::string& language, ShapedText& out) : m_Text(text), m_Out(out)
    {
        m_Language = hb_language_from_string(language.c_str(), -1);
    }

    void Shape(uint32_t begin, uint32_t end, const Font::Entry& entry, const Markup::Style& style, uint16_t run, bool isBackwards,
               float spacing, float grow)
    {
        static hb_buffer_t* const buffer = hb_buffer_create();
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf16(buffer, reinterpret_cast<const uint16_t*>(m_Text.data()), m_Text.size(), begin, end - begin);
        hb_buffer_set_language(buffer, m_Language);
        hb_buffer_guess_segment_properties(buffer);
        hb_buffer_set_direction(buffer, isBackwards ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        const bool joins = hb_buffer_get_script(buffer) == HB_SCRIPT_ARABIC;
        hb_shape(entry.face->shaping, buffer, nullptr, 0);

        unsigned count = 0;
        const hb_glyph_info_t* letters = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
        const float scale = entry.scale * style.size, unit = scale / 1000;
        ShapedText::Piece& piece = m_Out.pieces.back();
        for (unsigned i = 0; i < count; ++i) {
            if (!piece.isSpace)
                m_Out.glyphs.push_back({entry.face,
                                        letters[i].codepoint,
                                        {piece.width + places[i].x_offset * unit, places[i].y_offset * unit + entry.raise * style.size},
                                        scale,
                                        grow / entry.scale,
                                        run});
            piece.width += places[i].x_advance * unit;
            if (places[i].x_advance && !joins)
                piece.width += spacing * style.size;
        }
        piece.glyphCount = m_Out.glyphs.size() - piece.firstGlyph;
    }

private:
    const std::u16string& m_Text;
    ShapedText& m_Out;
    hb_language_t m_Language;
};
}

ShapedText ShapedText::Of(const Markup& markup, const Font& font, bool rightToLeft, float spacing, const std::string& language)
{
    ShapedText out;
    out.rightToLeft = rightToLeft;
    const std::u16string& text = markup.text;
    if (text.empty() || font.faces.empty())
        return out;
    const std::vector<uint8_t> cuts = Cuts(text, language);
    const UBiDiLevel* levels = Levels(text, rightToLeft);
    Shaper shaper(text, language, out);

    const auto isSpace = [&](uint32_t at) { return u_isWhitespace(text[at]); };
    const auto entryAt = [&](uint32_t at, const Font::Entry* before) {
        UChar32 character;
        U16_GET(text.data(), 0, at, text.size(), character);
        const int kind = u_charType(character);
        const bool follows = before && (kind == U_FORMAT_CHAR || kind == U_NON_SPACING_MARK) && before->face;
        return follows ? before : &font.EntryFor(character);
    };

    size_t run = 0;
    for (uint32_t begin = 0; begin < text.size();) {
        while (run + 1 < markup.runs.size() && markup.runs[run + 1].begin <= begin)
            ++run;
        const Markup::Style& style = markup.runs[run].style;
        const uint32_t runEnd = run + 1 < markup.runs.size() ? markup.runs[run + 1].begin : text.size();
        const Font::Entry* entry = entryAt(begin, nullptr);
        uint32_t end = begin;
        do {
            U16_FWD_1(text.data(), end, text.size());
        } while (end < runEnd && !cuts[end] && levels[end] == levels[begin] && isSpace(end) == isSpace(begin) &&
                 entryAt(end, entry) == entry && style.sprite.empty());

        out.pieces.push_back({static_cast<uint32_t>(out.glyphs.size()), 0, 0, style.size, levels[begin], static_cast<bool>(isSpace(begin)),
                              (cuts[end] & CanBreak) != 0, (cuts[end] & MustBreak) != 0});
        if (!style.sprite.empty()) {
            if (const Ref<Icon> icon = Icons::Find(style.sprite)) {
                const float scale = style.size * Icons::inlineScale;
                out.glyphs.push_back({icon->face,
                                      icon->number,
                                      {0, (.35f - Icons::middle * Icons::inlineScale) * style.size},
                                      scale,
                                      0,
                                      static_cast<uint16_t>(run)});
                out.pieces.back().glyphCount = 1;
                out.pieces.back().width = scale;
            }
        } else if (entry->face)
            shaper.Shape(begin, end, *entry, style, run, levels[begin] & 1, spacing, entry->grow + (style.bold ? font.boldGrow : 0));
        begin = end;
    }
    return out;
}

namespace {
struct Line {
    uint32_t begin, end; // indices of pieces, without trailing spaces
    float width, height;
};

// Breaks the text into lines of this width, in ems. A wider word gets a line of its own and is never broken.
void Fill(const ShapedText& text, float width, bool wrap, std::vector<Line>& lines)
{
    lines.clear();
    const auto& pieces = text.pieces;
    Line line{0, 0, 0, 0};
    float spaces = 0; // their width since the last word
    for (uint32_t begin = 0; begin < pieces.size();) {
        // A word extends to the next possible line break. Its trailing spaces are measured separately.
        uint32_t end = begin;
        float word = 0, after = 0, height = 0;
        do {
            const auto& piece = pieces[end];
            if (piece.isSpace)
                after += piece.width;
            else {
                word += after + piece.width;
                after = 0;
            }
            height = std::max(height, piece.height);
        } while (!pieces[end++].canBreakAfter && end < pieces.size());

        if (wrap && line.end > line.begin && word > 0 && line.width + spaces + word > width * 1.0001f) {
            lines.push_back(line);
            line = {begin, begin, 0, 0};
            spaces = 0;
        }
        if (word > 0) {
            line.width += spaces + word;
            line.end = end;
            while (line.end > line.begin && pieces[line.end - 1].isSpace)
                --line.end;
            spaces = 0;
        }
        spaces += after;
        line.height = std::max(line.height, height);
        if (pieces[end - 1].mustBreakAfter) {
            lines.push_back(line);
            line = {end, end, 0, 0};
            spaces = 0;
            if (end == pieces.size()) // an empty line at the end
                line.height = 1;
        }
        begin = end;
    }
    if (line.end > line.begin || line.height > 0)
        lines.push_back(line);
}

float WidthOf(const std::vector<Line>& lines)
{
    float width = 0;
    for (const Line& line : lines)
        width = std::max(width, line.width);
    return width;
}
float HeightOf(const std::vector<Line>& lines)
{
    float height = 0;
    for (const Line& line : lines)
        height += line.height;
    return height * PlacedText::lineHeight;
}

bool Fits(const ShapedText& text, const TextBox& box, float size, std::vector<Line>& lines)
{
    Fill(text, box.size.x / size, box.wrap, lines);
    return WidthOf(lines) * size <= box.size.x * 1.001f && HeightOf(lines) * size <= box.size.y * 1.001f;
}

// Makes the lines similar in length, instead of leaving a short last one: finds the smallest width that needs no additional line.
void Balance(const ShapedText& text, float width, std::vector<Line>& lines)
{
    const size_t count = lines.size();
    float narrow = width / 2, wide = WidthOf(lines);
    std::vector<Line> tried;
    for (int i = 0; i < 6 && wide - narrow > .3f; ++i) {
        const float middle = (narrow + wide) / 2;
        Fill(text, middle, true, tried);
        if (tried.size() <= count && WidthOf(tried) <= middle * 1.0001f) {
            wide = middle;
            lines.swap(tried);
        } else
            narrow = middle;
    }
}
}

PlacedText PlacedText::Of(const ShapedText& text, const TextBox& box)
{
    PlacedText out;
    out.size = box.largest;
    // "Left" means the start of a line, which is on the right in right-to-left text.
    const float share = box.horizontal == Align::Center ? .5f : (box.horizontal == Align::Right) != text.rightToLeft ? 1 : 0;
    if (text.pieces.empty() || !(box.largest > 0)) {
        out.end = {box.size.x * share, (box.size.y - lineHeight * out.size) / 2 + baseline * out.size};
        return out;
    }
    static std::vector<Line> lines;
    out.fits = Fits(text, box, box.largest, lines);
    if (!out.fits && box.smallest < box.largest) {
        // Differences of less than half a unit are not visible.
        float small = std::max(box.smallest, 1.f), large = box.largest;
        out.fits = Fits(text, box, small, lines);
        while (out.fits && large - small > .5f) {
            const float middle = (small + large) / 2;
            (Fits(text, box, middle, lines) ? small : large) = middle;
        }
        out.size = small;
        Fits(text, box, small, lines);
    }
    const float size = out.size;
    if (box.wrap && box.horizontal == Align::Center && lines.size() > 1)
        Balance(text, box.size.x / size, lines);
    out.lines = lines.size();
    out.width = WidthOf(lines) * size;

    const float height = out.height = HeightOf(lines) * size;
    float top = box.vertical == Align::Top ? box.size.y : box.vertical == Align::Bottom ? height : (box.size.y + height) / 2;
    out.glyphs.reserve(text.glyphs.size());
    static std::vector<UBiDiLevel> levels;
    static std::vector<int32_t> order;
    for (const Line& line : lines) {
        const uint32_t count = line.end - line.begin;
        levels.resize(count);
        order.resize(count);
        for (uint32_t i = 0; i < count; ++i)
            levels[i] = text.pieces[line.begin + i].level;
        ubidi_reorderVisual(levels.data(), count, order.data());
        top -= line.height * lineHeight * size;
        const float y = top + baseline * line.height * size;
        float x = (box.size.x - line.width * size) * share;
        out.end = {x, y};
        for (int32_t i : order) {
            const ShapedText::Piece& piece = text.pieces[line.begin + i];
            for (uint32_t letter = piece.firstGlyph; letter < piece.firstGlyph + piece.glyphCount; ++letter)
                out.glyphs.push_back({letter, {x + text.glyphs[letter].position.x * size, y + text.glyphs[letter].position.y * size}});
            if (i + 1 == static_cast<int32_t>(count)) // the last piece in reading order
                out.end.x = piece.level & 1 ? x - .11f * size : x + (piece.width + .03f) * size;
            x += piece.width * size;
        }
    }
    return out;
}
}
