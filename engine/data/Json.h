#pragma once
#include "Registry.h"

namespace engine {
// Any JSON value, for JSON whose members are not known in advance. Maps keep their order.
class Json {
public:
    using List = std::vector<Json>;
    using Map = std::vector<std::pair<std::string, Json>>;
    std::variant<std::monostate, bool, int64_t, double, std::string, List, Map> value;

    Json() = default;
    template<class T>
        requires(!std::is_same_v<std::decay_t<T>, Json>)
    Json(T&& from)
    {
        using V = std::decay_t<T>;
        if constexpr (std::is_same_v<V, bool>)
            value = from;
        else if constexpr (std::is_integral_v<V>)
            value = static_cast<int64_t>(from);
        else if constexpr (std::is_same_v<V, float>)
            value = std::strtod(ToText(from).c_str(), nullptr); // .1f is written as 0.1
        else if constexpr (std::is_floating_point_v<V>)
            value = static_cast<double>(from);
        else if constexpr (std::is_same_v<V, List> || std::is_same_v<V, Map>)
            value = std::forward<T>(from);
        else
            value = std::string(std::forward<T>(from));
    }

    static std::optional<Json> Parse(std::string_view text); // nullopt unless the text is complete, valid JSON
    std::string Text() const;                                // without white space
    const Json* Find(std::string_view member) const;         // null when this is not a map or has no such member
};

// Converts a record to JSON for storing and sending: members in the order of RECORD, no white space, enumerations as numbers. Equal records
// give equal text.
std::string ToJson(const Type& type, const void* record);
template<detail::HasFields R>
std::string ToJson(const R& record)
{
    return ToJson(typeOf<R>, &record);
}

// Missing members, unknown members and values that do not fit change nothing. Returns false when the text is not a JSON object.
bool FromJson(std::string_view text, const Type& type, void* record);
template<detail::HasFields R>
bool FromJson(std::string_view text, R& record)
{
    return FromJson(text, typeOf<R>, &record);
}
}
