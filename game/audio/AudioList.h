#pragma once
#include "engine/data/Registry.h"

using namespace engine;

// Game code never names a sound by its text: AudioList::Sounds::GEN_FLOOR_BOUNCE. Ids are built as AREA_Name; an area's clips are loaded
// and unloaded together. "Dummy" in an id stands for the theme or the character, and is replaced before the sound is played.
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
