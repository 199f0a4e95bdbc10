#include "ReadContext.h"
#include "Track.h"
#include <charconv>

namespace engine {
bool Yaml::ReadNumbers(std::span<float> numbers) const
{
    const std::vector<std::string_view> words = SplitWords(Text());
    std::vector<float> read;
    for (std::string_view word : words) {
        const auto number = ParseNumber(word);
        if (!number) {
            Error("'" + std::string(word) + "' is not a number");
            return false;
        }
        read.push_back(*number);
    }
    if (read.size() != numbers.size()) {
        Error("expected " + std::to_string(numbers.size()) + " numbers, separated by spaces");
        return false;
    }
    std::copy(read.begin(), read.end(), numbers.begin());
    return true;
}

bool Read(const Yaml& from, Vector2& value) { return from.ReadNumbers({&value.x, 2}); }
bool Read(const Yaml& from, Vector3& value) { return from.ReadNumbers({&value.x, 3}); }
bool Read(const Yaml& from, Vector4& value) { return from.ReadNumbers({&value.x, 4}); }
bool Read(const Yaml& from, Rect& value) { return from.ReadNumbers({&value.x, 4}); }

bool Read(const Yaml& from, Quaternion& value)
{
    Vector3 angles;
    if (!Read(from, angles))
        return false;
    value = Euler(angles);
    return true;
}

bool Read(const Yaml& from, Bounds& value) // centre and size
{
    float numbers[6];
    if (!from.ReadNumbers(numbers))
        return false;
    value = {{numbers[0], numbers[1], numbers[2]}, Vector3(numbers[3], numbers[4], numbers[5]) / 2};
    return true;
}

bool Read(const Yaml& from, Color& value)
{
    const std::optional<Color> color = Color::Parse(from.Text());
    if (color)
        value = *color;
    else
        from.Error("'" + std::string(from.Text()) + "' is not a colour: write it like ff8800, or ff880080 with alpha");
    return color.has_value();
}

bool Read(const Yaml& from, LayerMask& value)
{
    std::vector<std::string_view> names = SplitWords(from.Text());
    for (auto [key, layer] : from)
        names.push_back(layer.Text());
    LayerMask mask;
    for (std::string_view name : names)
        if (name == "all")
            mask = AllLayers;
        else if (name != "none")
            mask.bits |= 1u << Layer(name);
    value = mask;
    return true;
}

bool Read(const Yaml& from, ValueCurve& value)
{
    value = ReadCurve(from.Track());
    return true;
}

bool Read(const Yaml& from, Gradient& value)
{
    Gradient gradient;
    float time = 0;
    const std::string track = from.Track();
    for (const TrackKey& key : ReadTrack(track)) {
        time += key.seconds;
        gradient.keys.push_back({time, key.value.empty() ? gradient.keys.back().color : ParseSingleValue(key, Color::Parse, "colour")});
    }
    value = std::move(gradient);
    return true;
}

std::string Yaml::Track() const
{
    std::string track(Text());
    for (auto [key, value] : *this) // inside { }, a track with commas is written as a list
        track += (track.empty() ? "" : ", ") + std::string(value.Text());
    return track;
}

namespace {
bool ReadBool(const Yaml& from, void* value)
{
    const std::string_view text = from.Text();
    const bool yes = text == "yes" || text == "true";
    if (!yes && text != "no" && text != "false") {
        from.Error("expected yes or no, not '" + std::string(text) + "'");
        return false;
    }
    *static_cast<bool*>(value) = yes;
    return true;
}

bool ReadInteger(const Yaml& from, const Type& type, void* value)
{
    std::string_view text = from.Text();
    if (text.starts_with('+'))
        text.remove_prefix(1);
    const FieldRef field{&type, value};
    const int bits = static_cast<int>(type.size) * 8;
    const auto parse = [&](auto number) {
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (text.empty() || error != std::errc() || end != text.data() + text.size())
            return false;
        const bool fits =
            bits == 64 || (type.isSigned ? number >= -(decltype(number)(1) << (bits - 1)) && number < decltype(number)(1) << (bits - 1)
                                         : number < decltype(number)(1) << bits);
        if (fits)
            std::memcpy(value, &number, type.size); // little-endian: the low bytes come first
        return fits;
    };
    if (type.isSigned ? parse(int64_t()) : parse(uint64_t()))
        return true;
    if (type.size == 4)
        for (int layer = 0; !LayerName(layer).empty(); ++layer)
            if (LayerName(layer) == text) {
                field.SetNumber(layer);
                return true;
            }
    from.Error("expected a whole number in this field's range, not '" + std::string(text) + "'");
    return false;
}

bool ReadFloat(const Yaml& from, const Type& type, void* value)
{
    const std::string_view text = from.Text();
    const std::optional<float> number = text == "infinity" ? Infinity : ParseNumber(text);
    if (!number) {
        from.Error("'" + std::string(text) + "' is not a number");
        return false;
    }
    FieldRef{&type, value}.SetNumber(*number);
    return true;
}

bool ReadEnum(const Yaml& from, const Type& type, void* value)
{
    const EnumMember* member = FindMember(type.members(), from.Text());
    if (!member) {
        std::vector<std::string_view> names;
        for (const EnumMember& each : type.members())
            names.push_back(each.name);
        from.Error(ClassName(*type.info) + " has no member '" + std::string(from.Text()) + "'" + DidYouMean(from.Text(), names));
        return false;
    }
    FieldRef{&type, value}.SetNumber(member->value);
    return true;
}

bool ReadRecord(const Yaml& from, const Type& type, void* value)
{
    if (!from.IsMap()) {
        from.Error("expected the fields of " + ClassName(*type.info) + ", in { }");
        return false;
    }
    const std::span<const Field> fields = type.fields();
    bool isWhole = true;
    for (auto [key, inside] : from) {
        const auto field = std::find_if(fields.begin(), fields.end(), [&](const Field& each) { return each.name == key; });
        if (field != fields.end())
            isWhole &= inside.Read(*field->type, field->AddressIn(value));
        else {
            inside.Error(ClassName(*type.info) + " has no field '" + std::string(key) + "'" + DidYouMean(key, fields));
            isWhole = false;
        }
    }
    return isWhole;
}

bool ReadList(const Yaml& from, const Type& type, void* value)
{
    if (!from.IsList() && !from.IsNull()) {
        from.Error("expected a list, in [ ]");
        return false;
    }
    ReadContext::ForgetReferences(type, value);
    type.resize(value, 0);
    type.resize(value, from.Count());
    size_t index = 0;
    bool isWhole = true;
    for (auto [key, item] : from)
        isWhole &= item.Read(*type.element, type.at(value, index++));
    return isWhole;
}

bool ReadShared(const Yaml& from, const Type& type, void* value)
{
    ReadContext::ForgetReferences(type, value);
    if (!type.make)
        throw Error(ClassName(*type.element->info) + " is abstract");
    type.make(value, from.IsNull());
    return from.IsNull() || from.Read(*type.element, type.at(value, 0));
}
}

bool Yaml::Read(const Type& type, void* value) const
{
    return GuardReading(*this, [&] {
        if (type.read)
            return type.read(*this, value);
        switch (type.kind) {
        case Type::Kind::Bool:
            return ReadBool(*this, value);
        case Type::Kind::Integer:
            return ReadInteger(*this, type, value);
        case Type::Kind::Float:
            return ReadFloat(*this, type, value);
        case Type::Kind::Enum:
            return ReadEnum(*this, type, value);
        case Type::Kind::Record:
            return ReadRecord(*this, type, value);
        case Type::Kind::List:
            return ReadList(*this, type, value);
        case Type::Kind::Shared:
            return ReadShared(*this, type, value);
        case Type::Kind::Reference:
            return ReadContext::ReadReference(*this, type, value);
        case Type::Kind::String:
            if (IsMap() || IsList()) {
                Error("expected a text");
                return false;
            }
            *static_cast<std::string*>(value) = Text();
            return true;
        case Type::Kind::Other:
            break;
        }
        return false;
    });
}
}
