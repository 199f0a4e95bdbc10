#include "Format.h"
#include "Object.h"
#include <charconv>

namespace engine {
namespace {
template<class Number>
std::string Shortest(Number value)
{
    if (std::isnan(value))
        return "NaN";
    if (std::isinf(value))
        return value > 0 ? "Infinity" : "-Infinity";
    char text[400]; // the longest number without an exponent
    const auto end = std::to_chars(text, text + sizeof text, value + Number(0), std::chars_format::fixed).ptr;
    std::string result(text, end);
    return result == "-0" ? "0" : result;
}

std::string Fixed(double value, int digits)
{
    if (!std::isfinite(value))
        return Shortest(value);
    char text[400];
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, std::clamp(digits, 0, 50)).ptr;
    std::string result(text, end);
    if (result.starts_with('-') && result.find_first_not_of("-0.") == result.npos)
        result.erase(0, 1);
    return result;
}

// Formats by a pattern such as "0.00", "00" or "0.##": 0 is a digit that always shows, # one that is left out if it is a trailing zero.
std::string FormatByPattern(double value, std::string_view pattern)
{
    const size_t point = pattern.find('.');
    const std::string_view whole = pattern.substr(0, point), fraction = point == pattern.npos ? "" : pattern.substr(point + 1);
    std::string text = Fixed(std::abs(value), fraction.size());
    const size_t dot = std::min(text.find('.'), text.size());
    size_t least = std::count(whole.begin(), whole.end(), '0');
    if (least == 0 && text.substr(0, dot) == "0")
        text.erase(0, dot);
    else if (dot < least)
        text.insert(0, least - dot, '0');
    const size_t optional = fraction.size() - std::count(fraction.begin(), fraction.end(), '0');
    for (size_t i = 0; i < optional && text.ends_with('0'); ++i)
        text.pop_back();
    if (text.ends_with('.'))
        text.pop_back();
    if (value < 0 && text.find_first_not_of("0.") != text.npos)
        text.insert(0, "-");
    return text;
}
}

std::string ToText(float value) { return Shortest(value); }
std::string ToText(double value) { return Shortest(value); }

std::string FormatValue::ToText(std::string_view format) const
{
    if (auto text = std::get_if<std::string>(&m_Value))
        return *text;
    const bool isWhole = std::holds_alternative<int64_t>(m_Value);
    const double value = isWhole ? std::get<int64_t>(m_Value) : std::get<double>(m_Value);
    if (format.empty())
        return isWhole ? std::to_string(std::get<int64_t>(m_Value)) : m_IsFloat ? Shortest(static_cast<float>(value)) : Shortest(value);

    const char kind = format[0] & ~32;
    if (kind == 'F' || kind == 'N' || kind == 'D') {
        int digits = kind == 'D' ? 0 : 2;
        const std::string_view rest = format.substr(1);
        if (!rest.empty() && std::from_chars(rest.data(), rest.data() + rest.size(), digits).ptr != rest.data() + rest.size())
            throw Error("there is no number format '" + std::string(format) + "'");
        return kind == 'D' ? FormatByPattern(value, std::string(std::clamp(digits, 1, 50), '0')) : Fixed(value, digits);
    }
    if (format.find_first_not_of("0#.") != format.npos)
        throw Error("there is no number format '" + std::string(format) + "'");
    return FormatByPattern(value, format);
}

std::string FormatAll(std::string_view pattern, std::span<const FormatValue> values)
{
    const auto fail = [&](const char* why) { throw Error("'" + std::string(pattern) + "': " + why); };
    std::string text;
    for (size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        if ((c == '{' || c == '}') && i + 1 < pattern.size() && pattern[i + 1] == c) {
            text += c;
            ++i;
        } else if (c == '}')
            fail("'}' without a matching '{'");
        else if (c != '{')
            text += c;
        else {
            const size_t end = pattern.find('}', i);
            if (end == pattern.npos)
                fail("a '{' is not closed");
            const std::string_view inside = pattern.substr(i + 1, end - i - 1), number = inside.substr(0, inside.find(':'));
            size_t index = 0;
            if (number.empty() || std::from_chars(number.data(), number.data() + number.size(), index).ptr != number.data() + number.size())
                fail("a '{' must be followed by a number");
            if (index >= values.size())
                fail("the pattern uses more values than were passed");
            text += values[index].ToText(number.size() < inside.size() ? inside.substr(number.size() + 1) : "");
            i = end;
        }
    }
    return text;
}

std::string ReplaceAll(std::string text, std::string_view what, std::string_view by)
{
    for (size_t at = 0; !what.empty() && (at = text.find(what, at)) != text.npos; at += by.size())
        text.replace(at, what.size(), by);
    return text;
}

static std::string Changed(std::string_view text, char first, char last, int by)
{
    std::string changed(text);
    for (char& letter : changed)
        if (letter >= first && letter <= last)
            letter += by;
    return changed;
}
std::string UpperCase(std::string_view text) { return Changed(text, 'a', 'z', 'A' - 'a'); }
std::string LowerCase(std::string_view text) { return Changed(text, 'A', 'Z', 'a' - 'A'); }
}
