#include "ServerVideoPlayer.h"
#include "engine/platform/Device.h"

REGISTER(ServerVideoPlayer, PlayVideo, StopVideo)

void ServerVideoPlayer::OnCreate()
{
    m_UseRawImage |= m_RawImage && !m_Renderer;
    ShowTarget(false);
}

void ServerVideoPlayer::OnFirstFrame()
{
    if (m_InitializeOnStart)
        InitializeVideo();
    if (m_PlayOnStart)
        PlayVideo();
}

void ServerVideoPlayer::InitializeVideo(int width, int height, bool alphaMaskIncluded)
{
    Log::Write(LogKind::Log, "Initializing video player", this);
    m_Width = width;
    m_Height = height;
    m_AlphaMaskIncluded = alphaMaskIncluded;
    if (!m_UseRawImage)
        m_Renderer->SetMaterial(alphaMaskIncluded ? m_WindowsWithAlpha : m_WindowsWithoutAlpha);
    Destroy(m_Player);
    m_Player = object->Add<VideoPlayer>();
    if (!m_UseRawImage)
        m_Player->targetRenderer = m_Renderer;
}

// Output

SceneObject& ServerVideoPlayer::Target() const { return m_UseRawImage ? *m_RawImage->object : *m_Renderer->object; }

bool ServerVideoPlayer::IsTargetShown() const { return m_UseRawImage ? m_RawImage->IsEnabled() : m_Renderer->IsEnabled(); }

void ServerVideoPlayer::ShowTarget(bool shown)
{
    if (m_UseRawImage)
        m_RawImage->SetEnabled(shown);
    else
        m_Renderer->SetEnabled(shown);
}

// Playing

void ServerVideoPlayer::PlayVideo(const std::string& filename, bool looping)
{
    m_PrevFrameVideoTime = -1;
    m_PrevFrameVideoPlaying = false;
    ShowTarget(false);
    if (!m_Player)
        return;
    Target().SetActive(true);
    if (std::exchange(m_NeedsNewPlayer, false))
        InitializeVideo();
    m_Player->path = Device::streamingFolder + "/" + filename;
    m_Player->loop = looping;
    m_Player->Prepare();
    m_StartCR.Stop();
    m_StartCR = StartRoutine(StartCR());
}

Routine ServerVideoPlayer::StartCR()
{
    constexpr int mostWaits = 6;
    for (int waits = 0; waits < mostWaits && !m_Player->IsPrepared(); ++waits) {
        Log::Write(LogKind::Log, "Preparing Video", this);
        co_await Seconds(.1f);
    }
    m_Player->Play();
    co_await Seconds(.1f);
    Target().SetActive(true);
    ShowTarget(true);
}

void ServerVideoPlayer::StopVideo()
{
    m_StartCR.Stop(); // otherwise a video that is still loading would start later
    ShowTarget(false);
    if (!m_Player)
        return;
    m_Player->Pause();
    m_NeedsNewPlayer = true;
}

bool ServerVideoPlayer::IsPlaying() const
{
    return m_Player ? m_Player->IsPlaying() || !(m_Player->IsPrepared() || m_Player->HasFailed()) : IsTargetShown();
}

// Callbacks

void ServerVideoPlayer::AddVideoTimerCallback(float desiredCallbackTime, TimerCallback callbackFunction)
{
    m_VideoTimers[desiredCallbackTime].Add(std::move(callbackFunction));
}

void ServerVideoPlayer::RemoveVideoTimerCallback(float desiredCallbackTime, const TimerCallback& callbackFunction)
{
    if (const auto found = m_VideoTimers.find(desiredCallbackTime); found != m_VideoTimers.end())
        found->second.Remove(callbackFunction);
}

void ServerVideoPlayer::RemoveVideoTimerCallback(const TimerCallback& callbackFunction)
{
    for (auto& [time, callbacks] : m_VideoTimers)
        callbacks.Remove(callbackFunction);
}

void ServerVideoPlayer::OnFrame()
{
    const bool isPlaying = IsPlaying();
    const float time = m_Player ? static_cast<float>(m_Player->Time()) : -1;
    const float previous = std::exchange(m_PrevFrameVideoTime, time);
    const bool wasPlaying = std::exchange(m_PrevFrameVideoPlaying, isPlaying);
    if (m_UseRawImage && m_Player)
        m_RawImage->texture = m_Player->Picture();

    if (isPlaying)
        for (const auto& [desired, callbacks] : std::map(m_VideoTimers)) // a copy, because callbacks may add timers
            if (previous < desired && desired <= time)
                callbacks(desired, time);
    const bool hasStartedOver = isPlaying && time < previous, hasStopped = !isPlaying && previous > 0;
    if (wasPlaying && (hasStartedOver || hasStopped))
        m_VideoEnded();
}
