#pragma once
#include "SyncState.h"

// Writes and reads each type of property. Unlike in messages, numbers are not packed.
namespace synced {
inline void Write(NetworkWriter& to, bool value) { to.Bool(value); }
inline void Write(NetworkWriter& to, uint8_t value) { to.PlainByte(value); }
inline void Write(NetworkWriter& to, int32_t value) { to.PlainInt(value); }
inline void Write(NetworkWriter& to, float value) { to.Float(value); }
void Write(NetworkWriter& to, const std::optional<std::string>& value);
void Write(NetworkWriter& to, const SyncArray<uint8_t>& value);
void Write(NetworkWriter& to, const SyncArray<std::string>& value);
inline void Write(NetworkWriter& to, const AssignedEnum& value) { to.PlainByte(value.Number()); }
template<class E>
    requires std::is_enum_v<E>
void Write(NetworkWriter& to, E value)
{
    to.PlainByte(static_cast<uint8_t>(value));
}

inline void Read(NetworkReader& from, bool& value) { value = from.Bool(); }
inline void Read(NetworkReader& from, uint8_t& value) { value = from.PlainByte(); }
inline void Read(NetworkReader& from, int32_t& value) { value = from.PlainInt(); }
inline void Read(NetworkReader& from, float& value) { value = from.Float(); }
void Read(NetworkReader& from, std::optional<std::string>& value);
void Read(NetworkReader& from, SyncArray<uint8_t>& value);
void Read(NetworkReader& from, SyncArray<std::string>& value);
inline void Read(NetworkReader& from, AssignedEnum& value) { value = static_cast<SyncEnum>(from.PlainByte()); }
template<class E>
    requires std::is_enum_v<E>
void Read(NetworkReader& from, E& value)
{
    value = static_cast<E>(from.PlainByte());
}

template<class>
struct OwnerOf;
template<class Record, class T>
struct OwnerOf<T Record::*> {
    using Type = Record;
};

template<class T>
bool IsUnchanged(const T& a, const T& b)
{
    if constexpr (requires { a.IsSameAs(b); })
        return a.IsSameAs(b);
    else if constexpr (std::is_same_v<T, AssignedEnum>)
        return a.Value() == b.Value();
    else
        return a == b;
}
template<class T>
bool IsEqual(const T& a, const T& b)
{
    if constexpr (requires { a.HasEqualValues(b); })
        return a.HasEqualValues(b);
    else
        return IsUnchanged(a, b);
}

inline std::string Text(bool value) { return value ? "True" : "False"; }
inline std::string Text(int32_t value) { return std::to_string(value); }
inline std::string Text(float value) { return ToText(value); }
inline std::string Text(const std::optional<std::string>& value) { return value.value_or(""); }
std::string Text(const SyncArray<uint8_t>& value);
std::string Text(const SyncArray<std::string>& value);
inline std::string Text(const AssignedEnum& value)
{
    const std::string_view name = value.Value().Name();
    return name.empty() ? std::to_string(value.Number()) : std::string(name);
}
template<class E>
    requires std::is_enum_v<E>
std::string Text(E value)
{
    return std::string(EnumName(value));
}
}

// SyncProperty entry = Synced<&GubboClientState::IsInBongoTime>("IsInBongoTime");
template<auto member>
SyncProperty Synced(std::string_view name)
{
    static constexpr auto of = [](auto& state) -> auto& {
        using Record = typename synced::OwnerOf<decltype(member)>::Type;
        if constexpr (std::is_const_v<std::remove_reference_t<decltype(state)>>)
            return static_cast<const Record&>(state).*member;
        else
            return static_cast<Record&>(state).*member;
    };
    return {name,
            [](const SyncState& state, NetworkWriter& to) { synced::Write(to, of(state)); },
            [](SyncState& state, NetworkReader& from) { synced::Read(from, of(state)); },
            [](const SyncState& a, const SyncState& b) { return synced::IsUnchanged(of(a), of(b)); },
            [](const SyncState& a, const SyncState& b) { return synced::IsEqual(of(a), of(b)); },
            [](const SyncState& state) { return synced::Text(of(state)); }};
}
// All properties of a record: its own and those of its base class.
std::vector<SyncProperty> SortedByName(std::vector<SyncProperty> own, const std::vector<SyncProperty>& ofBase);
