#include "MinigameLoadingScreen.h"
#include "BlurredBackdrop.h"
#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include "engine/render/RenderQuality.h"
#include "engine/ui/Fades.h"
#include "game/board/BoardPersistentEnvHolder.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/session/FlowManager.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/shared/ServerControlUI.h"

REGISTER(MinigameLoadingScreen, AppearAnimationDone, HideImmediately)

using Sounds = AudioList::Sounds;

static constexpr float longestAppearance = 2; // seconds of real time, like the next three constants
static constexpr float longestWaitForVideo = 5;
static constexpr float videoAppearance = .33f;
static constexpr float disappearance = .5f;
static constexpr float secondsPerLabel = 5;

static constexpr const char *readyPanel = "LoadingReadyPanel", *readyPanelNoTutorial = "LoadingReadyNoTutorialPanel";

static void ShowMenu(bool visible, const char* panel = "")
{
    if (const Ref<ServerControlUI> menu = ServerControlUI::Instance())
        menu->SetVisible(visible, panel);
}

void MinigameLoadingScreen::OnCreate()
{
    BRGameObject::OnCreate();
    StretchToFull(static_cast<Rectangle&>(transform()));
    s_Instance = this;
    m_Canvas = object->Get<Canvas>();
    m_Canvas->SetEnabled(false);
    BREvents::AddListener(this, &MinigameLoadingScreen::OnStartGame);
    BREvents::AddListener(this, &MinigameLoadingScreen::OnGameLoaded);
    BREvents::AddListener(this, &MinigameLoadingScreen::OnGamePaused);
    BREvents::AddListener(this, &MinigameLoadingScreen::OnSpeechStarted);
    BREvents::AddListener(this, &MinigameLoadingScreen::OnSpeechStopped);
    BREvents::AddListener(this, &MinigameLoadingScreen::OnGameStartedRestarting);
    m_UICamera = Instantiate(m_UICameraPrefab->object, transform().Parent())->Get<Camera>();
    m_Canvas->camera = m_UICamera;
    m_UICamera->SetEnabled(false);
}

void MinigameLoadingScreen::OnDestroy()
{
    Destroy(m_SurroundingsPicture);
    BRGameObject::OnDestroy();
}

void MinigameLoadingScreen::OnFirstFrame() { BRTimeManager::Instance()->IgnorePauseForObject(object); }

// Appearing

Routine MinigameLoadingScreen::ShowCover(MiniGame gameInfo, ETheme theme, ELoadingScreenType mode)
{
    D::CoreLog("Showing loading screen!");
    const bool isIntroduction = mode == ELoadingScreenType::BoardGameIntro || mode == ELoadingScreenType::SurvivalIntro;
    const bool isGame = mode == ELoadingScreenType::Minigame && gameInfo.IsAnActualMinigame() && theme != ETheme::TUTORIAL;
    ResetCover();
    ShowBackgroundForTheme(mode == ELoadingScreenType::Minigame ? theme : ETheme::UNIVERSAL, isIntroduction);
    m_BoardGameContainer->SetActive(isIntroduction);
    m_GameContainer->SetActive(isGame || isIntroduction);
    m_HintsContainer->object->SetActive(isGame);
    m_GoalHintContainer->object->SetActive(isGame);
    m_WorldHintContainer->object->SetActive(isGame);
    LocalizeForScreenType(mode);
    if (isIntroduction)
        ShowIntroduction();
    if (isGame)
        ShowGame(gameInfo, theme);
    m_VideoParts->SetParent(isGame || isIntroduction ? m_VideoBesideText : m_VideoAlone, false);
    SetVideo(mode == ELoadingScreenType::Empty ? "" : GetThemeVideo(gameInfo, theme));
    const bool isBackOnBoard = mode == ELoadingScreenType::Minigame && gameInfo.levelName == EssentialSceneNames::Board;
    m_LoadingText->SetActive(isBackOnBoard || !m_VideoAvailable);
    m_ShouldShowControl = (isGame || isIntroduction) && !TarvoxenSettings::DebugConfig()->SkipLoadingReady();
    SetControlInteractive(false);
    ShowMenu(m_ShouldShowControl, isGame ? readyPanel : readyPanelNoTutorial);

    m_Canvas->SetEnabled(true);
    m_UICamera->SetEnabled(true);
    m_AppearAnimationDone = m_IsFullyShown;
    if (!m_IsFullyShown)
        m_ShowHideAnimator->SetTrigger("Show");
    const RoutineHandle video = m_VideoAvailable ? StartRoutine(LoadVideoAndShowFirstFrame()) : RoutineHandle();
    for (const double latest = Time::real + longestAppearance; !m_AppearAnimationDone && Time::real < latest;)
        co_await NextFrame();
    m_IsFullyShown = true;
    if (FlowManager::Instance()->IsInQuickMode())
        co_return;

    co_await video;
    if (m_IsRestarting)
        co_return;
    if (isIntroduction)
        m_BoardAnimationAndVOCoro = StartRoutine(StartBoardgameVideoAndAudioCR());
    else if (isGame && TarvoxenSettings::FlowConfig()->PlayInstructionVO && gameInfo.InstructionVO != Sounds::NONE) {
        m_VOAudioClipHandle = AudioHelper::PlayAudio(gameInfo.InstructionVO);
        co_await WaitUntilAudioClipStarted{m_VOAudioClipHandle};
        co_await NextFrame();
    }
}

