#include "AudioClipPlayer.h"
#include "game/foundation/D.h"
#include "GlobalAudioManager.h"

REGISTER(AudioClipPlayer)

AudioClipPlayer* AudioClipHandle::Player() const
{
    AudioClipPlayer* player = m_Player.Get();
    return player && m_Request && player->m_Request == m_Request ? player : nullptr;
}

Ref<AudioSource> AudioClipHandle::UnsafeAudioSource() const { return Player() ? &Player()->Source() : nullptr; }

void AudioClipHandle::Play() const
{
    if (Player())
        Player()->Source().Play();
}
void AudioClipHandle::Stop() const
{
    if (Player())
        Player()->Source().Stop();
}
void AudioClipHandle::PlayScheduled(double dspTime) const
{
    if (Player())
        Player()->Source().PlayScheduled(dspTime);
}
void AudioClipHandle::SetScheduledEndTime(double dspTime) const
{
    if (Player())
        Player()->Source().SetScheduledEnd(dspTime);
}
void AudioClipHandle::Pause() const
{
    if (!Player())
        return;
    D::AudioLog("Pausing " + Player()->object->name);
    Player()->Source().Pause();
}
void AudioClipHandle::UnPause() const
{
    if (!Player())
        return;
    D::AudioLog("UnPausing " + Player()->object->name);
    Player()->Source().UnPause();
}
void AudioClipHandle::StopAndRelease() const
{
    if (Player())
        Player()->ReleaseClip();
}
void AudioClipHandle::SetPitch(float pitch) const
{
    if (Player())
        Player()->Source().pitch = pitch;
}
void AudioClipHandle::SetVolume(float volume) const
{
    if (Player())
        Player()->Source().volume = volume;
}
void AudioClipHandle::SetTime(float seconds) const
{
    if (Player())
        Player()->Source().SetTime(seconds);
}
void AudioClipHandle::SetLoop(bool loop) const
{
    if (Player())
        Player()->Source().loop = loop;
}
float AudioClipHandle::ClipLength() const
{
    if (Player() && Player()->Source().clip)
        return Player()->Source().clip->length;
    D::AudioWarning("No clip found!");
    return 0;
}
float AudioClipHandle::ClipDurationToEnd() const
{
    const float length = ClipLength();
    return length > 0 ? length - Player()->Source().Time() : 0;
}
bool AudioClipHandle::IsPlaying() const { return Player() && Player()->Source().IsPlaying(); }
Ref<engine::MixerGroup> AudioClipHandle::MixerGroup() const { return Player() ? Player()->Source().group : nullptr; }

static void Change(AudioClipPlayer* player, const ValueCurve& curve, float duration, bool destroy, EFadeType type)
{
    if (!player || curve.keys.empty())
        return;
    if (duration > 0)
        player->Fade(curve, 0, duration, destroy, type);
    else if (destroy)
        player->ReleaseClip();
}
void AudioClipHandle::ChangeVolume(const ValueCurve& curve, float duration, bool destroyAfterDone) const
{
    Change(Player(), curve, duration, destroyAfterDone, EFadeType::VOLUME);
}
void AudioClipHandle::ChangePitch(const ValueCurve& curve, float duration, bool destroyAfterDone) const
{
    Change(Player(), curve, duration, destroyAfterDone, EFadeType::PITCH);
}

WaitUntilAudioClipStarted::WaitUntilAudioClipStarted(const AudioClipHandle& handle)
    : m_Handle(handle.IsPlaying() ? AudioClipHandle() : handle)
{
}
bool WaitUntilAudioClipStarted::IsActive() const
{
    const AudioClipPlayer* player = m_Handle.Player();
    return player && !player->HasStarted();
}

WaitForPausedAudioRealtime::WaitForPausedAudioRealtime(float duration)
    : m_EndTime(GlobalAudioManager::Instance()->PausableAudioTime() + duration)
{
}
bool WaitForPausedAudioRealtime::IsActive() const { return GlobalAudioManager::Instance()->PausableAudioTime() < m_EndTime; }

void AudioClipPlayer::OnCreate()
{
    BRGameObject::OnCreate();
    m_Source = object->GetOrAdd<AudioSource>();
}

void AudioClipPlayer::SetClip(GlobalAudioManager& manager, AudioManagerCategory& category, Shared<ClipCache> clip,
                              Ref<Transform> trackObject, float releaseDelayGameTime, float releaseDelayRealTime)
{
    m_AudioManager = manager;
    m_Category = &category;
    m_Clip = clip;
    m_Request = ++m_LastRequest;
    m_HasStarted = false;
    m_Source->clip = clip->Clip;
    SetFilters();
    if (trackObject)
        StartRoutine(TrackCR(trackObject));
    if (releaseDelayGameTime != 0 || releaseDelayRealTime != 0)
        StartRoutine(ReleaseCR(releaseDelayGameTime, releaseDelayRealTime));
}

