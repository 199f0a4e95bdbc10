#pragma once
#include "Standard.h"

namespace engine {
// One argument of `Format`.
class FormatValue {
public:
    template<class T>
        requires std::is_integral_v<T>
    FormatValue(T value)
    {
        if constexpr (std::is_same_v<T, bool>)
            m_Value = std::string(value ? "True" : "False");
        else
            m_Value = static_cast<int64_t>(value);
    }
    template<class T>
        requires std::is_floating_point_v<T>
    FormatValue(T value) : m_Value(static_cast<double>(value)),
                           m_IsFloat(sizeof(T) == 4)
    {
    }
    FormatValue(std::string_view text) : m_Value(std::string(text)) {}
    FormatValue(const std::string& text) : m_Value(text) {}
    FormatValue(const char* text) : m_Value(std::string(text ? text : "")) {}

    std::string ToText(std::string_view format) const; // "", "0.000", "F5", "D2", "00"

private:
    std::variant<int64_t, double, std::string> m_Value;
    bool m_IsFloat = false; // true: print the shortest text that reads back as the same float
};

std::string FormatAll(std::string_view pattern, std::span<const FormatValue> values);

// "{0}", "{3:0.000}", "{1:F5}", "{0:D2}", "{1:00}"; "{{" and "}}" are braces. Throws on a wrong pattern.
template<class... Values>
std::string Format(std::string_view pattern, const Values&... values)
{
    const std::array<FormatValue, sizeof...(Values)> all{FormatValue(values)...};
    return FormatAll(pattern, all);
}

// Numbers for players and logs, in the shortest form. The decimal separator is a point in every language.
std::string ToText(float value);
std::string ToText(double value);

std::string ReplaceAll(std::string text, std::string_view what, std::string_view by);
// For identifiers: only the letters a to z change, whatever the player's language.
std::string UpperCase(std::string_view text);
std::string LowerCase(std::string_view text);
}
