#pragma once
#include "engine/core/Core.h"

namespace engine {
class Yaml;
struct Field;

struct EnumMember {
    std::string_view name;
    int value;
};

// What the registry knows about a field's type. Reading files, copying, overriding and storing records need nothing else.
struct Type {
    enum class Kind {
        Bool,
        Integer,
        Float, // or double
        String,
        Enum,
        Record,
        List,
        Reference,
        Shared, // Shared<T>: several of them can refer to the same record
        Other   // a type with its own file format, copied as a whole
    };
    Kind kind = Kind::Other;
    bool isSigned = false; // Integer, Enum
    size_t size = 0;
    const std::type_info* info = nullptr;

    // Where a comment names a kind, only types of that kind use the member.
    bool (*read)(const Yaml&, void* value) = nullptr;       // its own file format; null: the format of its kind
    void (*assign)(void* to, const void* from) = nullptr;   // String, Reference, Shared, Other
    void (*swap)(void* one, void* other) = nullptr;         // swaps two values; elements of lists keep their addresses
    std::span<const EnumMember> (*members)() = nullptr;     // Enum
    std::span<const Field> (*fields)() = nullptr;           // Record
    const Type* element = nullptr;                          // List, Shared
    size_t (*count)(const void* list) = nullptr;            // List
    void (*resize)(void* list, size_t count) = nullptr;     // List
    void* (*at)(const void* value, size_t index) = nullptr; // List: an element; Shared: its record, or null
    void (*make)(void* shared, bool isNull) = nullptr;      // Shared: creates the record, or clears it; null if the record is abstract
    const std::type_info& (*target)() = nullptr;            // Reference: the class that it refers to
    uint64_t (*id)(const void* reference) = nullptr;        // Reference: the target's id, even after its destruction
    Object* (*get)(const void* reference) = nullptr;        // Reference
    bool (*set)(void* reference, Object* to) = nullptr;     // Reference; false when `to` is of another class
};

struct Field {
    std::string_view name;
    size_t offset;
    const Type* type;

