#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// Game code names an effect by its member, content by either: the member, or the template's name.
namespace ParticleList {
enum class ParticleSystems : int32_t {
    NONE = 0,
#define PARTICLE(member, name, number) member = number,
#include "ParticleNamed.inc"
#undef PARTICLE
};

std::string_view Get(ParticleSystems system); // its template's name; "" for NONE
std::span<const EnumMember> Members();
}

template<>
inline std::span<const EnumMember> engine::EnumMembers<ParticleList::ParticleSystems>()
{
    return ParticleList::Members();
}
