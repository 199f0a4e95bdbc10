#include "Markup.h"
#include <unicode/ushape.h>
#include <unicode/ustring.h>
#include <unicode/utf16.h>

namespace engine {
std::u16string Markup::Plain(std::string_view text)
{
    std::u16string out(text.size(), 0); // UTF-16 never needs more units than UTF-8
    UErrorCode error = U_ZERO_ERROR;
    int32_t length = 0;
    u_strFromUTF8WithSub(out.data(), out.size(), &length, text.data(), text.size(), 0xfffd, nullptr, &error);
    out.resize(U_SUCCESS(error) ? length : 0);
    return out;
}

static std::string ToUtf8(std::u16string_view text)
{
    std::string out(text.size() * 3, 0);
    UErrorCode error = U_ZERO_ERROR;
    int32_t length = 0;
    u_strToUTF8WithSub(out.data(), out.size(), &length, text.data(), text.size(), 0xfffd, nullptr, &error);
    out.resize(U_SUCCESS(error) ? length : 0);
    return out;
}

static std::u16string ToUpper(std::u16string_view text, const std::string& language)
{
    std::u16string out(text.size() * 3, 0); // ß and ligatures become several letters
    UErrorCode error = U_ZERO_ERROR;
    out.resize(u_strToUpper(out.data(), out.size(), text.data(), text.size(), language.c_str(), &error));
    return out;
}

// A tag in lower-case ASCII. Whole texts are upper-cased in the player's language, so the i in "size" may have become İ.
static std::string Simplified(std::u16string_view tag)
{
    std::string out;
    for (char16_t c : tag)
        out += c == u'İ' || c == u'ı' ? 'i' : c >= 'A' && c <= 'Z' ? c + 32 : c < 128 ? c : '?';
    return out;
}

static std::string Unquoted(std::string_view value)
{
    if (value.size() >= 2 && (value.front() == '"' || value.front() == '\'') && value.back() == value.front())
        value = value.substr(1, value.size() - 2);
    return std::string(value);
}

// Applies a tag to the style. Returns false if the tag is unknown.
static bool ApplyTag(const std::string& tag, Markup::Style& style)
{
    if (tag == "b" || tag == "/b")
        style.bold = tag == "b";
    else if (tag == "uppercase" || tag == "/uppercase")
        style.upperCase = tag == "uppercase";
    else if (tag == "/size")
        style.size = 1;
    else if (tag == "/color")
        style.color.reset();
    else if (tag.starts_with("size=") && tag.ends_with('%')) {
        char* end;
        const float percent = std::strtof(tag.c_str() + 5, &end);
        if (end != tag.c_str() + tag.size() - 1 || !(percent > 0 && percent < 1000))
            return false;
        style.size = percent / 100;
    } else if (tag.starts_with("color=")) {
        const auto color = Color::Parse(Unquoted(tag.substr(6)));
        if (!color)
            return false;
        style.color = color;
    } else if (tag.starts_with("sprite")) {
        const size_t name = tag.find(" name=");
        if (name == tag.npos)
            return false;
        style.sprite = Unquoted(tag.substr(name + 6));
    } else
        return false;
    return true;
}

Markup Markup::Read(std::string_view text, bool hasTags, const std::string& language)
{
    Markup out;
    const std::u16string source = Plain(text);
    Style style;
    const auto add = [&](std::u16string_view piece) {
        if (piece.empty())
            return;
        if (out.runs.empty() || out.runs.back().style != style)
            out.runs.push_back({static_cast<uint32_t>(out.text.size()), style});
        out.text += style.upperCase ? ToUpper(piece, language) : std::u16string(piece);
    };
    size_t at = 0;
    while (at < source.size()) {
        const size_t open = hasTags ? source.find(u'<', at) : source.npos;
        add(std::u16string_view(source).substr(at, open - at));
        if (open == source.npos)
            break;
        const size_t close = source.find(u'>', open);
        if (close == source.npos || !ApplyTag(Simplified(std::u16string_view(source).substr(open + 1, close - open - 1)), style)) {
            add(u"<");
            at = open + 1;
            continue;
        }
        at = close + 1;
        if (!style.sprite.empty()) {
            add(u"\ufffc");
            style.sprite.clear();
        }
    }
    if (out.runs.empty())
        out.runs.push_back({});
    return out;
}

std::string FromVisualOrder(std::string_view visual, bool hasTags)
{
    const std::u16string source = Markup::Plain(visual);
    std::u16string logical;
    for (size_t end = source.size(); end > 0;) {
        size_t begin = end;
        U16_BACK_1(source.data(), 0, begin);
        if (hasTags && source[begin] == u'>')
            if (const size_t open = source.rfind(u'<', begin); open != source.npos)
                begin = open;
        logical.append(source, begin, end - begin);
        end = begin;
    }
    std::u16string letters(logical.size() * 2 + 1, 0); // ligatures are split into two letters
    UErrorCode error = U_ZERO_ERROR;
    const int32_t length = u_shapeArabic(logical.data(), logical.size(), letters.data(), letters.size(),
                                         U_SHAPE_LETTERS_UNSHAPE | U_SHAPE_LENGTH_GROW_SHRINK | U_SHAPE_TEXT_DIRECTION_LOGICAL, &error);
    if (U_FAILURE(error))
        return ToUtf8(logical);
    letters.resize(length);
    static constexpr char16_t firstPair = 0xFC5E, withShadda[] = {0x64C, 0x64D, 0x64E, 0x64F, 0x650, 0x670};
    for (size_t at = 0; at < letters.size(); ++at)
        if (const unsigned pair = letters[at] - firstPair; pair < std::size(withShadda))
            letters.replace(at, 1, {withShadda[pair], u'\u0651'});
    return ToUtf8(letters);
}
}
