#include "VorkaleeAudio.h"
#include "engine/audio/Audio.h"
#include "game/foundation/D.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/net/AppRunningInBackground.h"
#include "game/session/ServerPrefs.h"

REGISTER(VorkaleeAudioManager)
REGISTER(VorkaleeAudioSetup)

using AudioList::Sounds;

void VorkaleeAudioManager::OnCreate()
{
    GlobalAudioManager::OnCreate();
    MaxMusicVolume = Audio::Parameter("MusicVolume").value_or(0);
    MaxSfxVolume = Audio::Parameter("SfxVolume").value_or(0);
    MaxVoiceoverVolume = Audio::Parameter("VoiceOverVolume").value_or(0);
}

void VorkaleeAudioSetup::OnCreate()
{
    BRGameObject::OnCreate();
    m_AudioManager = object->Get<VorkaleeAudioManager>();
    m_AudioManager->LoadAudioBundle(RididiEnvironment::IsClient() ? "Bundles/AudioClient" : "Bundles/AudioServer");
    LoadLocalizedBundles(BriLoc::Instance().CurrentLangCode());

    BREvents::AddListener(this, &VorkaleeAudioSetup::OnLanguageChanged);
    BREvents::AddListener(this, &VorkaleeAudioSetup::OnPreloaded);
    BREvents::AddListener(this, &VorkaleeAudioSetup::OnUnloaded);
    BREvents::AddListener(this, &VorkaleeAudioSetup::OnClipStarted);
    BREvents::AddListener(this, &VorkaleeAudioSetup::OnClipStopped);
    BREvents::AddListener(this, &VorkaleeAudioSetup::OnChangeMusic);
    BREvents::AddListener(this, &VorkaleeAudioSetup::OnChangeAmbient);
    BREvents::AddListener(this, &VorkaleeAudioSetup::OnPauseLevel);

    m_TrackManager = object->Add<AudioTrackManager>();
    m_TrackManager->AddTrack();
    m_TrackManager->AddTrack();
    m_TrackManager->OnFadeinStart.Add(this, &VorkaleeAudioSetup::OnFadeinStart);
}

void VorkaleeAudioSetup::OnFirstFrame()
{
    for (const char* prefix : {"GEN", "CHS", "RESULT"})
        StartRoutine(m_AudioManager->PreloadAudioAsync(prefix));
    const ServerPrefs& prefs = ServerPrefs::Instance();
    AudioHelper::SetMixerParameter("MusicVolume", AudioHelper::LinearToDecibel(prefs.MusicVolume, m_AudioManager->MaxMusicVolume));
    AudioHelper::SetMixerParameter("SfxVolume", AudioHelper::LinearToDecibel(prefs.SfxVolume, m_AudioManager->MaxSfxVolume));
    AudioHelper::SetMixerParameter("VoiceOverVolume",
                                   AudioHelper::LinearToDecibel(prefs.VoiceOverVolume, m_AudioManager->MaxVoiceoverVolume));
}

// Opens the bundle of the language, or else the first available fallback. The global fallback has fallbacks, too: in some markets it is
// American English, which has no voices of its own.
static std::optional<Bundle> OpenLocalized(const std::string& path, const std::string& language,
                                           const std::vector<BriLocReplacementCultureCode>& fallbacks)
{
    std::vector<std::string> candidates;
    for (const std::string& code : {language, BriLoc::Instance().Settings().GlobalFallbackLanguage}) {
        candidates.push_back(code);
        for (const BriLocReplacementCultureCode& fallback : fallbacks)
            if (fallback.OriginalCode == code)
                candidates.push_back(fallback.ReplacementCode);
    }
    for (const std::string& candidate : candidates) {
        const std::string name = path + "_" + candidate;
        if (auto bundle = Bundle::Open(name)) {
            D::LocLog("Asset bundle loaded: " + name);
            return bundle;
        }
        D::LocError("Asset bundle load failed: " + name);
    }
    return {};
}

void VorkaleeAudioSetup::LoadLocalizedBundles(const std::string& language)
{
    m_AudioManager->UnloadAdditionalBundles();
    if (RididiEnvironment::IsClient())
        return;
    const BriLocSettings& settings = BriLoc::Instance().Settings();
    if (auto voices = OpenLocalized("Bundles/AudioServer", language, settings.FallbackAudioLangCodes))
        m_AudioManager->LoadAdditionalBundle(std::move(*voices));
    m_PresentSubtitles.clear();
    m_SubtitlesLangBundle = OpenLocalized("Bundles/AudioServerSubtitles", language, settings.FallbackSubtitlesLangCodes);
    if (!m_SubtitlesLangBundle)
        return;
    for (const std::string& name : m_SubtitlesLangBundle->Names())
        if (name.ends_with(".txt"))
            m_PresentSubtitles[LowerCase(name.substr(0, name.size() - 4))] = name;
    D::LocLog("Subtitle count: " + std::to_string(m_PresentSubtitles.size()));
}

