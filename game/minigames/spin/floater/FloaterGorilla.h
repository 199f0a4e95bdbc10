#pragma once
#include "engine/animation/Animator.h"
#include "Floater.h"
#include "FloaterVisionCone.h"
#include "game/audio/AudioHelper.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/session/SceneLoader.h"

class FloaterObjectLauncher;

// How he looks about.
struct GorillaLookPattern {
    ValueCurve LookCurve;           // where he looks in one cycle, from 0 to 1: −1 … 1
    float Duration = 1;             // seconds of a cycle
    int32_t RepeatCount = 1;        // cycles, before he looks about in another way
    bool OddRepeatReversed = false; // there and back

    RECORD(LookCurve, Duration, RepeatCount, OddRepeatReversed)
};

// The guard. He sleeps, his belly rumbles, he gets up and looks over the bay: whoever swims in his light is caught.
class FloaterGorilla : public InLevel<BRFiniteStateMachine, IFloaterSceneContextInjector> {
public:
    enum class EState { FALLING_ASLEEP, SLEEP, ANTICIPATION, DETECT };
    using enum EState;

    bool IsAwake() const { return m_IsAwake; }
    bool HasCaughtSomebody() const { return m_StartedPointingTime > 0; }                             // in his last look
    bool LooksAt(Vector3 place) const { return m_LookCone->IsShown() && m_LookCone->Covers(place); } // also while his light still blinks
    bool IsPlayerInCone(const ServerPlayer& player) const;                                           // who is caught there
    void ThrowCoconutToPlayer(const ServerPlayer& player);

    // For who plays against him
    bool WillLookAt(Vector3 place, float seconds, float margin) const; // until then, if he goes on turning as now; degrees
    float SecondsUntilCone() const;                                    // since his belly rumbled; infinity: he sleeps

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
    void Warn(const std::string& words); // all, beside his head
    void ChooseLookPattern();
    void LookAbout();
    void BustPlayers();
    void PointAt(const ServerPlayer& player);
    void EndLook();
    void LetPlayersGo();
    void SetAnimatorTrigger(const std::string& name);
    void OnRestart(const RestartFullGameStartedEvent&) { StopAndReleaseAllAudio(); }
    void StopAndReleaseAllAudio();

    Ref<FloaterVisionCone> m_LookCone;
    Ref<FloaterObjectLauncher> m_ObjectLauncher; // of coconuts; none: he throws none
    std::vector<GorillaLookPattern> m_LookPatterns;
    float m_HeadTurn = 42;                              // degrees to either side
    std::string m_SpawnsWhenAwake;                      // a spawner's rule that has one more then, at the worst moment; none: nothing comes
    float m_ShakeDuration = 1, m_ShakeIntensity = .05f; // seconds, metres: his snoring

    Ref<Animator> m_Animator;
    bool m_IsAwake = false;
    const GorillaLookPattern* m_CurrentLookPattern = nullptr;
    float m_CurrentLookPatternTime = 0; // seconds into the cycle
    int m_LookPatternIterationIdx = 0;
    float m_LooksTo = 0, m_PointingDirection = 0; // degrees to his right
    float m_TurnSpeed = 0;                        // degrees a second
    double m_DetectionEnterTime = 0;              // game time
    double m_StartedPointingTime = 0;             // … at the last one whom he has caught; 0: nobody
    Ref<RididiParticleSystem> m_GiantFartParticle;
    AudioClipHandle m_SnoringSFX, m_DrumrollSFX;
    RoutineHandle m_ShakeCorotine;

    CLASS(FloaterGorilla, BRFiniteStateMachine, m_LookCone, m_ObjectLauncher, m_LookPatterns, m_HeadTurn, m_SpawnsWhenAwake,
          m_ShakeDuration, m_ShakeIntensity)
};
