#pragma once
#include "engine/core/SceneObject.h"
#include "engine/data/Registry.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "VideoDecoder.h"

namespace engine {
// Plays a video without sound, in real time: loading screens play videos while game time is paused.
// The first frame is always shown, however late it is; later ones may be skipped.
class VideoPlayer : public Component {
public:
    std::string path;
    bool loop = false;            // Time() jumps back at each restart, which tells callers about it
    Ref<RenderTexture> target;    // set this or targetRenderer
    Ref<Renderer> targetRenderer; // shows the video as its material's main texture

    void Prepare(), Play(); // Play also prepares. After a change of path or loop, the video restarts
    void Pause();           // keeps showing the current frame
    void Stop();            // returns to the start
    bool IsPrepared() const;
    bool IsPlaying() const { return m_IsPlaying; }
    bool HasFailed() const { return m_HasFailed; } // check this too while waiting for the first frame
    double Time() const { return m_Time; }
    Ref<Texture> Picture() const { return m_Picture; }

    bool sendsFrames = false;
    Delegate<VideoPlayer&, int64_t> onFrame; // only if sendsFrames is true; passes the frame's number

    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void Show(const VideoDecoder::Frame& frame);
    bool HasEnded() const { return m_Decoder->IsOver() && m_Time >= m_LastFrameEnd; }

    std::shared_ptr<VideoDecoder> m_Decoder;
    std::string m_FilmPath;
    bool m_FilmLoops = false;
    Ref<Texture> m_Picture;
    bool m_IsPlaying = false, m_HasFailed = false, m_HasFirstFrame = false;
    double m_Time = 0, m_LastFrameEnd = 0;
    int m_Restarts = 0;

    CLASS(VideoPlayer, Component, path, loop, targetRenderer)
};
}
