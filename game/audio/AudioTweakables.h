#pragma once
#include "AudioList.h"

// Settings for crossfades between pieces of music.
class AudioTweakables : public Asset {
public:
    float MusicTransitionDuration = 10; // seconds
    // Volume during MusicTransitionDuration, which is 1 on the curves' time axis.
    ValueCurve OldMusicFadeout = ValueCurve::Linear(0, 1, 1, 0), NewMusicFadein = ValueCurve::Linear(0, 0, 1, 1);
    AudioList::Sounds TransitionSound = AudioList::Sounds::NONE;
    float TransitionSoundStart = .2f; // when TransitionSound starts, as a share of MusicTransitionDuration

    CLASS(AudioTweakables, Asset, MusicTransitionDuration, OldMusicFadeout, NewMusicFadein, TransitionSound, TransitionSoundStart)
};
