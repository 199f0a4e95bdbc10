#pragma once
#include "engine/animation/Tween.h"
#include "game/minigames/launch/GolfShootingPlayer.h"
#include "Long.h"

// Flies once in each round, as far as it can: it bounces, rolls and comes to rest.
class LongPlayer : public InLevel<GolfShootingPlayer, ILongSceneContextInjector> {
public:
    enum class EScoreType { BANANA };

    bool IsInCannon() const;
    bool ShowsCannon() const;                // if players take turns, all cannons share one position, so only one is shown
    bool Landed() const { return m_Landed; } // in this round
    float GetDistanceInLevel() const;        // metres
    float GetNormalizedDistanceInLevel() const;
    void LetGo();                              // releases the button for a player that does not
    void WaitForOthers();                      // in its cannon, until the last one has let go
    void StepForward(float x, float height);   // onto its podium at this position
    void ShowCloseUp(float size, float aside); // scale; metres along the track from its real position
    float SeenAside() const { return m_Aside; }

    bool IsAskedToPress() const override;
    void OnPlayerInitialized() override;
    void Reset() override;
    void ChangeToDefaultState() override;
    int32_t GetPointsForScoring(EnumValue scoreType, int32_t points) override;
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;

    void ShowScoreAnnouncement(EnumValue scoreType, const Transform& where, int32_t points, bool bonusPeriod, bool extraMultiplier,
                               Color color) override;

protected:
    void OnShoot() override;
    void OnWaitingForShootEnter(FSMState* from) override;
    void OnWaitingForShootExit(FSMState* to) override;
    void OnInAirUpdate() override;
    void OnLanded() override;

private:
    Routine DelayedChangeToLanding();
    void OnBumped(const Contact& contact);
    float LowestPoint() const;
    void PlantFlag();
    void Roll();
    void TurnBall();
    void PlaceBall();
    void TurnHeadAtMost(float sideways, float upwards); // degrees; the head turns to show its face

    Ref<SceneObject> m_FlagPrefab; // marks where it came to rest
    Ref<SceneObject> m_Podium;     // 1 m high
    Ref<SceneObject> m_ReadySign;  // shown while it waits for the others

    float m_Size = 1, m_Aside = 0; // as drawn: see ShowCloseUp
    float m_GetsUp = 0;            // seconds
    float m_Rolled = 0;            // degrees, since it was upright
    bool m_Landed = false;
    float m_LandedAt = 0;    // metres; its later position, such as on the podium, does not count
    Ref<SceneObject> m_Flag; // of its last flight
    RoutineHandle m_DelayedChangeToLandingCoroutine;
    double m_LastBump = 0; // game time

    CLASS(LongPlayer, GolfShootingPlayer, m_FlagPrefab, m_Podium, m_ReadySign)
};
