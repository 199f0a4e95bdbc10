#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/data/Resources.h"
#include "game/foundation/BRMonoBehaviour.h"

// A clip that somebody uses. Its samples are unloaded when nobody does any more.
struct ClipCache {
    Ref<AudioClip> Clip;
    int Usages = 0;
    std::string Path; // the clip's name
};

// Finds clips by name in folders of sounds, and counts who uses them.
class AudioCache : public BRGameObject {
public:
    void LoadBundle(std::string_view path);                                                        // the main one; false files are reported
    void LoadAdditionalBundle(Bundle bundle) { m_AdditionalBundles.push_back(std::move(bundle)); } // asked before the main one
    void UnloadAdditionalBundles(); // what came from them is loaded anew at its next use, also what is in use now

    Shared<ClipCache> RetainClip(const std::string& name);   // one more use; none: no bundle has it
    Routine RetainClipAsync(std::string name);               // the same without stalling the picture
    AudioClip::Loading UnpackAside(const std::string& name); // for somebody who will soon use it
    void ReleaseClipNow(const std::string& name);
    void ReleaseClip(const Shared<ClipCache>& clip); // for those who have kept it

    void OnDestroy() override;

private:
    struct Found {
        Ref<AudioClip> clip;
        bool isAdditional = false;
    };
    Found FindClip(const std::string& name) const;
    Shared<ClipCache> Enter(const std::string& name, const Found& found);

    std::map<std::string, Shared<ClipCache>> m_Cache;
    std::vector<Shared<ClipCache>> m_Leaving; // of bundles that are closed: still used, but no longer found
    std::set<std::string> m_FromAdditional;
    std::optional<Bundle> m_AudioBundle;
    std::vector<Bundle> m_AdditionalBundles;

    CLASS(AudioCache, BRGameObject)
};
