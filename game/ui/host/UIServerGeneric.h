#pragma once
#include "Announcements.h"
#include "DistanceIndicator.h"
#include "game/camera/CameraEffectsController.h"
#include "game/foundation/BRFiniteStateMachine.h"
#include "game/framework/players/ServerPlayerManagerBase.h"
#include "GameTimer.h"
#include "MessageWidget.h"
#include "PracticeSign.h"
#include "ResultsScreen.h"
#include "ScoreTables.h"
#include "TutorialAnimation.h"

class UIServerGameSpecific;

// Settings of a level's interface on the television.
class UIServerSettings : public Asset {
public:
    Ref<UIServerGameSpecific> SpecificUIPrefab;
    Ref<Sprite> MultiplierScoreAnnouncementIcon; // for all announcements that have an icon
    PlayerAvatarWidget::DisplayMode AvatarDisplayMode = PlayerAvatarWidget::DisplayMode::ScoreNumberSide;
    Ref<UIWidgetPositioning> WidgetPositioningLayout; // positions of the scores
    bool HideScoreTable = false;
    const TutorialAnimationSetup* GetTutorialAnimation(const std::string& key) const; // null, with an error in the log, if there is none

private:
    std::vector<TutorialAnimationSetup> m_TutorialAnimations;

    CLASS(UIServerSettings, Asset, m_TutorialAnimations, SpecificUIPrefab, MultiplierScoreAnnouncementIcon, AvatarDisplayMode,
          WidgetPositioningLayout, HideScoreTable)
};

// The television's interface over a level: scores, timer, messages, and announcements over the players. The level's game state creates it
// and decides what it shows. A minigame can add its own part as a child.
class UIServerGeneric : public BRFiniteStateMachine, public ISceneContextInjector {
public:
    enum class EServerUIState {
        EMPTY,
        GAME_INTRO,
        ROUND_INTRO,
        HIGHEST // minigames number their own states after it
    };
    static constexpr float AvatarWidget_AnimBetweenTime = .4f, AvatarWidget_AnimPreTime = .1f, AvatarWidget_AnimOutTime = .25f,
                           AvatarWidget_AnimInTime = .75f; // seconds
    static constexpr float AvatarWidget_ScoreTableScale = .82f;

    void Init(Ref<UIServerSettings> settings);  // call it once, right after creation
    void ChangeState(EnumValue state) override; // here and in the minigame's part, wherever the state exists
    void ChangeState(FSMState* state) override;

    // Parts
    Ref<UIServerSettings> Setting() const { return m_Setting; }
    Ref<UIServerGameSpecific> SpecificServerUI() const { return m_SpecificServerUI; }
    Ref<UIServerMessageWidget> MessageWidget() const { return m_MessageWidget; }
    Ref<UIServerScoreTable> ScoreTableWidget() const { return m_ScoreTable; }
    Ref<UIServerGameTimer> GameTimer() const { return m_GameTimer; }
    Ref<UIMinigamePlayerScoreScreen> MinigameScoreScreen() const { return m_MinigameScoreScreen; }
    Ref<UIPracticeSign> PracticeUISign() const { return m_PracticeUISign; }
    Ref<Canvas> ScreenUICanvas() const { return m_ScreenUICanvas; }
    Ref<Canvas> WorldUICanvas() const { return m_WorldUICanvas; } // for widgets that are placed in the level
    Ref<Camera> UICamera();
    Ref<UITutorialAnimation> TutorialAnimation() const { return m_TutorialAnimation; }
    Ref<::DistanceIndicator> DistanceIndicator(); // created at the first call

    // Visibility
    void ShowScoreTable(bool show);
    void ShowTimesUp();
    Routine ShowGameResults();
    void HidePartialServerUI();        // scores, timer and the "Time's up" banner
    void HideServerUI(bool hidden);    // hides m_ScreenUICanvas; announcements then show only numbers
    void ToggleFloatingTexts(bool on); // announcements and other texts over the players
    Tween FadeOut();                   // to white
    Tween FadeIn();

