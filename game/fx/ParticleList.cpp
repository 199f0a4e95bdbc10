#include "ParticleList.h"

namespace ParticleList {
static constexpr EnumMember members[] = {
    {"NONE", 0},
#define PARTICLE(member, name, number) {#member, number},
#include "ParticleList.inc"
#include "ParticleNamed.inc"
#undef PARTICLE
};
std::span<const EnumMember> Members() { return members; }

std::string_view Get(ParticleSystems system)
{
    static const std::unordered_map<int32_t, std::string_view> names{
#define PARTICLE(member, name, number) {number, name},
#include "ParticleList.inc"
#include "ParticleNamed.inc"
#undef PARTICLE
    };
    const auto found = names.find(static_cast<int32_t>(system));
    return found != names.end() ? found->second : std::string_view();
}
}
