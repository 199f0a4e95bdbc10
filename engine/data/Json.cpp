#include "Json.h"
#include <charconv>
#include <nlohmann/json.hpp>

namespace engine {
namespace {
// Builds a value from the library's parser events.
class JsonBuilder : public nlohmann::json_sax<nlohmann::json> {
public:
    Json root;

    bool null() override { return Put({}); }
    bool boolean(bool value) override { return Put(value); }
    bool number_integer(number_integer_t value) override { return Put(value); }
    bool number_unsigned(number_unsigned_t value) override
    {
        return value <= static_cast<uint64_t>(std::numeric_limits<int64_t>::max()) ? Put(value) : Put(static_cast<double>(value));
    }
    bool number_float(number_float_t value, const string_t&) override { return Put(value); }
    bool string(string_t& value) override { return Put(std::move(value)); }
    bool binary(binary_t&) override { return false; }
    bool key(string_t& value) override
    {
        m_Key = std::move(value);
        return true;
    }
    bool start_object(size_t) override { return Open(Json::Map()); }
    bool start_array(size_t) override { return Open(Json::List()); }
    bool end_object() override { return m_Open.pop_back(), true; }
    bool end_array() override { return m_Open.pop_back(), true; }
    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception&) override { return false; }

private:
    Json* Place(Json value)
    {
        if (m_Open.empty())
            return &(root = std::move(value));
        if (auto list = std::get_if<Json::List>(&m_Open.back()->value))
            return &list->emplace_back(std::move(value));
        return &std::get<Json::Map>(m_Open.back()->value).emplace_back(std::move(m_Key), std::move(value)).second;
    }
    bool Put(Json value) { return Place(std::move(value)), true; }
    bool Open(Json value)
    {
        m_Open.push_back(Place(std::move(value)));
        return m_Open.size() < 64; // phones send JSON too: deeper nesting is an attempt to exhaust the stack
    }

