#pragma once
#include "engine/data/Json.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/BRFiniteStateMachine.h"
#include "GameplayEvents.h"
#include "GameRules.h"
#include "SceneContext.h"

class IntroCameraModule;
class UIServerGameTimer;
class UIServerSettings;
struct OnSubtitledAudioStarted;

// The state machine that runs a level on the television: introduction, rounds, results, then the next level. It also runs the game timer
// with its overtime, and informs the television, the phones and the level's objects. Each minigame derives its own game state from it.
class GameStateBase : public BRFiniteStateMachine, public ISceneContextInjector {
public:
    enum class EGenericGameStates : uint8_t {
        INTRO_TO_GAME,
        INTRO_TO_ROUND,
        GAMEPLAY,
        GAME_RESULT,
        ROUND_RESULT,
        HIGHEST // minigames number their own states from HIGHEST + 1 = 6
    };
    using enum EGenericGameStates;
    using Sounds = AudioList::Sounds;
    static constexpr int ROUND_COUNTDOWN_DURATION = 1; // seconds of "Ready, go"

    // Rounds
    int CurrentRound() const { return m_CurrentRound; } // the first is 1
    bool IsLastRound() const;
    virtual bool CanFinishRound() const;
    void FinishCurrentRound(); // immediately; a second call only logs a warning
    Routine CountdownBetweenRoundsCR();
    Routine CountdownBetweenRoundsWithCallBackCR(Callback<void()> callback); // calls `callback` instead of showing the phones' buttons

    // The timer of games with a time limit. It counts real time, so slow motion does not prolong the game. It stops during a pause.
    int GameTimeLeft() const { return static_cast<int>(std::ceil(m_GameTimeLeft)); } // seconds
    bool GameTimerStarted() const { return m_GameTimerStarted; }
    bool IsTimeUp() const { return m_IsTimeUp; } // time and overtime are over: nobody can score any more
    bool UsingGameTime() const;
    void StartGameTimer(bool unpaused); // only the first call in a level has an effect
    void PauseGameTimer(bool paused) { m_TimerPaused = paused; }

    void ProcessTeamWinner(); // announces the winning team; call it when a team game is decided
    void UpdateClientsWithNewStars(bool deltaWithLastLevel);
    virtual void SetAmbientMusicEnabled(bool enabled);
    virtual void OnGameIntroFinished(); // starts the first round

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

protected:
    // Steps that minigames can override, in the order in which they run
    virtual void OnStartLevel() { ChangeState(EGenericGameStates::INTRO_TO_GAME); }
    virtual Routine OnEnterIntroToGameCR(FSMState* fromState);
    virtual Routine IntroSequenceCR(); // plays the apes' intro animations and the camera's intro shots
    virtual Routine OnGameIntroFinishedCR();
    virtual void OnExitIntroToGame(FSMState* toState);
    virtual Routine OnEnterIntroToRoundCR(FSMState* fromState);
    virtual void OnRoundIntroFinished();
    virtual void OnExitIntroToRound(FSMState* toState);
    virtual Routine OnEnterGameplayStateCR(FSMState* fromState);
    virtual void OnUpdateGameplayState() {}
    virtual void OnGameTimerFinished();
    virtual bool CanFinishTheGame() { return false; } // true ends the overtime, for example when no ball is left in play
    virtual void FinishGameTimer();
    virtual Routine OnEnterResultRoundCR(FSMState* fromState);
    virtual void OnRoundReset();
    virtual Routine OnEnterResultGameCR(FSMState* fromState);

    Shared<MinigameConfig> Config() const { return sceneContext->Config(); }
    Ref<UIServerGameTimer> ShownTimer() const; // null: the level shows no timer

    Ref<ServerPlayerManager> m_PlayerManager;
    Ref<UIServerGeneric> m_UIServer;            // null: the level has no interface on the television
    Ref<MinigameCameraBase> m_CameraController; // null: the level's camera does not move

    int m_CurrentRound = 0;
    GameRules::WinningCondition m_WinningCondition; // of the current game mode
    float m_GameTimeLeft = 0;                       // seconds
    bool m_TimerPaused = true;
    bool m_GameStarted = false, m_GameTimerStarted = false;
    AudioClipHandle m_DrumrollSound, m_InstructionVO;

private:
    void WarnAboutMissingParts(); // logs warnings for the developer of a new minigame
    void OnStartGame(const SceneLoader::StartGameEvent& event);
    void OnSpeechStarted(const OnSubtitledAudioStarted&);
    void StartGame();
    Json::Map DescribeLevel() const; // for analytics
    void CountDown();
    void ShowCountdown();
    void EndRoundByShortcut();
    Routine OvertimeCR();

    // Introduction
    Routine FinishIntroCR(float duration);
    std::vector<Ref<IntroCameraModule>> IntroShots() const;
    Routine ShowIntroShotsCR();
    Routine AnnounceTeamsOrPracticeCR();
    Routine GetImpatientCR();
    Routine AnnounceStartCR(float duration);

    // Results
    void EndGame();
    Json::List GiveStars(); // returns each player's results for analytics
    Routine WaitAfterResultsCR();

    Ref<UIServerSettings> m_ServerUISettings;  // null: the level creates no interface
    EIntroType m_IntroType = EIntroType::None; // None: use GameRules::GameIntroType
    bool m_IntroCameraAnimatedByHand = true;   // true: the start camera's own animation; false: the shots for m_IntroType
    GroupIntroTypeData m_GroupIntroTypeData;
    TeamIntroTypeData m_TeamIntroTypeData;
    POIIntroTypeData m_POIIntroTypeData;
    IndividualIntroTypeData m_IndividualIntroTypeData;
    bool m_ForceAssignedIntroAnims = false; // true: each ape plays its assigned intro animation; false: a random one
    float m_ShadowDistance = -1;            // metres; −1: keep the global setting

    float m_PrevShadowDistance = 0;
    bool m_IsTimeUp = false;

    CLASS(GameStateBase, BRFiniteStateMachine, m_ServerUISettings, m_IntroType, m_IntroCameraAnimatedByHand, m_GroupIntroTypeData,
          m_TeamIntroTypeData, m_POIIntroTypeData, m_IndividualIntroTypeData, m_ForceAssignedIntroAnims, m_ShadowDistance)
};
