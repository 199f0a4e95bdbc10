#include "ArabicSupportExtension.h"
#include <unicode/unistr.h>
#include <unicode/ushape.h>

static std::string ToUtf8(const icu::UnicodeString& text)
{
    std::string utf8;
    text.toUTF8String(utf8);
    return utf8;
}

static bool IsTashkeel(char16_t letter) { return (letter >= 0x64B && letter <= 0x652) || letter == 0x670; }

static icu::UnicodeString JoinLetters(const icu::UnicodeString& text, bool showTashkeel, bool useHinduNumbers, bool combineTashkil)
{
    icu::UnicodeString letters;
    for (int32_t i = 0; i < text.length(); ++i)
        if (showTashkeel || !IsTashkeel(text[i]))
            letters.append(text[i]);
    icu::UnicodeString joined;
    UErrorCode error = U_ZERO_ERROR;
    const int32_t room = letters.length() * 2 + 1;
    const int32_t length =
        u_shapeArabic(letters.getBuffer(), letters.length(), joined.getBuffer(room), room,
                      U_SHAPE_PRESERVE_PRESENTATION | U_SHAPE_LENGTH_GROW_SHRINK | U_SHAPE_TEXT_DIRECTION_LOGICAL |
                          (combineTashkil ? U_SHAPE_LETTERS_SHAPE_TASHKEEL_ISOLATED | U_SHAPE_AGGREGATE_TASHKEEL : U_SHAPE_LETTERS_SHAPE) |
                          (useHinduNumbers ? U_SHAPE_DIGITS_EN2AN : 0),
                      &error);
    joined.releaseBuffer(U_SUCCESS(error) ? length : 0);
    return U_SUCCESS(error) ? joined : letters;
}

std::string ArabicSupportExtension::FixWithRichSupport(const std::string& text, bool showTashkeel, bool useHinduNumbers,
                                                       bool richTextEnabled, bool combineTashkil)
{
    const auto source = icu::UnicodeString::fromUTF8(text);
    icu::UnicodeString fixed;
    const auto putBefore = [&](icu::UnicodeString part, bool isTag) { fixed.insert(0, isTag ? part : part.reverse()); };
    int32_t done = 0;
    for (int32_t close = 0; richTextEnabled && (close = source.indexOf(u'>', done)) >= 0;) {
        const int32_t open = source.lastIndexOf(u'<', done, close - done);
        const int32_t tag = open < 0 ? close + 1 : open; // a lone ">" is an ordinary character
        putBefore(JoinLetters(source.tempSubStringBetween(done, tag), showTashkeel, useHinduNumbers, combineTashkil), false);
        putBefore(source.tempSubStringBetween(tag, close + 1), true);
        done = close + 1;
    }
    putBefore(JoinLetters(source.tempSubString(done), showTashkeel, useHinduNumbers, combineTashkil), false);
    return ToUtf8(fixed);
}

std::string ArabicSupportExtension::ReverseText(const std::string& text) { return ToUtf8(icu::UnicodeString::fromUTF8(text).reverse()); }
