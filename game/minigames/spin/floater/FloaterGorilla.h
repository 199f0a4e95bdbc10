#pragma once
#include "engine/animation/Animator.h"
#include "Floater.h"
#include "FloaterVisionCone.h"
#include "game/audio/AudioHelper.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/session/SceneLoader.h"

class FloaterObjectLauncher;

// One way in which the guard looks around.
struct GorillaLookPattern {
    ValueCurve LookCurve;           // direction over one cycle (0 … 1): −1 is his far left, 1 his far right
    float Duration = 1;             // seconds for one cycle
    int32_t RepeatCount = 1;        // cycles until he chooses a pattern again
    bool OddRepeatReversed = false; // every second cycle runs backwards

    RECORD(LookCurve, Duration, RepeatCount, OddRepeatReversed)
};

// The guard. He sleeps, his belly rumbles, he gets up and looks over the bay. Players who swim in his light are caught.
class FloaterGorilla : public InLevel<BRFiniteStateMachine, IFloaterSceneContextInjector> {
public:
    enum class EState { FALLING_ASLEEP, SLEEP, ANTICIPATION, DETECT };
    using enum EState;

    bool IsAwake() const { return m_IsAwake; }
    bool HasCaughtSomebody() const { return m_StartedPointingTime > 0; }                             // in his latest look
    bool LooksAt(Vector3 place) const { return m_LookCone->IsShown() && m_LookCone->Covers(place); } // also while his light still blinks
    bool IsPlayerInCone(const ServerPlayer& player) const;                                           // false while his light only blinks
    void ThrowCoconutToPlayer(const ServerPlayer& player);

    // For AI players
    bool WillLookAt(Vector3 place, float seconds, float margin) const; // within `seconds`, at his current turning speed; margin in degrees
    float SecondsUntilCone() const;                                    // until his light catches players; infinity until his belly rumbles

    void OnCreate() override;
    void OnDisable() override;

private:
    Routine FallingAsleepOnEnter(FSMState* from);
    Routine SleepOnEnter(FSMState* from);
    void SleepOnExit(FSMState* to);
    Routine AnticipationOnEnter(FSMState* from);
    void DetectOnEnter(FSMState* from);
    void DetectOnUpdate();
    void DetectOnExit(FSMState* to);

    void StopAudioAfterPlay();
    Routine ShakeCR();
    void ShowGiantFart(bool show);
    void Warn(const std::string& words); // shows a text beside his head; `words`: its text key
    void ChooseLookPattern();
    void LookAround();
    void BustPlayers();
    void PointAt(const ServerPlayer& player);
    void EndLook();
    void LetPlayersGo();
    void SetAnimatorTrigger(const std::string& name);
    void OnRestart(const RestartFullGameStartedEvent&) { StopAndReleaseAllAudio(); }
    void StopAndReleaseAllAudio();

    Ref<FloaterVisionCone> m_LookCone;
    Ref<FloaterObjectLauncher> m_ObjectLauncher; // throws coconuts; null: he throws none
    std::vector<GorillaLookPattern> m_LookPatterns;
    float m_HeadTurn = 42; // degrees to either side
    // ID of a spawner rule that spawns one more object when he gets up, to tempt players at the worst moment. Empty: nothing is spawned.
    std::string m_SpawnsWhenAwake;
    float m_ShakeDuration = 1, m_ShakeIntensity = .05f; // camera shake from his snoring: seconds, metres

    Ref<Animator> m_Animator;
    bool m_IsAwake = false;
    const GorillaLookPattern* m_CurrentLookPattern = nullptr;
    float m_CurrentLookPatternTime = 0; // seconds into the cycle
    int m_LookPatternIterationIdx = 0;
    float m_LooksTo = 0, m_PointingDirection = 0; // degrees to his right
    float m_TurnSpeed = 0;                        // degrees per second
    double m_DetectionEnterTime = 0;              // game time
    double m_StartedPointingTime = 0;             // game time when he last caught a player; 0: nobody in this look
    Ref<RididiParticleSystem> m_GiantFartParticle;
    AudioClipHandle m_SnoringSFX, m_DrumrollSFX;
    RoutineHandle m_ShakeCorotine;

    CLASS(FloaterGorilla, BRFiniteStateMachine, m_LookCone, m_ObjectLauncher, m_LookPatterns, m_HeadTurn, m_SpawnsWhenAwake,
          m_ShakeDuration, m_ShakeIntensity)
};
