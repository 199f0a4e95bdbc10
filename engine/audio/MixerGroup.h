#pragma once
#include "engine/data/Registry.h"

namespace engine {
// A common volume for many sounds. Master is the parent of Music, SFX and VO.
class MixerGroup : public Asset {
public:
    Ref<MixerGroup> parent;
    float level = 0;       // decibels: the authored level, which the game treats as full volume; −80 is silence
    std::string parameter; // name for Audio::SetParameter, which changes the current level but never this asset

    MixerGroup();
    ~MixerGroup() override;
    float Gain() const; // current gain as a factor, including all parents

    CLASS(MixerGroup, Asset, parent, level, parameter)
};
}
