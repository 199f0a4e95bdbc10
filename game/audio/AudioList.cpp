#include "AudioList.h"

namespace AudioList {
static constexpr EnumMember members[] = {
    {"NONE", 0},
#define SOUND(member, id, number) {#member, number},
#include "AudioList.inc"
#include "AudioNamed.inc"
#undef SOUND
};
std::span<const EnumMember> Members() { return members; }

std::string_view Get(Sounds sound)
{
    static const std::unordered_map<int32_t, std::string_view> ids{
#define SOUND(member, id, number) {number, id},
#include "AudioList.inc"
#include "AudioNamed.inc"
#undef SOUND
    };
    const auto found = ids.find(static_cast<int32_t>(sound));
    return found != ids.end() ? found->second : std::string_view();
}
}