    // Countdowns
    Ref<CountdownUI> GetCountdown(); // creates a new one
    void StartActionTimeout(const std::string& title, int seconds, Callback<void()> action);
    void CancelActionTimeout() { m_ActionCountdown->StopCountdown(); }

    // Over the players
    void ShowFloatingAnnouncement(const Transform& where, UIAnnouncementsManager::Announcement announcement);
    void ShowFloatingAnnouncementColored(FloatingAnnouncementType type, const Transform& where, Color color, int32_t score);
    void HideFloatingAnnouncements() { m_AnnouncementManager->HideFloatingAnnouncements(); } // call it before players respawn elsewhere

    // The players' widgets. Each character has one, in addition to the one in the score table.
    Ref<PlayerAvatarWidget> PlayerAvatarWidgetPrefab() const { return m_PlayerAvatarWidgetPrefab; }
    Ref<PlayerAvatarWidget> CreateAvatarWidget(Ref<PlayerData> player, PlayerAvatarWidget::DisplayMode mode, Ref<Transform> parent);
    void ShowAvatars(bool show, bool autoHide, bool useAnimation); // the characters' widgets instead of the score table's
    Routine ShowAvatarForCelebration(Ref<ServerPlayer> player, PlayerAvatarWidget::DisplayMode mode);
    Ref<UIMedalWidget> CreateMedalWidget(const Transform& where, Vector2 offset); // pixels

    // Arrows for aiming, with a gauge for the strength of the shot. `playerID` is the player's index in the order of joining.
    void CreateAimArrow(ServerPlayer& player, const Transform& direction, Vector3 worldOffset, const Transform& rotation);
    void ShowAimArrow(int playerID, bool show);
    float GetFillRatioForPlayer(int playerID) const;
    void StartFillAnimationForAimArrow(int playerID, float duration); // seconds
    void HideAllAimArrow();

private:
    using Widgets = std::vector<Ref<PlayerAvatarWidget>>;

    template<class T>
    static Ref<T> InstantiateUIPrefab(const Ref<T>& prefab, const Component& parent, bool active = true) // null if `prefab` is null
    {
        return prefab ? MakeWidget(*prefab->object, parent, active)->template InChildren<T>(true) : nullptr;
    }
    static Ref<SceneObject> MakeWidget(SceneObject& prefab, const Component& parent, bool active);
    void ChangeSpecificState(EnumValue state);
    void MakeWidgets();
    void MakeScoreTable();
    void OnStartLevel(const SceneLoader::StartGameEvent& event);
    void OnPlayersInitialized(const ServerPlayerManagerBase::PlayersInitializedEvent& event);
    void OnPlayersChanged(const OnPlayersChangedEvent& event);
    void RefreshPlayers(const std::vector<Ref<PlayerData>>& players);
    Routine OnEnterGameIntroCR(FSMState* from);
    Routine OnEnterRoundIntroCR(FSMState* from);

    Widgets CharacterWidgets() const;
    Tween AvatarAnimate(const Widgets& hide, const Widgets& show);
    Routine ShowAvatarsCR(bool autoHide);

