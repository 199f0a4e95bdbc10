#pragma once
#include "game/foundation/SpringValue.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/minigames/tug/TugNTugFlying.h"
#include "TugIn.h"

// Anything that the machine shoots: flies in the direction that it faces when it is spawned, and shields send it back.
class TugInForceMovingObject : public TugNTugFlying {
public:
    void RegisterSpeed(float minSpeed) { m_MinSpeed = minSpeed > 0 ? minSpeed : slowest; }

    void OnEnable() override;

protected:
    float MinSpeed() const override { return m_MinSpeed; }

private:
    Routine LeaveMachineCR();

    static constexpr float slowest = .01f;                              // metres per second
    Vector3 m_ForceDirectionMin{0, 0, 1}, m_ForceDirectionMax{0, 0, 1}; // random direction between these two, in local space
    float m_MinSpeed = slowest;

    CLASS(TugInForceMovingObject, TugNTugFlying, m_ForceDirectionMin, m_ForceDirectionMax, m_MinSpeed)
};

class TugInBananaForce : public TugInForceMovingObject {
public:
    int32_t Points() const { return m_Points; }
    void Explode(); // nobody has caught it

private:
    int32_t m_Points = 1;

    CLASS(TugInBananaForce, TugInForceMovingObject, m_Points)
};

// Bananas burst when they touch this object.
class TugInBananaDestroyer : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnContactStart(const Contact& contact) override { OnTriggerEnter(*contact.collider); }

    CLASS(TugInBananaDestroyer, BRGameObject)
};

// The mouth of a basket.
class TugInGoal : public InLevel<BRGameObject, ITugInSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnFrame() override;

private:
    EPlayerTeam m_TeamToScore = EPlayerTeam::One; // used only if no shared object is in its parents
    Ref<Transform> m_Heap;                        // heap of bananas that grows with its team's score; may be null
    Ref<SceneObject> m_Spill;                     // effect shown when the score falls

    SpringValue m_Fill{120, 9};
    int32_t m_Points = 0;

    CLASS(TugInGoal, BRGameObject, m_TeamToScore, m_Heap, m_Spill)
};

// A horn of the machine: rotates towards its target, swells, and shoots.
class TugInHorn : public BRGameObject {
public:
    void Aim(float angle) { m_Target = angle; } // degrees from its initial direction
    void Swell() { m_Length.speed -= 6; }
    void Shoot();

    void OnCreate() override { m_Forward = transform().Rotation(); }
    void OnFrame() override;

private:
    Quaternion m_Forward;            // initial world rotation, kept when the machine rotates
    float m_Target = 0, m_Angle = 0; // degrees
    SpringValue m_Length{260, 11};

    CLASS(TugInHorn, BRGameObject)
};

// What the machine shoots in one go.
struct TugInShot {
    Ref<SceneObject> object;
    int count = 1; // one after the other, in the same direction
    RECORD(object, count)
};

// The machine in the middle: shoots at both teams, faster and faster. Both get the same shots in the same order, first one team, then the
// other. For the next shot, they swap.
class TugInBananaManager : public BRGameObject {
public:
    float GetSpeed() const; // of its current shots, metres per second

    void OnCreate() override;
    void OnFrame() override;

private:
    void OnPlay(const GameplayEnterEvent&);
    void OnResult(const GameplayEnterResultEvent&) { m_Spitting.Stop(); }
    void OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event);
    float Progress() const { return std::min(1.f, m_TimeSinceStart / m_TimeToMaxSpeed); }
    Routine SpitCR();
    Routine ShootCR(Ref<TugInHorn> horn, TugInShot shot, float angle);
    TugInShot NextShot();
    float NextAngle();

    ValueCurve m_MinSpeedOverTime;       // metres per second, over Progress()
    ValueCurve m_PauseOverTime;          // seconds between two shots, over Progress()
    float m_TimeToMaxSpeed = 5;          // seconds
    float m_Spread = 36;                 // degrees to each side
    std::vector<TugInShot> m_Shots;      // one round, shuffled each time; empty: its child spawners shoot by themselves
    Ref<Transform> m_Body;               // animated part, with its origin at the bottom; may be null, if the machine is invisible
    std::vector<Ref<TugInHorn>> m_Horns; // one for each team; the horn's object has the name of the spawn rule that it triggers

    SpringValue m_Height{200, 9}; // it hops with each shot
    SpringValue m_Turn{60, 8};    // degrees: it rotates towards each shot
    float m_LooksAt = 0;
    float m_Angle = 0, m_Way = 1;  // angle of its last shot in degrees, and to which side the next one moves on: 1 or -1
    float m_TimeSinceStart = 0;    // seconds
    std::vector<TugInShot> m_Left; // shots left in this round
    RoutineHandle m_Spitting;

    CLASS(TugInBananaManager, BRGameObject, m_MinSpeedOverTime, m_PauseOverTime, m_TimeToMaxSpeed, m_Spread, m_Shots, m_Body, m_Horns)
};
