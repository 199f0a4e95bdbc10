#include "CanvasTest.h"
#include "engine/data/Resources.h"
#include <unicode/ushape.h>

using namespace engine;

namespace {
// The visible text, line by line from left to right. A joined Arabic letter, or a row of them, is one ~.
std::string Seen(const Markup& markup, const Font& font, const ShapedText& shaped, const PlacedText& placed)
{
    std::map<std::pair<Face*, uint32_t>, char> characters;
    for (char16_t c : markup.text)
        if (c > ' ' && c < 127)
            characters[{font.EntryFor(c).face, font.EntryFor(c).face->GlyphIndex(c)}] = c;
    std::map<float, std::map<float, char>, std::greater<>> lines; // by height, then by x position
    for (const PlacedText::Glyph& letter : placed.glyphs) {
        const auto found = characters.find({shaped.glyphs[letter.index].face, shaped.glyphs[letter.index].number});
        float height = letter.position.y;
        for (const auto& [known, line] : lines)
            if (std::abs(known - height) < placed.size * .5f)
                height = known;
        lines[height][letter.position.x] = found == characters.end() ? '~' : found->second;
    }
    std::string seen;
    for (const auto& [height, line] : lines) {
        seen += seen.empty() ? "" : "|";
        for (const auto& [x, c] : line)
            if (c != '~' || seen.empty() || seen.back() != '~')
                seen += c;
    }
    return seen;
}

struct Case {
    const char *text, *language;
    Vector2 box;
    const char* seen;
    float size; // font size; 100 is wanted
    bool rightToLeft = false;
};
}

TEST(Texts, TextWrapsAndShrinksToFitItsBox)
{
    const Ref<Font> font = Resources::Load<Font>("Party");
    ASSERT_TRUE(font);
    const Case cases[] = {
        {"Pick your television", "en", {700, 260}, "Pickyour|television", 100},
        {"One two three four", "en", {860, 260}, "Onetwo|threefour", 100},            // balanced lines, no leftover word
        {"Tanzende Bananenkönigin", "de", {500, 300}, "Tanzende|Bananenk~nigin", 64}, // words are never broken
        {"Au zoo\nà midi", "fr", {2000, 260}, "Auzoo|~midi", 100},
        {"Salta otra vez", "es", {300, 1000}, "Salta|otra|vez", 100},
        {"Hopp over alt", "nb", {2000, 60}, "Hoppoveralt", 49}, // limited by the line's height
        {"", "pt", {100, 100}, "", 100},
        {"انضم الآن", "ar", {2000, 200}, "~", 100, true},
        {"انضم Ada 12!", "ar", {2000, 200}, "!Ada12~", 100, true},
        {"12", "ar", {2000, 200}, "12", 100, true},
        {"+3", "ar", {2000, 200}, "+3", 100, true},
        {"Hello!", "ar", {2000, 200}, "!Hello", 100, true}, // punctuation moves to the other side
    };
    for (const Case& c : cases) {
        const Markup markup = Markup::Read(c.text, true, c.language);
        const ShapedText shaped = ShapedText::Of(markup, *font, c.rightToLeft, 0, c.language);
        const PlacedText placed = PlacedText::Of(shaped, {c.box, 100, 10});
        EXPECT_EQ(Seen(markup, *font, shaped, placed), c.seen) << c.text;
        EXPECT_NEAR(placed.size, c.size, 1) << c.text;
        EXPECT_TRUE(placed.fits) << c.text;
    }
}

