#pragma once
#include "engine/core/SceneObject.h"
#include "engine/data/Registry.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "Film.h"

namespace engine {
// Shows a film, without sound, in real time: loading covers play films while game time stands still.
// The first frame is always shown, however late; later ones may be skipped.
class VideoPlayer : public Component {
public:
    std::string path;
    bool loop = false;            // the time then jumps back, by which others notice a new round
    Ref<RenderTexture> target;    // one of these
    Ref<Renderer> targetRenderer; // gets it as "_MainTex"

    void Prepare(), Play(); // Play prepares by itself; another path or loop starts anew
    void Pause();           // keeps the picture
    void Stop();            // returns to the start
    bool IsPrepared() const;
    bool IsPlaying() const { return m_IsPlaying; }
    bool HasFailed() const { return m_HasFailed; } // whoever waits for a first frame asks for this too
    double Time() const { return m_Time; }
    Ref<Texture> Picture() const { return m_Picture; }

    bool sendsFrames = false;
    Delegate<VideoPlayer&, int64_t> onFrame; // with the frame's number

    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void Show(const Film::Frame& frame);
    bool HasEnded() const { return m_Film->IsOver() && m_Time >= m_LastFrameEnd; }

    std::shared_ptr<Film> m_Film;
    std::string m_FilmPath;
    bool m_FilmLoops = false;
    Ref<Texture> m_Picture;
    bool m_IsPlaying = false, m_HasFailed = false, m_HasFirstFrame = false;
    double m_Time = 0, m_LastFrameEnd = 0;
    int m_Round = 0;

    CLASS(VideoPlayer, Component, path, loop, targetRenderer)
};
}
