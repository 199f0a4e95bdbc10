#pragma once
#include "engine/render/Camera.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Label.h"

using namespace engine;

// For films that are made from a running scene: these are put into scenes written for that. Moments are frames since the program's start.
namespace Animatic {

// On a camera: writes every frame as a picture, into a new folder for each film. The game waits, and goes on by one frame of the film at a
// time. F11 begins and ends.
class RealTimeRender : public Component {
public:
    static constexpr int order = AllIsInPlace;

    bool IsRendering = false;
    const std::string& RealRenderName() const { return m_RealRenderName; } // the film's folder
    void ToggleRendering(bool force);                                      // force: it begins, anew if it had begun

    void OnFirstFrame() override;
    void OnAfterFrame() override;
    void OnDestroy() override;

private:
    void SetUp();
    void RenderFrame();

    int FrameRate = 30; // of the film; 10 at least
    int ResWidth = 3840, ResHeight = 2160;
    int StartFramme = 0;    // begins by itself
    int AmountOfFrames = 0; // ends by itself; 0: not
    std::string SavePath = "sheets", RenderName = "New Render";

    int CurrentFrame = 1; // the next picture's number
    std::string m_RealRenderName;
    double m_StartedAt = 0; // seconds of this machine's time

    CLASS(RealTimeRender, Component, FrameRate, ResWidth, ResHeight, StartFramme, AmountOfFrames, SavePath, RenderName)
};

// On a camera: its angle in degrees is how high the guide stands, so a clip that moves the guide zooms.
class FOVController : public Component {
public:
    static constexpr int order = AllHaveMoved; // the guide has moved
    void OnAfterFrame() override;

private:
    Ref<SceneObject> FOVInfo; // the guide

    CLASS(FOVController, Component, FOVInfo)
};

// What happens in which frame. One a frame at most: the second of two for the same frame, and whatever is late, holds up all that follow.
template<class Entry>
class Sequence {
public:
    void Sort(std::vector<Entry> entries)
    {
        m_Entries = std::move(entries);
        std::ranges::stable_sort(m_Entries, {}, &Entry::Frame);
    }
    const Entry* Due() { return m_Next < m_Entries.size() && m_Entries[m_Next].Frame == Time::frame ? &m_Entries[m_Next++] : nullptr; }

private:
    std::vector<Entry> m_Entries;
    size_t m_Next = 0;
};

struct PropSequence {
    enum class EState { hide, show };
    int Frame = 0;
    EState State = EState::hide;
    RECORD(Frame, State)
};

// Shows and hides what its object looks like.
class AnimaticPropController : public Component {
public:
    void OnFirstFrame() override { m_Sequence.Sort(propSequence); }
    void OnFrame() override;

private:
    std::vector<PropSequence> propSequence;
    Sequence<PropSequence> m_Sequence;

    CLASS(AnimaticPropController, Component, propSequence)
};

struct ParticleSequence {
    enum class EState { Play, Stop };
    int Frame = 0;
    EState State = EState::Play;
    RECORD(Frame, State)
};

// Plays and stops its object's particles.
class ParticleController : public Component {
public:
    void OnFirstFrame() override { m_Sequence.Sort(propSequence); }
    void OnFrame() override;

private:
    std::vector<ParticleSequence> propSequence;
    Ref<Label> m_FrameNumber; // shows which one it is, for whoever writes the sequence; may be none

    Sequence<ParticleSequence> m_Sequence;

    CLASS(ParticleController, Component, propSequence, m_FrameNumber)
};
}
