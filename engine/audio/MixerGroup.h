#pragma once
#include "engine/data/Registry.h"

namespace engine {
// A volume for many sounds: Master over Music, SFX and VO.
class MixerGroup : public Asset {
public:
    Ref<MixerGroup> parent;
    float level = 0;       // decibels at full volume, as authored; −80 is silence
    std::string parameter; // the name under which Audio::SetParameter moves the running level, which never touches this asset

    MixerGroup();
    ~MixerGroup() override;
    float Gain() const; // as it runs, with all above it

    CLASS(MixerGroup, Asset, parent, level, parameter)
};
}
