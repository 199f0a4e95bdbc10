#pragma once
#include "ELoadingScreenType.h"
#include "engine/animation/Animator.h"
#include "engine/platform/VideoPlayer.h"
#include "engine/ui/Canvas.h"
#include "game/audio/AudioHelper.h"
#include "game/audio/VorkaleeAudio.h"
#include "game/foundation/BRTimeManager.h"
#include "game/session/SceneLoader.h"
#include "game/session/SessionEvents.h"
#include "game/session/TarvoxenSettings.h"
#include "MinigameHints.h"

// Covers the screen while a level is loaded, and tells the players what comes next: the game with its theme and hints, how the board game
// or the survival mode works, or only that something is loading. It stays until the level starts.
class MinigameLoadingScreen : public BRGameObject {
public:
    static Ref<MinigameLoadingScreen> Instance() { return s_Instance; }

    // Ends when the cover has fully appeared and its spoken instruction has started. Keep the old level behind it until then.
    Routine ShowCover(MiniGame gameInfo, ETheme theme, ELoadingScreenType mode);
    void ShowReadyPanel();
    void HideImmediately();
    bool IsVisible() const { return m_Canvas->IsEnabled(); }       // also while it disappears
    bool ShowsReadyButtons() const { return m_ShouldShowControl; } // in the menu; they ask whether the players are ready
    void AppearAnimationDone() { m_AppearAnimationDone = true; }   // called by the clip that shows the cover

    std::string GetThemeVideo(const MiniGame& gameInfo, ETheme theme) const; // "" when the game has none

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnDestroy() override;

private:
    void ResetCover();
    void ShowBackgroundForTheme(ETheme theme, bool boardGame);
    void ShowGame(const MiniGame& gameInfo, ETheme theme);
    void ShowIntroduction();
    void LocalizeForScreenType(ELoadingScreenType mode);
    void ShowLocalizedBoardgameLabel(int index); // 1 to 4
    void SetControlInteractive(bool interactive);

    void SetVideo(const std::string& file);
    void VideoIsUnavailable();
    void EndLoading();
    Routine LoadVideoAndShowFirstFrame();
    Color BackgroundColor() const;
    void OnNewFrame(VideoPlayer& player, int64_t frameIdx);

    Routine StartBoardgameVideoAndAudioCR();
    void StopVO();
    Routine HideTransition();

    void OnStartGame(const SceneLoader::StartGameEvent&);
    void OnGameLoaded(const SceneLoader::OnGamePreLoaded&) { m_IsGameLoaded = true; }
    void OnGamePaused(const TimeManagerPausedStateChanged& event);
    void OnSpeechStarted(const OnSubtitledAudioStarted&);
    void OnSpeechStopped(const OnSubtitledAudioStopped&) { m_Apes->SetBool("Ducked", false); }
    void OnGameStartedRestarting(const RestartFullGameStartedEvent&);

    // Set in the template
    Ref<SceneObject> m_DefaultBackground;
    std::vector<Ref<SceneObject>> m_ThemedBackgrounds; // alien, haunted, jungle, pirate, wizard, introductions
    Ref<SceneObject> m_GameContainer;                  // name, icon and frame of the game
    Ref<BriLocTextLocalizer> m_GameNameText;
    Ref<Image> m_MinigameIcon, m_ThemeFrameImage, m_ThemeFrameDecalImage;
    Ref<Transform> m_GoalHintContainer, m_HintsContainer;
    std::vector<Ref<MinigameHintUI>> m_HintPrefabs; // in the order of LoadingHintType
    Ref<Transform> m_WorldHintContainer;            // hints about the theme have their own position and template
    Ref<MinigameHintUI> m_WorldHintPrefab;
    Ref<SceneObject> m_BoardGameContainer; // introduces the board game or the survival mode
    Ref<BriLocTextLocalizer> m_LabelTitle;
    std::vector<Ref<BriLocTextLocalizer>> m_LocalizedLabels; // four, shown one after the other
    std::vector<Ref<SceneObject>> m_BoardGameObjects, m_SurvivalGameObjects;
    Ref<VideoPlayer> m_VideoPlayer;
    Ref<WidgetGroup> m_VideoContainer;
    Ref<RawImage> m_VideoTextureImage;
    Ref<WidgetGroup> m_Surroundings;                              // blurred backdrop in the video's colours
    Ref<Transform> m_VideoParts, m_VideoBesideText, m_VideoAlone; // the video with its loading text, and its two possible parents
    // The first is shown without a video and on the way to the board, the second on the video until it plays.
    Ref<SceneObject> m_LoadingText, m_LoadingTextOnVideo;
    Ref<Animator> m_ShowHideAnimator;
    Ref<Animator> m_Apes; // they duck while subtitles are shown in their place
    Ref<Camera> m_UICameraPrefab;

    // State
    static inline Ref<MinigameLoadingScreen> s_Instance;
    Ref<Canvas> m_Canvas;
    Ref<Camera> m_UICamera;
    Ref<Texture> m_SurroundingsPicture;
    bool m_AppearAnimationDone = false, m_IsFullyShown = false;
    bool m_IsGameLoaded = false;
    bool m_IsRestarting = false; // the players return to the living room
    bool m_ShouldShowControl = false;
    bool m_VideoAvailable = false, m_FirstVideoFrameShown = false;
    bool m_VideoShouldResume = false; // it was paused together with the game
    AudioClipHandle m_VOAudioClipHandle;
    std::vector<AudioList::Sounds> m_GameModeVOList; // the introduction's voice lines, one for each label
    RoutineHandle m_BoardAnimationAndVOCoro, m_HideTransition;

    CLASS(MinigameLoadingScreen, BRGameObject, m_DefaultBackground, m_ThemedBackgrounds, m_GameContainer, m_GameNameText, m_MinigameIcon,
          m_ThemeFrameImage, m_ThemeFrameDecalImage, m_GoalHintContainer, m_HintsContainer, m_HintPrefabs, m_WorldHintContainer,
          m_WorldHintPrefab, m_BoardGameContainer, m_LabelTitle, m_LocalizedLabels, m_BoardGameObjects, m_SurvivalGameObjects,
          m_VideoPlayer, m_VideoContainer, m_VideoTextureImage, m_Surroundings, m_VideoParts, m_VideoBesideText, m_VideoAlone,
          m_LoadingText, m_LoadingTextOnVideo, m_ShowHideAnimator, m_Apes, m_UICameraPrefab)
};
