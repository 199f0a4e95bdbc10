#include "GlobalAudioManager.h"
#include "engine/audio/Audio.h"
#include "game/foundation/D.h"

REGISTER(BriAudioPreferences)
REGISTER(GlobalAudioManager)

void GlobalAudioManager::OnCreate()
{
    BRGameObject::OnCreate();
    m_Preferences = Resources::Load<BriAudioPreferences>("BriAudioPreferences");
    if (!m_Preferences)
        m_Preferences = New<BriAudioPreferences>();
    m_AudioData->ReconstructTreeChildren();
    m_Leafs = m_AudioData->GetLeafDictionary();
    for (const auto& [id, leaf] : m_Leafs)
        for (const std::string& path : leaf->m_AudioData)
            if (!path.empty())
                m_LeafPrefixes[UpperCase(leaf->IdPrefix())].push_back(AudioManagerCategory::StripResourcePath(path));
    m_LastTime = Audio::Time();
    m_Instance = *this;
}

void GlobalAudioManager::OnFrame()
{
    const double now = Audio::Time();
    if (!m_Paused)
        m_PausableTime += std::max(0., now - m_LastTime); // the mixer's clock restarts when the mixer is opened
    m_LastTime = now;
}

void GlobalAudioManager::SetPaused(bool paused)
{
    if (paused == m_Paused)
        return;
    m_Paused = paused;
    D::AudioLogFormat("Audio Time set to: {0}", paused);
}

AudioClipHandle GlobalAudioManager::PlayAudio(const PlayConfig& config)
{
    if (config.SoundID.empty()) {
        D::AudioWarning("Null config or sound ID: ");
        return {};
    }
    const auto found = m_Leafs.find(config.SoundID);
    if (found == m_Leafs.end()) {
        PlayMissingSound(config.SoundID);
        return {};
    }
    AudioManagerCategory& leaf = *found->second;
    const Shared<ClipCache> clip = GetClip(leaf);
    if (!clip) {
        D::AudioWarning("Null clipToPlay: " + config.SoundID);
        PlayMissingSound(config.SoundID);
        return {};
    }
    const bool startPaused = config.StartPaused.value_or(false);
    if (!startPaused && !CheckCooldown(leaf)) {
        D::AudioWarning("Skipping sound '" + config.SoundID +
                        "' as it would be played too soon or because it is blocked by some playing category");
        Cache().ReleaseClip(clip);
        return {};
    }
    const Ref<AudioClipPlayer> player = Prepare(leaf, clip, config);
    if (!player) { // the pool is empty
        Cache().ReleaseClip(clip);
        return {};
    }
    if (!startPaused) {
        UpdateCooldown(leaf);
        m_CountedPlayers.insert(player->id);
        player->PlayDelayed(config.Delay.value_or(0));
    }
    AudioSource& source = player->Source();
    if (m_AudioMode == AudioMode::STEREO_CONTROL)
        source.panStereo = leaf.m_StereoPan;
    else if (m_AudioMode != AudioMode::AUDIO_2D) {
        const AudioSource3DData& placed = m_Preferences->Default3DSettings;
        source.dopplerLevel = placed.dopplerLevel;
        source.minDistance = placed.minDistance;
        source.maxDistance = placed.maxDistance;
        source.panStereo = placed.panStereo;
        source.rolloffMode = placed.rolloffMode;
        source.spread = placed.spread;
        source.spatialize = placed.spatialize;
        source.spatialBlend = placed.spatialBlend;
        source.spatializePostEffects = placed.spatializePostEffects;
    }
    return player->Handle();
}

bool GlobalAudioManager::CanPlay(const std::string& soundID) const
{
    const auto found = m_Leafs.find(soundID);
    return found == m_Leafs.end() || CheckCooldown(*found->second);
}

