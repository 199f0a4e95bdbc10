#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/data/Resources.h"
#include "game/foundation/BRMonoBehaviour.h"

// A clip in use. Its samples are unloaded when its last user releases it.
struct ClipCache {
    Ref<AudioClip> Clip;
    int Usages = 0;
    std::string Path; // the clip's name
};

// Finds clips by name in bundles (folders of sounds), and counts their users.
class AudioCache : public BRGameObject {
public:
    void LoadBundle(std::string_view path); // loads the main bundle; logs an error if it has no files
    void LoadAdditionalBundle(Bundle bundle) { m_AdditionalBundles.push_back(std::move(bundle)); } // searched before the main one
    void UnloadAdditionalBundles(); // their clips are loaded again at the next use, even those in use now

    Shared<ClipCache> RetainClip(const std::string& name);        // adds a user; null if no bundle contains the clip
    Routine RetainClipAsync(std::string name);                    // like RetainClip, but delays no frame
    AudioClip::Loading LoadSamplesAsync(const std::string& name); // loads the samples in the background, for use soon after
    void ReleaseClipNow(const std::string& name);
    void ReleaseClip(const Shared<ClipCache>& clip); // for users who have kept the result of RetainClip

    void OnDestroy() override;

private:
    struct Found {
        Ref<AudioClip> clip;
        bool isAdditional = false;
    };
    Found FindClip(const std::string& name) const;
    Shared<ClipCache> AddEntry(const std::string& name, const Found& found);

    std::map<std::string, Shared<ClipCache>> m_Cache;
    std::vector<Shared<ClipCache>> m_Unlisted; // clips of unloaded bundles that are still in use; no longer in m_Cache
    std::set<std::string> m_FromAdditional;
    std::optional<Bundle> m_AudioBundle;
    std::vector<Bundle> m_AdditionalBundles;

    CLASS(AudioCache, BRGameObject)
};
