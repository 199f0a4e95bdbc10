#include "AudioCache.h"
#include "game/foundation/D.h"

REGISTER(AudioCache)

void AudioCache::LoadBundle(std::string_view path)
{
    m_AudioBundle = Bundle::Open(path);
    if (!m_AudioBundle)
        D::AudioError("No sounds found in '" + std::string(path) + "'. The build makes them from content/sounds");
}

void AudioCache::UnloadAdditionalBundles()
{
    m_AdditionalBundles.clear();
    for (const std::string& name : std::exchange(m_FromAdditional, {}))
        if (const auto found = m_Cache.find(name); found != m_Cache.end()) {
            m_Unlisted.push_back(found->second);
            m_Cache.erase(found);
        }
}

AudioCache::Found AudioCache::FindClip(const std::string& name) const
{
    for (const Bundle& bundle : m_AdditionalBundles)
        if (const Ref<AudioClip> clip = bundle.Load<AudioClip>(name))
            return {clip, true};
    return {m_AudioBundle ? m_AudioBundle->Load<AudioClip>(name) : nullptr};
}

Shared<ClipCache> AudioCache::AddEntry(const std::string& name, const Found& found)
{
    if (!found.clip)
        return {};
    if (found.isAdditional)
        m_FromAdditional.insert(name);
    return m_Cache[name] = Shared<ClipCache>::Make(ClipCache{found.clip, 1, name});
}

Shared<ClipCache> AudioCache::RetainClip(const std::string& name)
{
    if (const auto found = m_Cache.find(name); found != m_Cache.end()) {
        ++found->second->Usages;
        return found->second;
    }
    const Shared<ClipCache> entry = AddEntry(name, FindClip(name));
    if (entry)
        entry->Clip->LoadSamples();
    return entry;
}

Routine AudioCache::RetainClipAsync(std::string name)
{
    if (!m_Cache.contains(name)) {
        const Ref<AudioClip> clip = FindClip(name).clip;
        if (!clip)
            co_return;
        co_await clip->LoadSamplesAsync();
    }
    RetainClip(name); // another caller may have loaded it meanwhile
}

AudioClip::Loading AudioCache::LoadSamplesAsync(const std::string& name)
{
    const Ref<AudioClip> clip = m_Cache.contains(name) ? nullptr : FindClip(name).clip;
    return clip ? clip->LoadSamplesAsync() : AudioClip::Loading();
}

void AudioCache::ReleaseClip(const Shared<ClipCache>& clip)
{
    if (--clip->Usages > 0)
        return;
    if (const auto found = m_Cache.find(clip->Path); found != m_Cache.end() && found->second == clip) {
        m_Cache.erase(found);
        m_FromAdditional.erase(clip->Path);
    }
    std::erase(m_Unlisted, clip);
    if (clip->Clip)
        clip->Clip->UnloadSamples();
}

void AudioCache::ReleaseClipNow(const std::string& name)
{
    if (const auto found = m_Cache.find(name); found != m_Cache.end())
        return ReleaseClip(Shared<ClipCache>(found->second));
    for (const Shared<ClipCache>& clip : m_Unlisted)
        if (clip->Path == name)
            return ReleaseClip(Shared<ClipCache>(clip));
    D::AudioWarning("Clip not found for path: " + name);
}

void AudioCache::OnDestroy()
{
    BRGameObject::OnDestroy();
    for (const auto& [name, clip] : std::exchange(m_Cache, {}))
        clip->Clip->UnloadSamples();
    m_Unlisted.clear();
}
