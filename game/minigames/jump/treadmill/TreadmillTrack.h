#pragma once
#include "game/level/spawns/LaneLevel.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "Treadmill.h"

// Plays the track's stretches: whatever is due appears at the far end of its lane.
class TreadmillTrackDirector : public BRGameObject {
public:
    void StartLevel();

private:
    void Spawn(int laneIdx, Ref<SceneObject> thing); // at the places that are called "Spawner 3"
    void LevelComplete();

    Ref<GenericLevelController> LevelController;

    CLASS(TreadmillTrackDirector, BRGameObject, LevelController)
};

// The belt and what stands beside it: during play its children come towards the runners, and begin again at the far end.
class TreadmillBelt : public InLevel<BRGameObject, ITreadmillSceneContextInjector> {
public:
    void OnPhysicsStep() override;

private:
    float m_Speed = 12;  // metres a second, like that of what lies on it
    float m_End = -12;   // metres along z, of its own: whatever is beyond …
    float m_Length = 40; // … goes so far back

    float m_Now = 0; // metres a second

    CLASS(TreadmillBelt, BRGameObject, m_Speed, m_End, m_Length)
};

// Brings one thing along.
class TreadmillObjectMover : public BRGameObject {
public:
    enum class Movement {
        Linear,
        HorizontalOscillation, // drifts across all lanes, and dives into one of them
        VerticalOscillation,
        None
    };

    void OnEnable() override;
    void OnPhysicsStep() override;

private:
    void MoveTo(Vector3 position);
    bool IsOverItsLane(float x) const;

    Movement currentMovement = Movement::Linear;
    Vector3 frameDisplacement{0, 0, -.2f}; // metres a step
    bool InLocalSpace = false;
    bool m_canMoveForwardWhileOscillating = true;         // up and down; else it stays where it is
    float amplitudeHorizontal = .1f, speedHorizontal = 2; // metres a step, radians a second
    float amplitudeVertical = .1f, speedVertical = 2;     // metres, radians a second

    Movement m_Now = Movement::Linear;
    Vector3 m_Step{0};            // frameDisplacement, or faster
    double m_timeSinceEnable = 0; // game time when it appeared
    Vector3 m_Start{0};
    float ghostEndPos = 0; // x of the lane into which it dives

    CLASS(TreadmillObjectMover, BRGameObject, currentMovement, frameDisplacement, InLocalSpace, m_canMoveForwardWhileOscillating,
          amplitudeHorizontal, speedHorizontal, amplitudeVertical, speedVertical)
};

// Takes away everything with one tag that touches it: at the end of the belt, or whatever an obstacle rolls over.
class TreadmillObjectDestroyer : public InLevel<BRGameObject, ITreadmillSceneContextInjector> {
public:
    std::string Tag() const { return m_Tag; }
    void SetTag(const std::string& tag) { m_Tag = tag; }

    void OnContactStart(const Contact& contact) override { Touch(*contact.collider); }
    void OnTriggerEnter(Collider& other) override { Touch(other); }

private:
    void Touch(const Collider& other);

    std::string m_Tag;

    CLASS(TreadmillObjectDestroyer, BRGameObject, m_Tag)
};

// From here on obstacles fall.
class TreadmillGravityEnabler : public Component {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(TreadmillGravityEnabler, Component)
};

// The looks of what comes: larger the farther ahead they are, so that they are seen early.
class TreadmillFarLooks : public Component {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Vector3 m_Growth{.025f}; // of its size, each metre before the runners

    Vector3 m_Size{1};

    CLASS(TreadmillFarLooks, Component, m_Growth)
};

// Lies on the belt below whatever is in the air.
class TreadmillShadow : public BRGameObject {
public:
    void OnAfterFrame() override;

private:
    float m_TreadmillYPos = -2.4f;

    CLASS(TreadmillShadow, BRGameObject, m_TreadmillYPos)
};
