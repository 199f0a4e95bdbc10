#pragma once
#include "engine/platform/VideoPlayer.h"
#include "engine/ui/Graphic.h"
#include "game/foundation/BRMonoBehaviour.h"

// Plays a video on an object of the level or on a flat image, with callbacks at chosen times and at the end.
class ServerVideoPlayer : public BRMonoBehaviour {
public:
    using TimerCallback = Callback<void(float desiredTime, float actualTime)>;

    void InitializeVideo(int width, int height, bool alphaMaskIncluded);
    void InitializeVideo() { InitializeVideo(m_Width, m_Height, m_AlphaMaskIncluded); }
    void PlayVideo(const std::string& filename, bool looping);
    void PlayVideo() { PlayVideo(m_Filename, m_Loop); }
    void StopVideo();
    bool IsPlaying() const;

    // Calls the function `desiredCallbackTime` seconds after the video's start, in every loop.
    void AddVideoTimerCallback(float desiredCallbackTime, TimerCallback callbackFunction);
    void RemoveVideoTimerCallback(float desiredCallbackTime, const TimerCallback& callbackFunction);
    void RemoveVideoTimerCallback(const TimerCallback& callbackFunction); // from all times
    void AddVideoEndedCallback(Callback<void()> callbackFunction) { m_VideoEnded.Add(std::move(callbackFunction)); }
    void RemoveVideoEndedCallback(const Callback<void()>& callbackFunction) { m_VideoEnded.Remove(callbackFunction); }

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    SceneObject& Target() const;
    bool IsTargetShown() const;
    void ShowTarget(bool shown);
    Routine StartCR();

    std::string m_Filename;
    int m_Width = 0, m_Height = 0;
    bool m_AlphaMaskIncluded = false;
    bool m_Loop = false;
    bool m_InitializeOnStart = false, m_PlayOnStart = false;
    Ref<Renderer> m_Renderer; // the video is shown on this or on m_RawImage
    Ref<RawImage> m_RawImage;
    bool m_UseRawImage = false;
    Ref<Material> m_WindowsWithAlpha, m_WindowsWithoutAlpha; // for m_Renderer

    Ref<VideoPlayer> m_Player;
    bool m_NeedsNewPlayer = false;
    RoutineHandle m_StartCR;
    std::map<float, Delegate<float, float>> m_VideoTimers;
    Delegate<> m_VideoEnded;
    float m_PrevFrameVideoTime = -1;
    bool m_PrevFrameVideoPlaying = false;

    CLASS(ServerVideoPlayer, BRMonoBehaviour, m_Filename, m_Width, m_Height, m_AlphaMaskIncluded, m_Loop, m_InitializeOnStart,
          m_PlayOnStart, m_Renderer, m_RawImage, m_UseRawImage, m_WindowsWithAlpha, m_WindowsWithoutAlpha)
};