void MinigameLoadingScreen::ResetCover()
{
    m_HideTransition.Stop();
    StopVO();
    m_IsRestarting = m_VideoShouldResume = m_IsGameLoaded = m_VideoAvailable = m_ShouldShowControl = false;
    m_VideoPlayer->Stop();
    for (const Ref<Transform>& container : {m_HintsContainer, m_GoalHintContainer, m_WorldHintContainer})
        for (const Ref<Transform>& hint : GetChildren(*container))
            Destroy(hint->object);
    ShowMenu(false);
}

void MinigameLoadingScreen::ShowBackgroundForTheme(ETheme theme, bool boardGame)
{
    static constexpr ETheme order[] = {ETheme::ALIEN, ETheme::HAUNTED, ETheme::JUNGLE, ETheme::PIRATE, ETheme::WIZARD};
    for (size_t i = 0; i < std::size(order); ++i)
        m_ThemedBackgrounds.at(i)->SetActive(theme == order[i]);
    m_ThemedBackgrounds.at(std::size(order))->SetActive(boardGame);
    m_DefaultBackground->SetActive(!boardGame && (theme == ETheme::UNIVERSAL || theme == ETheme::TUTORIAL));
}

void MinigameLoadingScreen::ShowGame(const MiniGame& gameInfo, ETheme theme)
{
    const Ref<ThemeAssetSettings> pictures = TarvoxenSettings::ThemeIconSettings();
    m_GameNameText->SetText(gameInfo.GetThemedName(theme));
    m_MinigameIcon->picture = gameInfo.GameIcon;
    m_ThemeFrameImage->picture = pictures->GetBackgroundIconForTheme(theme);
    m_ThemeFrameDecalImage->picture = pictures->GetDecalIconForTheme(theme);
    m_MinigameIcon->object->SetActive(true);
    m_ThemeFrameDecalImage->object->SetActive(true);
    const auto show = [](const MinigameHintConfig& hint, const Ref<MinigameHintUI>& prefab, const Ref<Transform>& container) {
        Instantiate(prefab->object, container)->Get<MinigameHintUI>()->SetTextOrImages(hint.HintTextKey, hint.HintImages);
    };
    for (const MinigameHintConfig& hint : gameInfo.LoadingScreenHints)
        show(hint, m_HintPrefabs.at(static_cast<size_t>(hint.HintType)),
             hint.HintType == LoadingHintType::GOAL ? m_GoalHintContainer : m_HintsContainer);
    for (const MinigameHintConfig& hint : gameInfo.GetThemedHints(theme))
        show(hint, m_WorldHintPrefab, m_WorldHintContainer);
}

void MinigameLoadingScreen::ShowIntroduction()
{
    ShowLocalizedBoardgameLabel(1);
    m_GameNameText->SetText(""); // the introduction has a title of its own
    m_ThemeFrameImage->picture = TarvoxenSettings::ThemeIconSettings()->GetBackgroundIconForTheme(ETheme::PIRATE);
    m_MinigameIcon->object->SetActive(false);
    m_ThemeFrameDecalImage->object->SetActive(false);
}