Ref<AudioClipPlayer> GlobalAudioManager::Prepare(AudioManagerCategory& leaf, const Shared<ClipCache>& clip, const PlayConfig& config)
{
    const Ref<SceneObject> rented = m_AudioClipPlayerPool->RentObject();
    if (!rented)
        return {};
    const Ref<AudioClipPlayer> player = rented->Get<AudioClipPlayer>();
    if (!player->IsEmpty()) {
        Log::Write(LogKind::Error, "Rented AudioClipPlayer is not empty! Used for " + player->ClipID(), player.Get());
        player->ReleaseClip(); // also stops its sound, updates the counts and empties its handle
        return Prepare(leaf, clip, config);
    }
    player->transform().SetParent(transform());

    AudioSource& source = player->Source();
    const bool in3D = config.In3D.value_or(false), loop = config.Loop.value_or(leaf.m_Loop);
    source.group = leaf.GetClosestBus();
    source.loop = loop;
    source.volume = config.Volume.value_or(leaf.m_Volume);
    source.spatialBlend = in3D ? 1 : 0;
    if (in3D) {
        source.minDistance = config.MinDistance.value_or(1);
        source.maxDistance = config.MaxDistance.value_or(500);
        source.rolloffMode = config.VolumeRolloffMode.value_or(RollOff::Logarithmic);
        player->transform().SetPosition(config.Position ? config.Position->Position() : Vector3(0));
    }
    const float spread = std::abs(config.PitchRandomisation.value_or(leaf.m_PitchRandomizationValue));
    source.pitch = spread > 0 ? 1 + Random::cosmetic.Range(-spread, spread) : 1;

    const bool releasesItself = !loop && !config.StartPaused.value_or(false);
    player->SetClip(*this, leaf, clip, config.Target, releasesItself ? config.Delay.value_or(0) : 0,
                    releasesItself ? clip->Clip->length + .1f : 0);
    return player;
}

void GlobalAudioManager::ClipPlayerFinishedPlaying(AudioClipPlayer& player, AudioManagerCategory& category, const Shared<ClipCache>& clip)
{
    Cache().ReleaseClip(clip);
    if (m_CountedPlayers.erase(player.id))
        for (const AudioManagerCategory* at = category.Parent(); at; at = at->Parent())
            --m_CurrentPlayingCategoryCounts[at->m_UniqueId];
    m_AudioClipPlayerPool->ReturnObject(player.object);
}

// Cooldowns apply to the sound and all categories above it, blocks only to the categories above it.
bool GlobalAudioManager::CheckCooldown(const AudioManagerCategory& leaf) const
{
    for (const AudioManagerCategory* at = &leaf; at; at = at->Parent()) {
        const auto last = m_ClipsLastPlayedTimes.find(at->m_UniqueId);
        if (at->m_NextAllowedAudioDelay >= 0 && last != m_ClipsLastPlayedTimes.end() &&
            Time::game <= last->second + at->m_NextAllowedAudioDelay)
            return false;
        if (at != &leaf)
            for (const int blocking : at->m_BlockedByCategoryIds)
                if (const auto count = m_CurrentPlayingCategoryCounts.find(blocking);
                    count != m_CurrentPlayingCategoryCounts.end() && count->second > 0)
                    return false;
    }
    return true;
}

void GlobalAudioManager::UpdateCooldown(const AudioManagerCategory& leaf)
{
    for (const AudioManagerCategory* at = &leaf; at; at = at->Parent()) {
        m_ClipsLastPlayedTimes[at->m_UniqueId] = Time::game;
        if (at != &leaf)
            ++m_CurrentPlayingCategoryCounts[at->m_UniqueId];
    }
}

void GlobalAudioManager::PlayMissingSound(const std::string& id)
{
    if (id == m_Preferences->MissingSoundTriggerId)
        return;
    D::AudioWarning((m_Leafs.contains(id) ? "Missing clip for trigger: " : "Missing trigger: ") + id);
    if (m_Preferences->PlayMissingSound && !m_Preferences->MissingSoundTriggerId.empty())
        PlayAudio({.SoundID = m_Preferences->MissingSoundTriggerId});
}

