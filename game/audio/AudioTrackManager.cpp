#include "AudioTrackManager.h"
#include "engine/audio/Audio.h"
#include "game/foundation/D.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(AudioTweakables)
REGISTER(AudioTrackManager)

constexpr int64_t HalfBarMilliseconds = 1200;

int AudioTrackManager::AddTrack()
{
    const int number = m_Tracks.empty() ? 0 : m_Tracks.rbegin()->first + 1;
    m_Tracks[number] = std::make_unique<Track>(*this);
    return number;
}

const AudioTweakables& AudioTrackManager::Tweakables() const { return *TarvoxenSettings::AudioTweakables(); }

void AudioTrackManager::QueuePart(AudioList::Sounds part, int track, bool transition)
{
    const AudioTweakables& tweakables = Tweakables();
    const bool isSilence = part == AudioList::Sounds::NONE;
    m_Tracks.at(track)->SwitchTrack(part, transition && !isSilence ? &tweakables.NewMusicFadein : nullptr,
                                    transition && isSilence ? &tweakables.OldMusicFadeout : nullptr);
}

static std::optional<ValueCurve> CopyOf(const ValueCurve* curve) { return curve ? std::optional(*curve) : std::nullopt; }

bool Track::SwitchTrack(AudioList::Sounds part, const ValueCurve* fadeIn, const ValueCurve* fadeOut)
{
    if (m_InTransition) {
        m_Queue.push_back({part, CopyOf(fadeIn), CopyOf(fadeOut)});
        D::AudioWarning("Audio is already in transition right now!, putting in the queue");
        return false;
    }
    m_InTransition = true;
    const int64_t now = static_cast<int64_t>(Audio::Time() * 1000);
    const double wait = (HalfBarMilliseconds - now % HalfBarMilliseconds) / 1000.;
    D::AudioLog("Will wait for: " + ToText(static_cast<float>(wait)));
    const double switchTime = (now + wait * 1000) / 1000;

    m_NextAudioHandle = {};
    if (part != AudioList::Sounds::NONE)
        m_NextAudioHandle = AudioHelper::GetAudio(part);
    m_NextAudioHandle.SetLoop(true);
    m_NextAudioHandle.PlayScheduled(switchTime);
    if (fadeIn)
        m_NextAudioHandle.SetVolume(0);

    const float duration = fadeIn || fadeOut ? m_TrackManager.Tweakables().MusicTransitionDuration : 0;
    m_CurrentAudioHandle.SetScheduledEndTime(switchTime + duration);

    const double fadeStart = Time::real + wait + (duration == 0 ? .1 : 0);
    D::AudioLog("Will start fade at: " + ToText(static_cast<float>(fadeStart)) + "now is " + ToText(static_cast<float>(Time::real)));
    for (const auto& [number, track] : m_TrackManager.m_Tracks)
        if (track.get() == this)
            m_TrackManager.StartRoutine(
                m_TrackManager.ReleaseOldTrackAndReplace(number, fadeStart, duration, CopyOf(fadeIn), CopyOf(fadeOut)));
    return true;
}

Routine AudioTrackManager::FadeCR(AudioClipHandle part, ValueCurve curve, double start, float duration, float end)
{
    for (; part && duration > 0 && Time::real < start + duration; co_await NextFrame())
        part.SetVolume(curve.Evaluate(static_cast<float>((Time::real - start) / duration)));
    part.SetVolume(end);
}

Routine AudioTrackManager::ReleaseOldTrackAndReplace(int number, double fadeStart, float duration, std::optional<ValueCurve> fadeIn,
                                                     std::optional<ValueCurve> fadeOut)
{
    Track& track = *m_Tracks.at(number); // tracks live as long as their manager
    const AudioClipHandle current = track.m_CurrentAudioHandle, next = track.m_NextAudioHandle;
    while (Time::real < fadeStart)
        co_await NextFrame();
    D::AudioLog("Killing current at:" + ToText(static_cast<float>(Time::real)));
    if (fadeOut)
        co_await FadeCR(current, *fadeOut, fadeStart, duration, 0);
    else if (fadeIn) {
        OnFadeinStart();
        co_await FadeCR(next, *fadeIn, fadeStart, duration, 1);
    }
    current.StopAndRelease();
    track.m_CurrentAudioHandle = next;
    track.m_NextAudioHandle = {};
    track.m_InTransition = false;
    if (!track.m_Queue.empty()) {
        const Track::TrackSoundInfo waiting = track.m_Queue.front();
        track.m_Queue.erase(track.m_Queue.begin());
        track.SwitchTrack(waiting.SoundId, waiting.FadeIn ? &*waiting.FadeIn : nullptr, waiting.FadeOut ? &*waiting.FadeOut : nullptr);
    }
}