void MinigameLoadingScreen::LocalizeForScreenType(ELoadingScreenType mode)
{
    const bool isBoard = mode == ELoadingScreenType::BoardGameIntro, isSurvival = mode == ELoadingScreenType::SurvivalIntro;
    if (isBoard || isSurvival) {
        m_LabelTitle->SetText(isBoard ? "GEN_GAMEMODE_HEADER_BOARDGAME" : "GEN_GAMEMODE_HEADER_SURVIVAL_ALT");
        for (size_t i = 0; i < m_LocalizedLabels.size(); ++i)
            m_LocalizedLabels[i]->SetText((isBoard ? "LOADINGSCREEN_BOARD_0" : "LOADINGSCREEN_SURVIVAL_0") + std::to_string(i + 1));
        m_GameModeVOList = isBoard ? std::vector{Sounds::LOADINGSCREEN_INS_BOARD_A, Sounds::LOADINGSCREEN_INS_BOARD_B,
                                                 Sounds::LOADINGSCREEN_INS_BOARD_C, Sounds::LOADINGSCREEN_INS_BOARD_D}
                                   : std::vector{Sounds::LOADINGSCREEN_INS_SURVIVAL_A, Sounds::LOADINGSCREEN_INS_SURVIVAL_B,
                                                 Sounds::LOADINGSCREEN_INS_SURVIVAL_C, Sounds::LOADINGSCREEN_INS_SURVIVAL_D};
    }
    for (const Ref<SceneObject>& decoration : m_BoardGameObjects)
        decoration->SetActive(isBoard);
    for (const Ref<SceneObject>& decoration : m_SurvivalGameObjects)
        decoration->SetActive(isSurvival);
}

void MinigameLoadingScreen::ShowLocalizedBoardgameLabel(int index)
{
    for (size_t i = 0; i < m_LocalizedLabels.size(); ++i)
        m_LocalizedLabels[i]->object->SetActive(static_cast<int>(i) + 1 == index);
}

// Video

// If themes may have their own video, "Pong_jungle.mp4" is preferred to "Pong.mp4".
std::string MinigameLoadingScreen::GetThemeVideo(const MiniGame& gameInfo, ETheme theme) const
{
    const std::string& usual = gameInfo.instructionVideo;
    if (usual.empty() || !TarvoxenSettings::FlowConfig()->TryFindThemeInstructionVideo)
        return usual;
    const size_t dot = std::min(usual.find('.'), usual.size());
    std::string themed = usual.substr(0, dot) + EThemeExtensions::GetSuffix(theme) + usual.substr(dot);
    if (const size_t board = themed.find("BoardgameTutorial");
        board != themed.npos && gameInfo.levelName == EssentialSceneNames::Board && FlowManager::Instance()->IsInSurvivalMode())
        themed.replace(board, std::strlen("BoardgameTutorial"), "SurvivalTutorial");
    return Files::Find(themed).empty() ? usual : themed;
}

void MinigameLoadingScreen::SetVideo(const std::string& file)
{
    m_VideoContainer->object->SetActive(false);
    m_Surroundings->object->SetActive(false);
    m_VideoPlayer->path = Files::Find(file); // "" if the build contains no videos
    m_VideoAvailable = !m_VideoPlayer->path.empty();
    m_LoadingTextOnVideo->SetActive(m_VideoAvailable);
}

// The video is paused on its first frame until the level is loaded.
Routine MinigameLoadingScreen::LoadVideoAndShowFirstFrame()
{
    m_FirstVideoFrameShown = false;
    m_VideoPlayer->onFrame.Clear();
    m_VideoPlayer->onFrame.Add(this, &MinigameLoadingScreen::OnNewFrame);
    m_VideoPlayer->sendsFrames = true;
    m_VideoPlayer->Play();
    for (const double latest = Time::real + longestWaitForVideo; !m_FirstVideoFrameShown; co_await NextFrame())
        if (m_VideoPlayer->HasFailed() || Time::real > latest)
            co_return VideoIsUnavailable();

    for (const Ref<WidgetGroup>& part : {m_VideoContainer, m_Surroundings}) {
        part->alpha = 0;
        part->object->SetActive(true);
        FadeTo(*part, 1, videoAppearance);
    }
    PunchScale(m_VideoContainer->transform(), Vector3(.5f, .5f, 0), videoAppearance, 24, .7f);
    co_await RealSeconds(videoAppearance);
}

// The colour of the visible background.
Color MinigameLoadingScreen::BackgroundColor() const
{
    const auto shown = std::ranges::find_if(m_ThemedBackgrounds, [](const auto& background) { return background->IsActive(); });
    return (shown == m_ThemedBackgrounds.end() ? m_DefaultBackground : *shown)->Get<Image>()->color;
}

void MinigameLoadingScreen::OnNewFrame(VideoPlayer& player, int64_t)
{
    player.Pause();
    player.sendsFrames = false;
    player.onFrame.Clear();
    m_VideoTextureImage->texture = player.Picture();
    Destroy(m_SurroundingsPicture);
    m_SurroundingsPicture = New<Texture>(BlurredBackdrop(player.Picture()->Read(), BackgroundColor()));
    m_Surroundings->object->Get<RawImage>()->texture = m_SurroundingsPicture;
    m_FirstVideoFrameShown = true;
}