void GlobalAudioManager::SetAudioGroupsPaused(bool paused, const std::vector<Ref<MixerGroup>>* includeGroups,
                                              const std::vector<Ref<MixerGroup>>* excludeGroups)
{
    for (const Ref<SceneObject>& rented : std::vector(m_AudioClipPlayerPool->RentedObjects())) {
        const AudioClipHandle handle = rented ? rented->Get<AudioClipPlayer>()->Handle() : AudioClipHandle();
        if (!handle || (excludeGroups && Contains(*excludeGroups, handle.MixerGroup())) ||
            (includeGroups && !Contains(*includeGroups, handle.MixerGroup())))
            continue;
        if (paused)
            handle.Pause();
        else
            handle.UnPause();
    }
}

void GlobalAudioManager::SetMixerParameter(std::string_view name, float decibels) { Audio::SetParameter(name, decibels); }

AudioCache& GlobalAudioManager::Cache()
{
    if (!m_Cache)
        m_Cache = object->Add<AudioCache>();
    return *m_Cache;
}

Shared<ClipCache> GlobalAudioManager::GetClip(AudioManagerCategory& leaf)
{
    const std::string name = leaf.NextClip();
    return name.empty() ? Shared<ClipCache>() : Cache().RetainClip(name);
}

void GlobalAudioManager::LoadAudioBundle(std::string_view path) { Cache().LoadBundle(path); }
void GlobalAudioManager::LoadAdditionalBundle(Bundle bundle) { Cache().LoadAdditionalBundle(std::move(bundle)); }
void GlobalAudioManager::UnloadAdditionalBundles()
{
    if (m_Cache)
        m_Cache->UnloadAdditionalBundles();
}

const std::vector<std::string>* GlobalAudioManager::ClipsOf(const std::string& prefix) const
{
    const auto found = m_LeafPrefixes.find(prefix);
    return found != m_LeafPrefixes.end() ? &found->second : nullptr;
}

static void AnnouncePreloaded(const std::string& prefix, bool isAsync)
{
    D::AudioLog("Preloaded audio with prefix " + prefix);
    BREvents::Raise(OnPreloadedAudio{.Prefix = prefix, .Async = isAsync});
}

void GlobalAudioManager::PreloadAudioSync(std::string prefix)
{
    if (prefix.empty())
        return;
    prefix = UpperCase(prefix);
    D::AudioLog("Preloading audio with prefix " + prefix);
    if (const auto* clips = ClipsOf(prefix))
        for (const std::string& clip : *clips)
            Cache().RetainClip(clip);
    AnnouncePreloaded(prefix, false);
}

Routine GlobalAudioManager::PreloadAudioAsync(std::string prefix)
{
    if (prefix.empty())
        co_return;
    prefix = UpperCase(prefix);
    D::AudioLog("Preloading audio with prefix " + prefix);
    if (const auto* clips = ClipsOf(prefix))
        for (const std::string& clip : *clips)
            co_await StartRoutine(Cache().RetainClipAsync(clip));
    AnnouncePreloaded(prefix, true);
}

Routine GlobalAudioManager::DecodeAhead(std::string prefix)
{
    if (const auto* clips = ClipsOf(UpperCase(prefix)))
        for (const std::string& clip : *clips)
            co_await Cache().LoadSamplesAsync(clip);
}

void GlobalAudioManager::UnloadAudio(std::string prefix)
{
    if (prefix.empty())
        return;
    prefix = UpperCase(prefix);
    D::AudioLog("Unloading preloaded audio with prefix " + prefix);
    if (const auto* clips = ClipsOf(prefix))
        for (const std::string& clip : *clips)
            Cache().ReleaseClipNow(clip);
    BREvents::Raise(OnUnloadedAudio{.Prefix = prefix});
}
