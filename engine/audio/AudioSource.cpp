#include "AudioSource.h"
#include "Audio.h"
#include "Playback.h"

namespace engine {
REGISTER(AudioSource, Play, Stop, Pause, UnPause)
REGISTER(AudioListener)

void AudioSource::Play() { Begin(0, 0); }

void AudioSource::PlayScheduled(double time) { Begin(std::llround(time * MixRate), 0); }

void AudioSource::Begin(int64_t start, double position)
{
    Stop();
    if (!clip || !IsActiveAndEnabled())
        return;
    clip->LoadSamples();
    if (!clip->m_Samples)
        return;
    m_Playback = std::make_shared<Playback>(clip->m_Samples, Effects(false), position);
    m_Playback->source = this;
    m_Playback->settings.start = start;
    Playback::Begin(m_Playback);
}

void AudioSource::SetScheduledEnd(double time)
{
    if (IsPlaying())
        m_Playback->settings.end = std::llround(time * MixRate);
}

void AudioSource::Stop()
{
    if (m_Playback)
        m_Playback->settings.isStopped = true;
    m_Playback = nullptr;
}

void AudioSource::Pause()
{
    if (IsPlaying())
        m_Playback->settings.isPaused = true;
}

void AudioSource::UnPause()
{
    if (IsPlaying())
        m_Playback->settings.isPaused = false;
}

bool AudioSource::IsPlaying() const { return m_Playback && !m_Playback->hasEnded; }

float AudioSource::Time() const { return m_Playback ? m_Playback->position / m_Playback->framesPerSecond : 0; }

// Crossfades from the old playback position to the new one.
void AudioSource::SetTime(float seconds)
{
    if (!IsPlaying())
        return;
    const Voice::Settings settings = m_Playback->settings;
    Begin(settings.start, std::max(0., seconds * m_Playback->framesPerSecond));
    if (m_Playback) {
        m_Playback->settings.end = settings.end;
        m_Playback->settings.isPaused = settings.isPaused;
    }
}

template<class Filter, class Values>
static void ReadFilter(const SceneObject& object, bool disabledToo, std::optional<Values>& values)
{
    if (auto filter = object.Get<Filter>(); filter && (disabledToo || filter->IsEnabled()))
        values = *filter;
}

EffectValues AudioSource::Effects(bool disabledToo) const
{
    EffectValues values;
    ReadFilter<LowPassFilter>(*object, disabledToo, values.lowPass);
    ReadFilter<HighPassFilter>(*object, disabledToo, values.highPass);
    ReadFilter<ChorusFilter>(*object, disabledToo, values.chorus);
    ReadFilter<DistortionFilter>(*object, disabledToo, values.distortion);
    ReadFilter<EchoFilter>(*object, disabledToo, values.echo);
    ReadFilter<ReverbFilter>(*object, disabledToo, values.reverb);
    return values;
}

void AudioSource::CopyFieldsTo(Playback& playback) const
{
    playback.group = group;
    playback.gains = CurrentGains();
    playback.settings.loop = loop;
    playback.settings.pitch = pitch;
    if (playback.voice.HasEffects())
        playback.settings.effects = Effects(true);
}

// At the centre, both channels play at full volume, for 2D and for 3D sounds.
Gains AudioSource::CurrentGains() const
{
    const float placed = Clamp01(spatialBlend), flat = volume * (1 - placed);
    const float pan = std::clamp(panStereo, -1.f, 1.f);
    Gains gains{flat * std::min(1.f, 1 - pan), flat * std::min(1.f, 1 + pan), 0, 0};
    if (placed > 0) {
        const Vector3 way = transform().Position() - AudioListener::Position();
        const float distance = glm::length(way), heard = std::clamp(distance, minDistance, std::max(minDistance, maxDistance));
        float level = 1;
        if (rolloffMode == RollOff::Logarithmic)
            level = heard > 0 ? minDistance / heard : 1;
        else if (rolloffMode == RollOff::Linear)
            level = maxDistance > minDistance ? 1 - (heard - minDistance) / (maxDistance - minDistance) : 1;
        else
            level = rolloffCurve.Evaluate(maxDistance > 0 ? Clamp01(distance / maxDistance) : 1);
        const float side = distance > 0 ? way.x / distance : 0;
        gains.monoToLeft = volume * placed * level * std::sqrt(std::max(0.f, 1 - side));
        gains.monoToRight = volume * placed * level * std::sqrt(std::max(0.f, 1 + side));
    }
    return gains;
}

static std::vector<Ref<AudioListener>> listeners;

void AudioListener::OnEnable() { listeners.push_back(this); }

void AudioListener::OnDisable() { std::erase(listeners, Ref(this)); }

Vector3 AudioListener::Position() { return listeners.empty() ? Vector3() : listeners.back()->transform().Position(); }
}
