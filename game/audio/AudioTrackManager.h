#pragma once
#include "AudioHelper.h"
#include "AudioTweakables.h"

class AudioTrackManager;

// Plays one part of the music after another. Changes happen at the next multiple of 1.2 s (half a bar), so that the beat continues.
class Track {
public:
    explicit Track(AudioTrackManager& manager) : m_TrackManager(manager) {}

    // Pass at most one of the curves; their time goes from 0 to 1. Returns false if this change has to wait for one that is still running.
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

// Plays music on tracks. A crossfade needs two: one fades out while the other fades in.
class AudioTrackManager : public BRGameObject {
public:
    Delegate<> OnFadeinStart;

    int AddTrack(); // returns the track's number
    // NONE means silence. With `transition`, a new part fades in, and silence fades out the old part.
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