TEST(Texts, TagsIgnoreCaseAndUnknownOnesStayText)
{
    const struct {
        const char *text, *shown, *language, *stretches;
    } cases[] = {
        {"a <b>b</b> c", "a b c", "en", "0 2b 3"},
        {"<SIZE=75%>small</SIZE> big", "small big", "en", "0 75% 5"},
        {"<SİZE=75%>KÜÇÜK", "KÜÇÜK", "tr", "0 75%"}, // a whole text upper-cased in Turkish, with an unclosed tag
        {"<uppercase>istanbul</uppercase>", "İSTANBUL", "tr", "0"},
        {"<uppercase>istanbul", "ISTANBUL", "en", "0"},
        {"I <3 <color=#FF000080>you</color>", "I <3 you", "en", "0 5#FF000080"},
        {"<size=big>x<i>y", "<size=big>x<i>y", "en", "0"},
        {"go <sprite=\"themes\" name=\"jungle\">!", "go \ufffc!", "en", "0 3jungle 4"},
        {"<", "<", "en", "0"},
    };
    for (const auto& c : cases) {
        const Markup markup = Markup::Read(c.text, true, c.language);
        EXPECT_EQ(markup.text, Markup::Plain(c.shown)) << c.text;
        std::string stretches;
        for (const auto& [begin, style] : markup.runs) {
            stretches += (stretches.empty() ? "" : " ") + std::to_string(begin);
            if (style.size != 1)
                stretches += Format(" {0}%", std::lround(style.size * 100));
            stretches += style.bold ? "b" : style.color ? "#" + style.color->ToHex(true) : style.sprite;
        }
        EXPECT_EQ(stretches, c.stretches) << c.text;
    }
}

// Arabic text as localisers deliver it: letters joined, in reverse order, tags intact.
static std::string InVisualOrder(const std::string& text)
{
    std::u16string logical = Markup::Plain(text), shaped(logical.size() * 2 + 1, 0), visual;
    UErrorCode error = U_ZERO_ERROR;
    shaped.resize(u_shapeArabic(logical.data(), logical.size(), shaped.data(), shaped.size(),
                                U_SHAPE_LETTERS_SHAPE | U_SHAPE_LENGTH_GROW_SHRINK | U_SHAPE_TEXT_DIRECTION_LOGICAL, &error));
    for (size_t end = shaped.size(); end > 0;) {
        const size_t begin = shaped[end - 1] == '>' ? shaped.rfind('<', end) : end - 1;
        visual += shaped.substr(begin, end - begin);
        end = begin;
    }
    std::string out;
    for (char16_t c : visual)
        if (c < 0x80)
            out += c;
        else if (c < 0x800)
            out += {static_cast<char>(0xc0 | c >> 6), static_cast<char>(0x80 | (c & 63))};
        else
            out += {static_cast<char>(0xe0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 63)), static_cast<char>(0x80 | (c & 63))};
    return out;
}

TEST(Texts, ArabicInVisualOrderIsRestored)
{
    for (const char* text : {"انضم إلى الحفلة", "لديك <color=#FFE27A>12</color> نقطة!", "الآن Ada <b>و</b> Bob, 3:45", "لا", ""}) {
        const std::string visual = InVisualOrder(text);
        EXPECT_EQ(FromVisualOrder(visual, true), text);
    }
}

TEST(Texts, ArbitraryTextsAreLaidOutSafely)
{
    const Ref<Font> font = Resources::Load<Font>("Party");
    static constexpr const char* pieces[] = {
        "a",   " ",  "\n", "<",  ">",  "<b>", "<size=75%>", "<sprite name=", "\"", "\xff", "\xc3", "\xf0\x9f\x8d\x8c", "́", "‮",
        "‍", "لا", "م",  "12", "\t", "ﻼ",   "ß",          "日本"};
    Random random(7);
    for (int i = 0; i < 3000; ++i) {
        std::string text;
        for (int count = random.Range(0, 12); count > 0; --count)
            text += pieces[random.Range(0, std::size(pieces))];
        if (i % 3 == 0)
            text = FromVisualOrder(text, i % 2 == 0);
        const ShapedText shaped = ShapedText::Of(Markup::Read(text, i % 2 == 0, "tr"), *font, i % 5 == 0, 0, i % 7 ? "tr" : "ja");
        const PlacedText placed = PlacedText::Of(shaped, {{random.Range(0.f, 400.f), random.Range(0.f, 200.f)}, 72, 34});
        for (const PlacedText::Glyph& letter : placed.glyphs)
            ASSERT_TRUE(letter.index < shaped.glyphs.size() && IsFinite(letter.position.x + letter.position.y)) << text;
    }
}
