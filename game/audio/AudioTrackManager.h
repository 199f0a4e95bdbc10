#pragma once
#include "AudioHelper.h"
#include "AudioTweakables.h"

class AudioTrackManager;

// One part of music after the other. A part changes on the next step of 1.2 s, which is half a bar, so that the beat goes on.
class Track {
public:
    explicit Track(AudioTrackManager& manager) : m_TrackManager(manager) {}

    // At most one of the curves; their time goes from 0 to 1. False: another change is under way, and this one waits for it.
    bool SwitchTrack(AudioList::Sounds part, const ValueCurve* fadeIn, const ValueCurve* fadeOut);

private:
    struct TrackSoundInfo {
        AudioList::Sounds SoundId;
        std::optional<ValueCurve> FadeIn, FadeOut;
    };
    friend class AudioTrackManager;

    AudioTrackManager& m_TrackManager;
    AudioClipHandle m_CurrentAudioHandle, m_NextAudioHandle;
    bool m_InTransition = false;
    std::vector<TrackSoundInfo> m_Queue;
};

class AudioTrackManager : public BRGameObject {
public:
    Delegate<> OnFadeinStart;

    int AddTrack(); // its number
    // NONE is silence. With a transition the new part fades in, and silence fades the old one out.
    void QueuePart(AudioList::Sounds part, int track, bool transition);
    const AudioTweakables& Tweakables() const;

    Routine ReleaseOldTrackAndReplace(int track, double fadeStart, float duration, std::optional<ValueCurve> fadeIn,
                                      std::optional<ValueCurve> fadeOut);

private:
    friend class Track;
    Routine FadeCR(AudioClipHandle part, ValueCurve curve, double start, float duration, float end);

    std::map<int, std::unique_ptr<Track>> m_Tracks;

    CLASS(AudioTrackManager, BRGameObject)
};