    // Set in the template
    Ref<UIServerGameSpecific> m_SpecificServerUIPrefab; // used if the settings name none
    Ref<UIServerMessageWidget> m_MessageWidgetPrefab;
    Ref<Rectangle> m_TimesUpPrefab;
    Ref<UIServerScoreTable> m_ScoreTableWidgetPrefab, m_ScoreTeamTableWidgetPrefab;
    Ref<CountdownUI> m_CountdownUIPrefab;
    Ref<UIServerGameTimer> m_GameTimerPrefab;
    Ref<PlayerAvatarWidget> m_PlayerAvatarWidgetPrefab;
    Ref<UIPracticeSign> m_PracticeUIPrefab;
    Ref<UITutorialAnimation> m_TutorialAnimationPrefab;
    Ref<UIMinigamePlayerScoreScreen> m_MinigameScoreScreenPrefab;
    Ref<UIMedalWidget> m_MedalWidgetPrefab;
    Ref<SceneObject> m_AimArrowPrefab;
    Ref<Transform> m_AimArrowContainer;
    Ref<::DistanceIndicator> m_DistanceIndicatorPrefab;
    Ref<UIAnnouncementsManager> m_AnnouncementManager;
    Ref<WidgetGroup> m_FloatingTextContainerPrefab;
    float m_TransitionDuration = .4f; // seconds
    Ref<Image> m_TransitionForeground;
    Ref<Canvas> m_ScreenUICanvas, m_WorldUICanvas, m_NecessaryGamePlayCanvas; // HideServerUI hides only the first one
    Ref<Camera> m_UICamera;

    // Created at run time
    Ref<UIServerSettings> m_Setting;
    Ref<UIServerGameSpecific> m_SpecificServerUI;
    Ref<UIServerMessageWidget> m_MessageWidget;
    Ref<Rectangle> m_TimesUpGO;
    Ref<UIServerScoreTable> m_ScoreTable;
    Ref<UIServerGameTimer> m_GameTimer;
    Ref<CountdownUI> m_ActionCountdown;
    Ref<UIPracticeSign> m_PracticeUISign;
    Ref<UITutorialAnimation> m_TutorialAnimation;
    Ref<UIMinigamePlayerScoreScreen> m_MinigameScoreScreen;
    Ref<::DistanceIndicator> m_DistanceIndicator;
    Ref<WidgetGroup> m_FloatingTextCanvas;
    std::vector<Ref<SceneObject>> m_AimArrows; // in the order of joining
    Ref<ServerPlayerManager> m_PlayerManager;
    Ref<CameraEffectsController> m_CameraEffectsController;
    bool m_ServerUIHidden = false;

    CLASS(UIServerGeneric, BRFiniteStateMachine, m_SpecificServerUIPrefab, m_MessageWidgetPrefab, m_TimesUpPrefab, m_ScoreTableWidgetPrefab,
          m_ScoreTeamTableWidgetPrefab, m_CountdownUIPrefab, m_GameTimerPrefab, m_PlayerAvatarWidgetPrefab, m_PracticeUIPrefab,
          m_TutorialAnimationPrefab, m_MinigameScoreScreenPrefab, m_MedalWidgetPrefab, m_AimArrowPrefab, m_AimArrowContainer,
          m_DistanceIndicatorPrefab, m_AnnouncementManager, m_FloatingTextContainerPrefab, m_TransitionDuration, m_TransitionForeground,
          m_ScreenUICanvas, m_WorldUICanvas, m_NecessaryGamePlayCanvas, m_UICamera)
};

// Base of a minigame's own part of the interface. Its states begin after EServerUIState::HIGHEST.
class UIServerGameSpecific : public BRFiniteStateMachine {
public:
    Ref<UIServerGeneric> GenericUI;

    CLASS(UIServerGameSpecific, BRFiniteStateMachine)
};

// Refers to the power gauge in the aim arrow's template, so that code can find it.
class UIAimArrowControl : public Component {
public:
    Ref<Image> FillImage;

    CLASS(UIAimArrowControl, Component, FillImage)
};

// Creates the level's interface. Every level has one factory, placed before the game state.
class UIServerFactory : public BRGameObject {
public:
    static Ref<UIServerFactory> Instance() { return s_Instance; }

    Ref<UIServerGeneric> InstantiateServerUI(Ref<Transform> parent); // call Init on the result

    void OnCreate() override;

private:
    static inline Ref<UIServerFactory> s_Instance;

    Ref<UIServerGeneric> m_ServerUI; // the interface's template

    CLASS(UIServerFactory, BRGameObject, m_ServerUI)
};
