#pragma once
#include "game/foundation/SpringValue.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/minigames/tug/TugNTugFlying.h"
#include "TugIn.h"

// What the machine spits: flies where it is pointed, and shields send it back.
class TugInForceMovingObject : public TugNTugFlying {
public:
    void RegisterSpeed(float minSpeed) { m_MinSpeed = minSpeed > 0 ? minSpeed : slowest; }

    void OnEnable() override;

protected:
    float MinSpeed() const override { return m_MinSpeed; }

private:
    Routine LeaveMachineCR();

    static constexpr float slowest = .01f;                              // metres a second
    Vector3 m_ForceDirectionMin{0, 0, 1}, m_ForceDirectionMax{0, 0, 1}; // drawn in between, as it is turned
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

// Bananas burst here.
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
    EPlayerTeam m_TeamToScore = EPlayerTeam::One; // if no shared object carries it
    Ref<Transform> m_Heap;                        // as high as its team's score
    Ref<SceneObject> m_Spill;                     // shows itself when that falls

    SpringValue m_Fill{120, 9};
    int32_t m_Points = 0;

    CLASS(TugInGoal, BRGameObject, m_TeamToScore, m_Heap, m_Spill)
};

// A horn of the machine: turns to where it will shoot, swells, and shoots.
class TugInHorn : public BRGameObject {
public:
    void Aim(float angle) { m_Target = angle; } // degrees beside its own direction
    void Swell() { m_Length.speed -= 6; }
    void Shoot();

    void OnCreate() override { m_Forward = transform().Rotation(); }
    void OnFrame() override;

private:
    Quaternion m_Forward;            // stays so, however the machine looks about
    float m_Target = 0, m_Angle = 0; // degrees
    SpringValue m_Length{260, 11};

    CLASS(TugInHorn, BRGameObject)
};

// What the machine spits in one go.
struct TugInShot {
    Ref<SceneObject> object;
    int count = 1; // one after the other, to the same place
    RECORD(object, count)
};

// The machine in the middle: spits at both teams, faster and faster. Both get the same in the same order, each time the other one first.
class TugInBananaManager : public BRGameObject {
public:
    float GetSpeed() const; // of what it spits now, metres a second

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

    ValueCurve m_MinSpeedOverTime;       // metres a second, over the time until it is fastest
    ValueCurve m_PauseOverTime;          // seconds between two shots
    float m_TimeToMaxSpeed = 5;          // seconds
    float m_Spread = 36;                 // degrees to each side
    std::vector<TugInShot> m_Shots;      // a round of it; then it is shuffled again. None: spawners below it spit by themselves
    Ref<Transform> m_Body;               // stands on its 0. None: one sees nothing of it
    std::vector<Ref<TugInHorn>> m_Horns; // at each team: the spawner's rule has the horn's name

    SpringValue m_Height{200, 9}; // it hops with each shot
    SpringValue m_Turn{60, 8};    // … and looks after it; degrees
    float m_LooksAt = 0;
    float m_Angle = 0, m_Way = 1;  // of its last shot; degrees. To which side it goes on: 1 or -1
    float m_TimeSinceStart = 0;    // seconds
    std::vector<TugInShot> m_Left; // of this round
    RoutineHandle m_Spitting;

    CLASS(TugInBananaManager, BRGameObject, m_MinSpeedOverTime, m_PauseOverTime, m_TimeToMaxSpeed, m_Spread, m_Shots, m_Body, m_Horns)
};
