#include "Types.h"

namespace engine {
std::vector<EnumMember> detail::MembersFrom(const char* names, int first)
{
    // "… [E = Colour, values = <(Colour)-2, …, Colour::Red, …>]": a value written as a cast, such as (Colour)-2, has no name.
    std::vector<EnumMember> members;
    std::string_view text = names;
    text.remove_prefix(text.find("values = <") + 10);
    text.remove_suffix(2);
    for (int value = first;; ++value) {
        const size_t end = text.find(", ");
        std::string_view name = text.substr(0, end);
        name.remove_prefix(name.rfind(':') + 1);
        if (name.find(')') == name.npos)
            members.push_back({name, value});
        if (end == text.npos)
            break;
        text.remove_prefix(end + 2);
    }
    return members;
}

const EnumMember* FindMember(std::span<const EnumMember> members, std::string_view name, bool anyCase)
{
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    for (const EnumMember& member : members)
        if (member.name == name || (anyCase && std::equal(name.begin(), name.end(), member.name.begin(), member.name.end(),
                                                          [&](char a, char b) { return lower(a) == lower(b); })))
            return &member;
    return nullptr;
}

std::string_view MemberName(std::span<const EnumMember> members, int value)
{
    for (const EnumMember& member : members)
        if (member.value == value)
            return member.name;
    return {};
}
}