Routine AudioClipPlayer::TrackCR(Ref<Transform> target)
{
    for (; target; co_await NextFrame())
        transform().SetPosition(target->Position());
}

Routine AudioClipPlayer::ReleaseCR(float gameTime, float realTime)
{
    if (gameTime > 0)
        co_await Seconds(gameTime);
    co_await WaitForPausedAudioRealtime(realTime);
    ReleaseClip();
}

// Filters are created once per object and then only switched on and off.
template<class Filter, class Values>
static void SetFilter(SceneObject& object, const AudioManagerCategory& category, AudioManagerCategory::EAudioFilter kind,
                      const Values& values)
{
    if (category.Uses(kind)) {
        const Ref<Filter> filter = object.GetOrAdd<Filter>();
        static_cast<Values&>(*filter) = values;
        filter->SetEnabled(true);
    } else if (const Ref<Filter> filter = object.Get<Filter>())
        filter->SetEnabled(false);
}

void AudioClipPlayer::SetFilters()
{
    using Category = AudioManagerCategory;
    const AudioFiltersHolder& filters = m_Category->AudioFilters;
    SetFilter<LowPassFilter, LowPassValues>(*object, *m_Category, Category::LowPass, filters.LowPass);
    SetFilter<HighPassFilter, HighPassValues>(*object, *m_Category, Category::HighPass, filters.HighPass);
    SetFilter<ChorusFilter, ChorusValues>(*object, *m_Category, Category::Chorus, filters.Chorus);
    SetFilter<DistortionFilter, DistortionValues>(*object, *m_Category, Category::Distortion, filters.Distortion);
    SetFilter<EchoFilter, EchoValues>(*object, *m_Category, Category::Echo, filters.Echo);
    SetFilter<ReverbFilter, ReverbValues>(*object, *m_Category, Category::Reverb, filters.Reverb);
}

void AudioClipPlayer::PlayDelayed(float delay)
{
    if (delay <= 0)
        StartPlaying();
    else
        StartRoutine(PlayDelayedCR(delay));
}
Routine AudioClipPlayer::PlayDelayedCR(float delay)
{
    co_await Seconds(delay);
    StartPlaying();
}

void AudioClipPlayer::StartPlaying()
{
    const AudioFadeData &in = m_Category->AudioFilters.FadeIn, &out = m_Category->AudioFilters.FadeOut;
    const bool fadesIn = m_Category->Uses(AudioManagerCategory::FadeIn), fadesOut = m_Category->Uses(AudioManagerCategory::FadeOut);
    if (fadesIn)
        SetFaded(in.Type, in.Fade.Evaluate(0));
    m_Source->Play();
    m_HasStarted = true;
    BREvents::Raise(OnAudioBeganPlaying{.ClipName = m_Clip->Path});
    if (fadesIn)
        Fade(in.Fade, 0, in.Fade.EndTime(), false, in.Type);
    if (fadesOut)
        Fade(out.Fade, m_Source->clip->length - out.Fade.EndTime(), out.Fade.EndTime(), false, out.Type);
}

void AudioClipPlayer::SetFaded(EFadeType type, float value) { (type == EFadeType::PITCH ? m_Source->pitch : m_Source->volume) = value; }

void AudioClipPlayer::Fade(const ValueCurve& curve, float waitDuration, float duration, bool destroy, EFadeType type)
{
    StartRoutine(FadeCR(curve, waitDuration, duration, destroy, type));
}

Routine AudioClipPlayer::FadeCR(ValueCurve curve, float waitDuration, float duration, bool destroy, EFadeType type)
{
    if (waitDuration > 0)
        co_await WaitForPausedAudioRealtime(waitDuration);
    m_FadeCR.Stop(); // only one fade at a time, and the last one counts
    m_FadeCR = StartRoutine(FollowCurveCR(curve, duration, destroy, type));
}

Routine AudioClipPlayer::FollowCurveCR(ValueCurve curve, float duration, bool destroy, EFadeType type)
{
    const float start = m_AudioManager->PausableAudioTime();
    for (float time = start; time <= start + duration; time = m_AudioManager->PausableAudioTime()) {
        SetFaded(type, curve.Evaluate(time - start));
        co_await NextFrame();
    }
    if (destroy)
        ReleaseClip();
}

void AudioClipPlayer::ReleaseClip()
{
    if (IsEmpty())
        return;
    m_Request = 0;
    m_Source->Stop();
    OnAudioStoppedPlaying event;
    event.ClipName = m_Clip->Path;
    const Shared<ClipCache> clip = std::exchange(m_Clip, {});
    AudioManagerCategory* const category = std::exchange(m_Category, nullptr);
    BREvents::Raise(event);
    m_Source->clip = nullptr;
    m_Source->group = nullptr;
    StopRoutines();
    m_FadeCR = {};
    if (m_AudioManager)
        m_AudioManager->ClipPlayerFinishedPlaying(*this, *category, clip);
}
