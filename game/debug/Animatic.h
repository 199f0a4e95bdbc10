#pragma once
#include "engine/render/Camera.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Label.h"

using namespace engine;

// Components for recording films from a running scene. They are placed in scenes written for that purpose. Moments are counted in frames
// since the program started.
namespace Animatic {

// For a camera: writes every frame as an image, into a new folder for each film. Game time advances by one film frame per rendered
// frame, however long rendering takes. F11 starts and stops recording.
class RealTimeRender : public Component {
public:
    static constexpr int order = AllIsInPlace;

    bool IsRendering = false;
    const std::string& RealRenderName() const { return m_RealRenderName; } // the film's folder
    void ToggleRendering(bool force);                                      // force: start or restart recording instead of toggling it

    void OnFirstFrame() override;
    void OnAfterFrame() override;
    void OnDestroy() override;

private:
    void SetUp();
    void RenderFrame();

    int FrameRate = 30; // frames per second of the film, at least 10: game time advances by at most .1 s per frame
    int ResWidth = 3840, ResHeight = 2160;
    int StartFramme = 0;    // recording starts at this frame; 0: only when toggled
    int AmountOfFrames = 0; // recording stops after this many; 0: only when toggled
    std::string SavePath = "sheets", RenderName = "New Render";

    int CurrentFrame = 1; // number of the next image
    std::string m_RealRenderName;
    double m_StartedAt = 0; // seconds of real time

    CLASS(RealTimeRender, Component, FrameRate, ResWidth, ResHeight, StartFramme, AmountOfFrames, SavePath, RenderName)
};

// For a camera: the height of `FOVInfo`, the guide, is the field of view in degrees. An animation clip that moves the guide zooms the
// camera.
class FOVController : public Component {
public:
    static constexpr int order = AllHaveMoved; // after the guide has moved
    void OnAfterFrame() override;

private:
    Ref<SceneObject> FOVInfo;

    CLASS(FOVController, Component, FOVInfo)
};

// Entries that become due at given frames, at most one per frame. A second entry for the same frame, or one whose frame has already passed,
// never becomes due and blocks all later entries.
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

// Shows and hides its object's renderer.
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
    Ref<Label> m_FrameNumber; // shows the current frame, to help authors of a sequence; may be null

    Sequence<ParticleSequence> m_Sequence;

    CLASS(ParticleController, Component, propSequence, m_FrameNumber)
};
}
