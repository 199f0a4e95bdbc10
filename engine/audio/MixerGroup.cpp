#include "MixerGroup.h"
#include "Audio.h"

namespace engine {
REGISTER(MixerGroup)

static std::vector<MixerGroup*>& Groups()
{
    static std::vector<MixerGroup*> groups;
    return groups;
}

// Current levels, by parameter. They are kept apart from the authored levels, which the game reads as full volume.
static std::map<std::string, float, std::less<>> runningLevels;

MixerGroup::MixerGroup() { Groups().push_back(this); }

MixerGroup::~MixerGroup() { std::erase(Groups(), this); }

float MixerGroup::Gain() const
{
    const auto running = parameter.empty() ? runningLevels.end() : runningLevels.find(parameter);
    const float decibels = running == runningLevels.end() ? level : running->second;
    if (decibels <= -80)
        return 0;
    return std::pow(10.f, decibels / 20) * (parent ? parent->Gain() : 1);
}

bool Audio::SetParameter(std::string_view name, float decibels)
{
    if (!Parameter(name))
        return false;
    runningLevels.insert_or_assign(std::string(name), decibels);
    return true;
}

std::optional<float> Audio::Parameter(std::string_view name)
{
    for (const MixerGroup* group : Groups())
        if (!name.empty() && group->parameter == name) {
            const auto running = runningLevels.find(name);
            return running == runningLevels.end() ? group->level : running->second;
        }
    return {};
}
}
