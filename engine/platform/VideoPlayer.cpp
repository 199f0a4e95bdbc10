#include "VideoPlayer.h"
#include "engine/render/Graphics.h"

namespace engine {
REGISTER(VideoPlayer, Play, Pause, Stop)

void VideoPlayer::Prepare()
{
    if (m_Decoder && m_FilmPath == path && m_FilmLoops == loop)
        return;
    m_FilmPath = path;
    m_FilmLoops = loop;
    m_HasFailed = m_HasFirstFrame = false;
    m_Time = m_LastFrameEnd = 0;
    m_Restarts = 0;
    m_Decoder = std::make_shared<VideoDecoder>(path, loop);
}

void VideoPlayer::Play()
{
    if (m_Decoder && HasEnded())
        m_Decoder = nullptr; // the film has ended: play it again from the start
    Prepare();
    m_IsPlaying = !m_HasFailed;
}
void VideoPlayer::Pause() { m_IsPlaying = false; }
void VideoPlayer::Stop()
{
    m_IsPlaying = false;
    m_Decoder = nullptr;
    m_Time = 0;
}
void VideoPlayer::OnDisable() { Pause(); }
void VideoPlayer::OnDestroy()
{
    Stop();
    Destroy(m_Picture);
}

bool VideoPlayer::IsPrepared() const { return m_HasFirstFrame || (m_Decoder && m_Decoder->Next()); }

void VideoPlayer::OnFrame()
{
    if (!m_Decoder || m_HasFailed)
        return;
    if (const std::string error = m_Decoder->Next() ? "" : m_Decoder->Error(); !error.empty()) {
        m_HasFailed = true;
        m_IsPlaying = false;
        Log::Write(LogKind::Error, "the film '" + path + "' cannot be played: " + error, this);
        return;
    }
    if (!m_IsPlaying)
        return;
    if (m_HasFirstFrame)
        m_Time += engine::Time::realDelta;

    std::optional<VideoDecoder::Frame> due;
    while (const VideoDecoder::Frame* next = m_Decoder->Next()) {
        if (next->restarts > m_Restarts) { // the film loops: the clock restarts when the last frame ends
            if (m_Time < m_LastFrameEnd)
                break;
            m_Time -= m_LastFrameEnd;
            m_Restarts = next->restarts;
        }
        if (m_HasFirstFrame && next->time > m_Time)
            break;
        due = m_Decoder->Take();
        m_LastFrameEnd = due->time + due->duration;
        if (!m_HasFirstFrame)
            break;
    }
    if (due)
        Show(*due);
    else if (m_Decoder && HasEnded())
        m_IsPlaying = false;
}

void VideoPlayer::Show(const VideoDecoder::Frame& frame)
{
    m_HasFirstFrame = true;
    if (!m_Picture)
        m_Picture = New<Texture>();
    m_Picture->Set(frame.picture);
    if (target)
        Graphics::Copy(m_Picture, target);
    if (targetRenderer)
        targetRenderer->material()->mainTexture = m_Picture;
    if (sendsFrames)
        onFrame(*this, frame.number);
}
}
