#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// Identifies particle effects. Game code uses the members; content files use the member or the name of the effect's template.
namespace ParticleList {
enum class ParticleSystems : int32_t {
    NONE = 0,
#define PARTICLE(member, name, number) member = number,
#include "ParticleNamed.inc"
#undef PARTICLE
};

std::string_view Get(ParticleSystems system); // name of its template; "" for NONE
std::span<const EnumMember> Members();
}

template<>
inline std::span<const EnumMember> engine::EnumMembers<ParticleList::ParticleSystems>()
{
    return ParticleList::Members();
}