void MinigameLoadingScreen::VideoIsUnavailable()
{
    D::CoreWarning("No instruction video: " + m_VideoPlayer->path);
    m_VideoPlayer->Stop();
    m_VideoAvailable = false;
    m_LoadingTextOnVideo->SetActive(false);
    m_LoadingText->SetActive(!m_IsGameLoaded);
}

// The level is loaded: from now on the game waits for the players.
void MinigameLoadingScreen::EndLoading()
{
    m_LoadingText->SetActive(false);
    m_LoadingTextOnVideo->SetActive(false);
    AudioHelper::PlayAudio(Sounds::GEN_UI_LOADED);
    if (m_VideoAvailable)
        m_VideoPlayer->Play();
}

// The players' turn

void MinigameLoadingScreen::ShowReadyPanel()
{
    if (m_BoardGameContainer->IsActive()) // in the board game's introduction, StartBoardgameVideoAndAudioCR does all this
        return;
    EndLoading();
    SetControlInteractive(true);
}

void MinigameLoadingScreen::SetControlInteractive(bool interactive)
{
    const Ref<ServerControlUI> menu = ServerControlUI::Instance();
    if (!menu)
        return;
    menu->SetControlItemInteractable(readyPanel, "StartPractice", interactive);
    menu->SetControlItemInteractable(readyPanel, "StartGame", interactive);
    menu->SetControlItemInteractable(readyPanelNoTutorial, "StartGame", interactive);
}

// Cycles through four labels forever. The voice line of each label plays only once.
Routine MinigameLoadingScreen::StartBoardgameVideoAndAudioCR()
{
    while (!m_IsGameLoaded)
        co_await NextFrame();
    if (m_IsRestarting)
        co_return;
    if (const auto surroundings = BoardPersistentEnvHolder::Instance())
        surroundings->LoadEnvironment();
    co_await WaitForZorvikRealtime(.1f);
    EndLoading();
    SetControlInteractive(true);
    for (size_t spoken = 0;; ++spoken) {
        ShowLocalizedBoardgameLabel(static_cast<int>(spoken % m_LocalizedLabels.size()) + 1);
        if (spoken < m_GameModeVOList.size())
            m_VOAudioClipHandle = AudioHelper::PlayAudio(m_GameModeVOList[spoken]);
        co_await WaitForZorvikRealtime(secondsPerLabel);
    }
}

void MinigameLoadingScreen::StopVO()
{
    m_VOAudioClipHandle = AudioClipHandle::ReleaseHandle(m_VOAudioClipHandle);
    m_BoardAnimationAndVOCoro.Stop();
}

void MinigameLoadingScreen::OnStartGame(const SceneLoader::StartGameEvent&)
{
    SetControlInteractive(true); // for the next time the panel opens
    StopVO();
    HideImmediately();
}

void MinigameLoadingScreen::OnGamePaused(const TimeManagerPausedStateChanged& event)
{
    if (event.Paused && m_VideoPlayer->IsPlaying()) {
        m_VideoPlayer->Pause();
        m_VideoShouldResume = true;
    } else if (!event.Paused && std::exchange(m_VideoShouldResume, false))
        m_VideoPlayer->Play();
}

void MinigameLoadingScreen::OnSpeechStarted(const OnSubtitledAudioStarted&)
{
    m_Apes->SetBool("Ducked", ServerPrefs::Instance().UseSubtitles);
}

// Disappearing

void MinigameLoadingScreen::OnGameStartedRestarting(const RestartFullGameStartedEvent&)
{
    m_IsRestarting = true;
    StopRoutines(); // this does not stop ShowCover, which belongs to the scene loader
}

void MinigameLoadingScreen::HideImmediately()
{
    D::CoreLog("Hiding loading screen!");
    m_HideTransition.Stop();
    m_HideTransition = StartRoutine(HideTransition());
}

Routine MinigameLoadingScreen::HideTransition()
{
    m_VideoPlayer->Stop();
    m_ShowHideAnimator->SetTrigger("Hide");
    m_IsFullyShown = false;
    RenderQuality::LevelAppears();
    ShowMenu(false);
    co_await RealSeconds(disappearance);
    m_UICamera->SetEnabled(false);
    m_Canvas->SetEnabled(false);
}
