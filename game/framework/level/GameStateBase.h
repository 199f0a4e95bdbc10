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

// Leads a level on the television: introduction, rounds of play, results, and on to the next level. It keeps the game's clock with its
// overtime, and tells television, phones and the level's things what happens. Each minigame makes its own from it.
class GameStateBase : public BRFiniteStateMachine, public ISceneContextInjector {
public:
    enum class EGenericGameStates : uint8_t {
        INTRO_TO_GAME,
        INTRO_TO_ROUND,
        GAMEPLAY,
        GAME_RESULT,
        ROUND_RESULT,
        HIGHEST // minigames' own begin after it, with 6
    };
    using enum EGenericGameStates;
    using Sounds = AudioList::Sounds;
    static constexpr int ROUND_COUNTDOWN_DURATION = 1; // seconds of "Ready, go"

    // Rounds
    int CurrentRound() const { return m_CurrentRound; } // the first is 1
    bool IsLastRound() const;
    virtual bool CanFinishRound() const;
    void FinishCurrentRound(); // now; a second time it is refused
    Routine CountdownBetweenRoundsCR();
    Routine CountdownBetweenRoundsWithCallBackCR(Callback<void()> callback); // which takes the place of the phones' buttons

    // The clock of games with a time limit. Slow motion does not stretch the game, and a pause holds it.
    int GameTimeLeft() const { return static_cast<int>(std::ceil(m_GameTimeLeft)); } // seconds
    bool GameTimerStarted() const { return m_GameTimerStarted; }
    bool IsTimeUp() const { return m_IsTimeUp; } // nothing counts any more
    bool UsingGameTime() const;
    void StartGameTimer(bool unpaused); // only once in a level
    void PauseGameTimer(bool paused) { m_TimerPaused = paused; }

    void ProcessTeamWinner(); // of team games, when they are decided
    void UpdateClientsWithNewStars(bool deltaWithLastLevel);
    virtual void SetAmbientMusicEnabled(bool enabled);
    virtual void OnGameIntroFinished(); // the first round begins

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

protected:
    // What minigames change, in the order in which it comes
    virtual void OnStartLevel() { ChangeState(EGenericGameStates::INTRO_TO_GAME); }
    virtual Routine OnEnterIntroToGameCR(FSMState* fromState);
    virtual Routine IntroSequenceCR(); // the apes show off, and the camera shows them
    virtual Routine OnGameIntroFinishedCR();
    virtual void OnExitIntroToGame(FSMState* toState);
    virtual Routine OnEnterIntroToRoundCR(FSMState* fromState);
    virtual void OnRoundIntroFinished();
    virtual void OnExitIntroToRound(FSMState* toState);
    virtual Routine OnEnterGameplayStateCR(FSMState* fromState);
    virtual void OnUpdateGameplayState() {}
    virtual void OnGameTimerFinished();
    virtual bool CanFinishTheGame() { return false; } // overtime may end: no ball is left in play
    virtual void FinishGameTimer();
    virtual Routine OnEnterResultRoundCR(FSMState* fromState);
    virtual void OnRoundReset();
    virtual Routine OnEnterResultGameCR(FSMState* fromState);

    Shared<MinigameConfig> Config() const { return sceneContext->Config(); }
    Ref<UIServerGameTimer> ShownTimer() const; // none: nobody sees how much time is left

    Ref<ServerPlayerManager> m_PlayerManager;
    Ref<UIServerGeneric> m_UIServer;            // none: the level has no interface on the television
    Ref<MinigameCameraBase> m_CameraController; // none: its camera stands still

    int m_CurrentRound = 0;
    GameRules::WinningCondition m_WinningCondition; // of the mode that is played
    float m_GameTimeLeft = 0;                       // seconds
    bool m_TimerPaused = true;
    bool m_GameStarted = false, m_GameTimerStarted = false;
    AudioClipHandle m_DrumrollSound, m_InstructionVO;

private:
    void TellWhatIsMissing(); // to whoever writes a new game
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
    Routine CallTeamsCR();
    Routine GetImpatientCR();
    Routine AnnounceStartCR(float duration);

    // Results
    void EndGame();
    Json::List GiveStars(); // what everybody has won, for analytics
    Routine WaitAfterResultsCR();

    Ref<UIServerSettings> m_ServerUISettings;  // none: it makes no interface
    EIntroType m_IntroType = EIntroType::None; // None: as the rules say
    bool m_IntroCameraAnimatedByHand = true;   // an animation of the start module; else the shots of its kind
    GroupIntroTypeData m_GroupIntroTypeData;
    TeamIntroTypeData m_TeamIntroTypeData;
    POIIntroTypeData m_POIIntroTypeData;
    IndividualIntroTypeData m_IndividualIntroTypeData;
    bool m_ForceAssignedIntroAnims = false; // each ape has an introduction of its own
    float m_ShadowDistance = -1;            // metres; −1: as usual

    float m_PrevShadowDistance = 0;
    bool m_IsTimeUp = false;

    CLASS(GameStateBase, BRFiniteStateMachine, m_ServerUISettings, m_IntroType, m_IntroCameraAnimatedByHand, m_GroupIntroTypeData,
          m_TeamIntroTypeData, m_POIIntroTypeData, m_IndividualIntroTypeData, m_ForceAssignedIntroAnims, m_ShadowDistance)
};
