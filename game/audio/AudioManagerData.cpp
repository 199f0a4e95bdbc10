#include "AudioManagerData.h"
#include "game/foundation/D.h"
#include <numeric>

REGISTER(AudioManagerData)

Ref<MixerGroup> AudioManagerCategory::GetClosestBus() const
{
    for (const AudioManagerCategory* at = this; at; at = at->m_Parent)
        if (at->m_DefaultBus)
            return at->m_DefaultBus;
    return {};
}

std::string AudioManagerCategory::StripResourcePath(std::string_view path)
{
    path = path.substr(path.rfind('/') + 1);
    return std::string(path.substr(0, path.rfind('.')));
}

// Chooses a clip at random by weight, but never the last one again. Returns −1 if no other clip has a weight.
int AudioManagerCategory::RandomWeightedAudioData()
{
    if (m_AudioDataWeight.size() != m_AudioData.size())
        m_AudioDataWeight.assign(m_AudioData.size(), 1);
    const auto weight = [&](int clip) { return clip == m_LastSelected ? 0 : m_AudioDataWeight[clip]; };
    const int count = static_cast<int>(m_AudioData.size());
    int total = 0;
    for (int clip = 0; clip < count; ++clip)
        total += weight(clip);
    int drawn = Random::cosmetic.Range(0, total);
    for (int clip = 0; clip < count; ++clip)
        if ((drawn -= weight(clip)) < 0)
            return clip;
    return -1;
}

std::string AudioManagerCategory::NextClip()
{
    if (m_AudioData.empty())
        return "";
    const int chosen = m_SoundRandomization && m_AudioData.size() > 1 ? RandomWeightedAudioData() : -1;
    m_LastSelected = chosen >= 0 ? chosen : (m_LastSelected + 1) % static_cast<int>(m_AudioData.size());
    return StripResourcePath(m_AudioData[m_LastSelected]);
}

void AudioManagerData::ReconstructTreeChildren()
{
    std::map<int, AudioManagerCategory*> byUniqueId;
    for (const auto& category : m_SavedTree) {
        category->m_Children.clear();
        category->m_Parent = nullptr;
        byUniqueId[category->m_UniqueId] = category.Get();
        if (category->m_ParentUniqueId < 0)
            m_TreeData = category.Get();
    }
    for (const auto& category : m_SavedTree) {
        if (category->m_ParentUniqueId < 0)
            continue;
        const auto parent = byUniqueId.find(category->m_ParentUniqueId);
        if (parent == byUniqueId.end()) {
            D::AudioError("No parent found for category: " + std::to_string(category->m_UniqueId) + " - " + category->m_ID);
            continue;
        }
        category->m_Parent = parent->second;
        category->m_Parent->m_Children.push_back(category.Get());
    }
    for (const auto& category : m_SavedTree)
        std::stable_sort(category->m_Children.begin(), category->m_Children.end(),
                         [](const auto* a, const auto* b) { return a->m_OrderIdx < b->m_OrderIdx; });
    D::AudioLog("Audio data loaded!");
}

std::map<std::string, AudioManagerCategory*> AudioManagerData::GetLeafDictionary() const
{
    std::map<std::string, AudioManagerCategory*> leafs;
    const auto walk = [&](const auto& self, const AudioManagerCategory& at) -> void {
        for (AudioManagerCategory* child : at.Children())
            if (!child->IsLeaf())
                self(self, *child);
            else if (!leafs.emplace(child->m_ID, child).second)
                D::AudioError("Sound ID already present:" + child->m_ID);
    };
    if (m_TreeData)
        walk(walk, *m_TreeData);
    return leafs;
}