    void* AddressIn(void* owner) const { return static_cast<char*>(owner) + offset; }
    const void* AddressIn(const void* owner) const { return static_cast<const char*>(owner) + offset; }
};

// Types with their own file format. To add one, declare `bool Read(const Yaml&, T&)` next to the type, in any folder.
bool Read(const Yaml& from, Vector2& value);
bool Read(const Yaml& from, Vector3& value);
bool Read(const Yaml& from, Vector4& value);
bool Read(const Yaml& from, Quaternion& value); // three angles in degrees
bool Read(const Yaml& from, Color& value);
bool Read(const Yaml& from, Rect& value);
bool Read(const Yaml& from, Bounds& value);
bool Read(const Yaml& from, LayerMask& value);
bool Read(const Yaml& from, ValueCurve& value);
bool Read(const Yaml& from, Gradient& value);

namespace detail {
// "Colour::Red, Colour::Blue, (Colour)2, …": the compiler writes the names of all values into one text.
template<class E, E... values>
constexpr const char* NamesInside()
{
    return __PRETTY_FUNCTION__;
}
template<class E, int first, int... n>
constexpr const char* NamesFrom(std::integer_sequence<int, n...>)
{
    return NamesInside<E, static_cast<E>(first + n)...>();
}
std::vector<EnumMember> MembersFrom(const char* names, int first);

// Only enumeration members with values in this range have names: −2 … 255, or less if the underlying type has a smaller range.
template<class E>
constexpr int lowestMember = std::is_signed_v<std::underlying_type_t<E>> ? -2 : 0;
template<class E>
constexpr int highestMember = std::is_same_v<std::underlying_type_t<E>, int8_t> ? 127 : 255;
}

// Names and values of an enumeration, sorted by value. If two members have the same value, only the first is listed. Values below −2 or
// above 255 have no names, unless the enumeration specialises this function to return its own table.
template<class E>
std::span<const EnumMember> EnumMembers()
{
    static_assert(std::is_enum_v<E>);
    constexpr int first = detail::lowestMember<E>, count = detail::highestMember<E> - first + 1;
    static const std::vector<EnumMember> members =
        detail::MembersFrom(detail::NamesFrom<E, first>(std::make_integer_sequence<int, count>()), first);
    return members;
}

const EnumMember* FindMember(std::span<const EnumMember> members, std::string_view name, bool anyCase = false);
std::string_view MemberName(std::span<const EnumMember> members, int value); // "" when there is none

template<class E>
std::optional<E> ParseEnum(std::string_view name, bool anyCase = false)
{
    const EnumMember* member = FindMember(EnumMembers<E>(), name, anyCase);
    return member ? std::optional(static_cast<E>(member->value)) : std::nullopt;
}
template<class E>
std::string_view EnumName(E value)
{
    return MemberName(EnumMembers<E>(), static_cast<int>(value));
}

// A value of any enumeration, for instance the key of a state.
class EnumValue {
public:
    EnumValue() = default;
    template<class E>
        requires std::is_enum_v<E>
    EnumValue(E value) : m_Type(&typeid(E)),
                         m_Members(&EnumMembers<E>),
                         m_Number(static_cast<int>(value))
    {
    }
    int Number() const { return m_Number; }
    std::string_view Name() const { return m_Members ? MemberName(m_Members(), m_Number) : std::string_view(); }
    explicit operator bool() const { return m_Type != nullptr; }
    bool operator==(const EnumValue& other) const
    {
        return m_Number == other.m_Number && (m_Type == other.m_Type || (m_Type && other.m_Type && *m_Type == *other.m_Type));
    }

private:
    const std::type_info* m_Type = nullptr;
    std::span<const EnumMember> (*m_Members)() = nullptr;
    int m_Number = 0;
};

namespace detail {
template<class T>
concept HasFields = requires { T::template ListFields<T>(); };
template<class T>
concept HasReadFunction = requires(const Yaml& from, T& value) { Read(from, value); };

template<class T>
constexpr bool isVector = false;
template<class E>
constexpr bool isVector<std::vector<E>> = true;
template<class T>
constexpr bool isRef = false;
template<class E>
constexpr bool isRef<Ref<E>> = true;
template<class T>
constexpr bool isShared = false;
template<class E>
constexpr bool isShared<Shared<E>> = true;

template<class T>
constexpr Type MakeType();
}
template<class T>
inline constexpr Type typeOf = detail::MakeType<T>();

namespace detail {
template<class T>
void Assign(void* to, const void* from)
{
    *static_cast<T*>(to) = *static_cast<const T*>(from);
}

template<class E>
Object* GetReference(const void* reference)
{
    E* target = static_cast<const Ref<E>*>(reference)->Get();
    if constexpr (std::is_convertible_v<E*, Object*>)
        return target;
    else
        return dynamic_cast<Object*>(target);
}
template<class E>
bool SetReference(void* reference, Object* to)
{
    static_assert(sizeof(E) > 0, "the field refers to an incomplete class: include its header in the file with REGISTER");
    E* target = dynamic_cast<E*>(to);
    *static_cast<Ref<E>*>(reference) = target;
    return target || !to;
}

template<class T>
constexpr Type MakeType()
{
    Type type;
    type.size = sizeof(T);
    type.info = &typeid(T);
    type.swap = [](void* one, void* other) { std::swap(*static_cast<T*>(one), *static_cast<T*>(other)); };
    if constexpr (HasReadFunction<T>)
        type.read = [](const Yaml& from, void* value) { return Read(from, *static_cast<T*>(value)); };

    if constexpr (HasFields<T>) {
        type.kind = Type::Kind::Record;
        type.fields = &T::template ListFields<T>;
    } else if constexpr (HasReadFunction<T>) {
        type.assign = &Assign<T>;
    } else if constexpr (std::is_same_v<T, bool>) {
        type.kind = Type::Kind::Bool;
    } else if constexpr (std::is_integral_v<T>) {
        type.kind = Type::Kind::Integer;
        type.isSigned = std::is_signed_v<T>;
    } else if constexpr (std::is_floating_point_v<T>) {
        type.kind = Type::Kind::Float;
    } else if constexpr (std::is_same_v<T, std::string>) {
        type.kind = Type::Kind::String;
        type.assign = &Assign<T>;
    } else if constexpr (std::is_enum_v<T>) {
        type.kind = Type::Kind::Enum;
        type.isSigned = std::is_signed_v<std::underlying_type_t<T>>;
        type.members = &EnumMembers<T>;
    } else if constexpr (isVector<T>) {
        using E = typename T::value_type;
        static_assert(!std::is_same_v<E, bool>, "the elements of std::vector<bool> have no addresses: use another type");
        type.kind = Type::Kind::List;
        type.element = &typeOf<E>;
        type.count = [](const void* list) { return static_cast<const T*>(list)->size(); };
        type.resize = [](void* list, size_t count) { static_cast<T*>(list)->resize(count); };
        type.at = [](const void* list, size_t index) -> void* { return const_cast<E*>(&(*static_cast<const T*>(list))[index]); };
    } else if constexpr (isRef<T>) {
        using E = std::remove_reference_t<decltype(*std::declval<T>())>;
        type.kind = Type::Kind::Reference;
        type.target = []() -> const std::type_info& { return typeid(E); };
        type.id = [](const void* reference) { return static_cast<const T*>(reference)->Id(); };
        type.get = &GetReference<E>;
        type.set = &SetReference<E>;
        type.assign = &Assign<T>;
    } else if constexpr (isShared<T>) {
        using E = std::remove_reference_t<decltype(*std::declval<T>())>;
        type.kind = Type::Kind::Shared;
        type.element = &typeOf<E>;
        type.assign = &Assign<T>;
        type.at = [](const void* shared, size_t) -> void* { return static_cast<const T*>(shared)->Get(); };
        if constexpr (!std::is_abstract_v<E>)
            type.make = [](void* shared, bool isNull) { *static_cast<T*>(shared) = isNull ? T() : T::Make(); };
    } else
        static_assert(HasFields<T>, "a field of this type needs RECORD(…) in the type, or a function bool Read(const Yaml&, T&)");
    return type;
}
}
}