    std::vector<Json*> m_Open; // only the last one grows, so pointers to the others stay valid
    std::string m_Key;
};

// The length of the UTF-8 character that begins here, in bytes. 0 if it is invalid.
size_t CharacterLength(std::string_view text)
{
    const auto byte = [&](size_t i) { return i < text.size() ? static_cast<uint8_t>(text[i]) : 0; };
    const auto goesOn = [&](size_t i) { return (byte(i) & 0xC0) == 0x80; };
    const int first = byte(0), second = byte(1);
    if (first < 0x80)
        return 1;
    if (first >= 0xC2 && first < 0xE0)
        return goesOn(1) ? 2 : 0;
    if (first >= 0xE0 && first < 0xF0)
        return goesOn(1) && goesOn(2) && !(first == 0xE0 && second < 0xA0) && !(first == 0xED && second >= 0xA0) ? 3 : 0;
    if (first >= 0xF0 && first < 0xF5)
        return goesOn(1) && goesOn(2) && goesOn(3) && !(first == 0xF0 && second < 0x90) && !(first == 0xF4 && second >= 0x90) ? 4 : 0;
    return 0;
}

void WriteText(std::string_view text, std::string& out)
{
    out += '"';
    while (!text.empty()) {
        const size_t length = CharacterLength(text);
        const char c = text[0];
        if (length == 0)
            out += "\xEF\xBF\xBD"; // invalid UTF-8: names from phones may contain anything
        else if (c == '"' || c == '\\')
            out += {'\\', c};
        else if (c == '\n')
            out += "\\n";
        else if (c == '\r')
            out += "\\r";
        else if (c == '\t')
            out += "\\t";
        else if (static_cast<uint8_t>(c) < 0x20)
            out += {'\\', 'u', '0', '0', static_cast<char>('0' + (c >> 4)), "0123456789abcdef"[c & 15]};
        else
            out += text.substr(0, length);
        text.remove_prefix(std::max<size_t>(1, length));
    }
    out += '"';
}

template<class N>
void WriteNumber(N number, std::string& out)
{
    if constexpr (std::is_floating_point_v<N>)
        if (!std::isfinite(number)) {
            out += "null";
            return;
        }
    char text[32];
    out.append(text, std::to_chars(text, text + sizeof text, number).ptr);
}

template<class Members, class Write>
void WriteAll(const Members& members, char open, char close, std::string& out, Write write)
{
    out += open;
    bool isFirst = true;
    for (const auto& member : members) {
        if (!std::exchange(isFirst, false))
            out += ',';
        write(member);
    }
    out += close;
}

void WriteValue(const Json& json, std::string& out)
{
    std::visit(
        [&](const auto& value) {
            using V = std::decay_t<decltype(value)>;
            if constexpr (std::is_same_v<V, std::monostate>)
                out += "null";
            else if constexpr (std::is_same_v<V, bool>)
                out += value ? "true" : "false";
            else if constexpr (std::is_same_v<V, std::string>)
                WriteText(value, out);
            else if constexpr (std::is_same_v<V, Json::List>)
                WriteAll(value, '[', ']', out, [&](const Json& item) { WriteValue(item, out); });
            else if constexpr (std::is_same_v<V, Json::Map>)
                WriteAll(value, '{', '}', out, [&](const auto& member) {
                    WriteText(member.first, out);
                    out += ':';
                    WriteValue(member.second, out);
                });
            else
                WriteNumber(value, out);
        },
        json.value);
}

void WriteField(const Type& type, const void* value, std::string& out)
{
    const FieldRef field{&type, const_cast<void*>(value)};
    switch (type.kind) {
    case Type::Kind::Bool:
        out += field.Number() != 0 ? "true" : "false";
        break;
    case Type::Kind::Float:
        if (type.size == sizeof(float))
            WriteNumber(*static_cast<const float*>(value), out);
        else
            WriteNumber(*static_cast<const double*>(value), out);
        break;
    case Type::Kind::Integer:
        if (type.size == 8)
            type.isSigned ? WriteNumber(*static_cast<const int64_t*>(value), out) : WriteNumber(*static_cast<const uint64_t*>(value), out);
        else
            WriteNumber(static_cast<int64_t>(field.Number()), out);
        break;
    case Type::Kind::Enum:
        WriteNumber(static_cast<int64_t>(field.Number()), out);
        break;
    case Type::Kind::String:
        WriteText(*static_cast<const std::string*>(value), out);
        break;
    case Type::Kind::Record:
        WriteAll(type.fields(), '{', '}', out, [&](const Field& each) {
            WriteText(each.name, out);
            out += ':';
            WriteField(*each.type, each.AddressIn(value), out);
        });
        break;
    case Type::Kind::List: {
        std::vector<const void*> items;
        for (size_t i = 0; i < type.count(value); ++i)
            items.push_back(type.at(value, i));
        WriteAll(items, '[', ']', out, [&](const void* item) { WriteField(*type.element, item, out); });
        break;
    }
    case Type::Kind::Shared:
        if (const void* record = type.at(value, 0))
            WriteField(*type.element, record, out);
        else
            out += "null";
        break;
    case Type::Kind::Reference: // objects have no meaning outside this run
    case Type::Kind::Other:
        out += "null";
        break;
    }
}

// Leaves the field unchanged if the value does not fit.
void ReadField(const Json& json, const Type& type, void* value)
{
    const FieldRef field{&type, value};
    const auto whole = std::get_if<int64_t>(&json.value);
    switch (type.kind) {
    case Type::Kind::Bool:
        if (auto flag = std::get_if<bool>(&json.value))
            *static_cast<bool*>(value) = *flag;
        break;
    case Type::Kind::Float:
        if (auto real = std::get_if<double>(&json.value))
            field.SetNumber(*real);
        else if (whole)
            field.SetNumber(static_cast<double>(*whole));
        break;
    case Type::Kind::Integer: {
        const int bits = static_cast<int>(type.size) * 8 - type.isSigned;
        const bool fits = whole && (bits >= 63 || *whole >> bits == 0 || (type.isSigned && *whole >> bits == -1));
        if (fits && (type.isSigned || *whole >= 0))
            std::memcpy(value, whole, type.size); // little-endian: the low bytes come first
        break;
    }
    case Type::Kind::Enum:
        if (whole && *whole == static_cast<int>(*whole) && !MemberName(type.members(), static_cast<int>(*whole)).empty())
            field.SetNumber(static_cast<double>(*whole));
        break;
    case Type::Kind::String:
        if (auto text = std::get_if<std::string>(&json.value))
            *static_cast<std::string*>(value) = *text;
        break;
    case Type::Kind::Record:
        for (const Field& each : type.fields())
            if (const Json* member = json.Find(each.name))
                ReadField(*member, *each.type, each.AddressIn(value));
        break;
    case Type::Kind::List:
        if (auto items = std::get_if<Json::List>(&json.value)) {
            type.resize(value, 0);
            type.resize(value, items->size());
            for (size_t i = 0; i < items->size(); ++i)
                ReadField((*items)[i], *type.element, type.at(value, i));
        }
        break;
    case Type::Kind::Shared:
        if (std::holds_alternative<Json::Map>(json.value) && type.make) {
            type.make(value, false);
            ReadField(json, *type.element, type.at(value, 0));
        }
        break;
    case Type::Kind::Reference:
    case Type::Kind::Other:
        break;
    }
}
}

std::optional<Json> Json::Parse(std::string_view text)
{
    JsonBuilder builder;
    if (!nlohmann::json::sax_parse(text, &builder))
        return {};
    return std::move(builder.root);
}

std::string Json::Text() const
{
    std::string text;
    WriteValue(*this, text);
    return text;
}

const Json* Json::Find(std::string_view member) const
{
    if (auto map = std::get_if<Map>(&value))
        for (size_t i = map->size(); i-- > 0;) // if a name occurs twice, the last one counts
            if ((*map)[i].first == member)
                return &(*map)[i].second;
    return nullptr;
}

std::string ToJson(const Type& type, const void* record)
{
    std::string text;
    WriteField(type, record, text);
    return text;
}

bool FromJson(std::string_view text, const Type& type, void* record)
{
    const std::optional<Json> json = Json::Parse(text);
    if (!json || !std::holds_alternative<Json::Map>(json->value))
        return false;
    ReadField(*json, type, record);
    return true;
}
}