void VorkaleeAudioSetup::OnLanguageChanged(const LanguageChangedEvent& event)
{
    LoadLocalizedBundles(event.To);
    for (const std::string& prefix : std::vector(m_PreloadedPrefixes)) {
        m_AudioManager->UnloadAudio(prefix);
        StartRoutine(m_AudioManager->PreloadAudioAsync(prefix));
    }
}

void VorkaleeAudioSetup::OnPreloaded(const OnPreloadedAudio& event) { m_PreloadedPrefixes.push_back(event.Prefix); }
void VorkaleeAudioSetup::OnUnloaded(const OnUnloadedAudio& event)
{
    if (const auto found = std::find(m_PreloadedPrefixes.begin(), m_PreloadedPrefixes.end(), event.Prefix);
        found != m_PreloadedPrefixes.end())
        m_PreloadedPrefixes.erase(found);
}

void VorkaleeAudioSetup::OnClipStarted(const OnAudioBeganPlaying& event)
{
    if (m_AudioManager->Paused())
        m_AudioManager->SetAudioGroupsPaused(true, &m_VoiceMixerGroups, nullptr);
    const auto found = m_PresentSubtitles.find(LowerCase(event.ClipName));
    if (found == m_PresentSubtitles.end())
        return;
    D::LocLog("Should play subtitle: " + event.ClipName);
    const Ref<TextFile> file = m_SubtitlesLangBundle->Load<TextFile>(found->second);
    if (!file || file->text.empty())
        return;
    D::LocLog("Have subtitle data!");
    OnSubtitledAudioStarted started;
    started.FileName = event.ClipName;
    // On failure the clip plays without subtitles.
    if (!Guard(this, "ParseItems", [&] { started.Items = SrtParser::ParseItems(file->text); }))
        return;
    m_CurrentSubtitledClip = event.ClipName;
    BREvents::Raise(started);
}
void VorkaleeAudioSetup::OnClipStopped(const OnAudioStoppedPlaying& event)
{
    if (!event.ClipName.empty() && event.ClipName == m_CurrentSubtitledClip)
        BREvents::Raise(OnSubtitledAudioStopped());
}

void VorkaleeAudioSetup::OnChangeMusic(const ChangeMusicEvent& event)
{
    if (event.MusicId == m_CurrentMusicId)
        return;
    if (event.SwitchTrack)
        m_TrackManagerTrack = 1 - m_TrackManagerTrack;
    m_TrackManager->QueuePart(event.MusicId, m_TrackManagerTrack, event.SwitchTrack);
    m_TrackManager->QueuePart(Sounds::NONE, 1 - m_TrackManagerTrack, event.SwitchTrack);
    m_CurrentMusicId = event.MusicId;
}

void VorkaleeAudioSetup::OnFadeinStart()
{
    if (m_TrackManager->Tweakables().TransitionSound != Sounds::NONE)
        StartRoutine(PlayTransitionSoundCR());
}
Routine VorkaleeAudioSetup::PlayTransitionSoundCR()
{
    const AudioTweakables& tweakables = m_TrackManager->Tweakables();
    co_await Seconds(tweakables.MusicTransitionDuration * tweakables.TransitionSoundStart);
    AudioHelper::PlayAudio(m_TrackManager->Tweakables().TransitionSound);
}

void VorkaleeAudioSetup::OnChangeAmbient(const ChangeAmbientEvent& event)
{
    if (event.AmbientId == m_CurrentAmbientId && m_CurrentAmbientSource.IsPlaying())
        return;
    D::AudioLog("Stopping ambient: " + std::string(EnumName(m_CurrentAmbientId)));
    m_CurrentAmbientSource = AudioClipHandle::ReleaseHandle(m_CurrentAmbientSource);
    m_CurrentAmbientId = Sounds::NONE;
    if (event.AmbientId == Sounds::NONE)
        return;
    m_CurrentAmbientSource = AudioHelper::PlayAudio(PlayConfig{.SoundID = std::string(AudioList::Get(event.AmbientId)), .Loop = true});
    D::AudioLog("Playing ambient: " + std::string(AudioList::Get(event.AmbientId)) + " key: " + std::string(EnumName(event.AmbientId)));
    if (m_CurrentAmbientSource)
        m_CurrentAmbientId = event.AmbientId;
}

// A paused game silences effects and voices, but not the music. A game in the background silences the music, too.
void VorkaleeAudioSetup::OnPauseLevel(const TimeManagerAudioPausedLevelChanged& event)
{
    const Ref<AppRunningInBackground> app = AppRunningInBackground::Instance(); // null while the game shuts down
    const bool isPaused = event.PauseLevel > 0, isInBackground = app && app->IsInBackground();
    m_AudioManager->SetPaused(isPaused);
    D::AudioLogFormat("Setting audio paused {0}, in bg now: {1}", isPaused, isInBackground);
    if (!isInBackground && m_MusicPaused)
        m_AudioManager->SetAudioGroupsPaused(false, &m_MusicMixerGroups, nullptr);
    m_AudioManager->SetAudioGroupsPaused(isPaused, nullptr, isPaused && isInBackground ? nullptr : &m_MusicMixerGroups);
    m_MusicPaused = isPaused && isInBackground;
}
