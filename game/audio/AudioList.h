#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// Game code refers to sounds by enum values, never by text: AudioList::Sounds::GEN_FLOOR_BOUNCE. Ids have the form AREA_Name, and the clips
// of an area are loaded and unloaded together. "Dummy" in an id stands for a theme or a character, and is replaced before the sound plays.
namespace AudioList {
enum class Sounds : int32_t {
    NONE = 0, // no sound is chosen
#define SOUND(member, id, number) member = number,
#include "AudioNamed.inc"
#undef SOUND
};

std::string_view Get(Sounds sound); // its id; "" for NONE
std::span<const EnumMember> Members();
}

template<>
inline std::span<const EnumMember> engine::EnumMembers<AudioList::Sounds>()
{
    return AudioList::Members();
}
