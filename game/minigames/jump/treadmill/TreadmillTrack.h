#pragma once
#include "game/level/spawns/LaneLevel.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "Treadmill.h"

// Plays the segments of the track: spawns each object when it is due, usually at the far end of its lane.
class TreadmillTrackDirector : public BRGameObject {
public:
    void StartLevel();

private:
    void Spawn(int laneIdx, Ref<SceneObject> thing); // at the spawner with the ID "Spawner 3" for laneIdx 3
    void LevelComplete();

    Ref<GenericLevelController> LevelController;

    CLASS(TreadmillTrackDirector, BRGameObject, LevelController)
};

// The belt and the scenery beside it. During play its children move towards the runners, and start again at the far end.
class TreadmillBelt : public InLevel<BRGameObject, ITreadmillSceneContextInjector> {
public:
    void OnPhysicsStep() override;

private:
    float m_Speed = 12;  // metres per second, the same as for objects on the belt
    float m_End = -12;   // metres, local z: where a child jumps back to the far end
    float m_Length = 40; // metres by which the child jumps back

    float m_Now = 0; // metres per second

    CLASS(TreadmillBelt, BRGameObject, m_Speed, m_End, m_Length)
};

// Moves one object along the belt.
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
    Vector3 frameDisplacement{0, 0, -.2f}; // metres per physics step
    bool InLocalSpace = false;
    bool m_canMoveForwardWhileOscillating = true;         // for VerticalOscillation; false: it only moves up and down
    float amplitudeHorizontal = .1f, speedHorizontal = 2; // metres a step, radians per second
    float amplitudeVertical = .1f, speedVertical = 2;     // metres, radians per second

    Movement m_Now = Movement::Linear;
    Vector3 m_Step{0};            // frameDisplacement, or faster while it dives
    double m_timeSinceEnable = 0; // game time when it appeared
    Vector3 m_Start{0};
    float ghostEndPos = 0; // x of the lane into which it dives

    CLASS(TreadmillObjectMover, BRGameObject, currentMovement, frameDisplacement, InLocalSpace, m_canMoveForwardWhileOscillating,
          amplitudeHorizontal, speedHorizontal, amplitudeVertical, speedVertical)
};

// Removes objects with m_Tag that touch it. Used at the end of the belt, and for obstacles that roll over other objects.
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

// A trigger that turns on gravity for obstacles that enter it.
class TreadmillGravityEnabler : public Component {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(TreadmillGravityEnabler, Component)
};

// Makes an approaching object look larger while it is far away, so that players see it early.
class TreadmillFarScale : public Component {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Vector3 m_Growth{.025f}; // share of its size that is added for each metre in front of the runners

    Vector3 m_Size{1};

    CLASS(TreadmillFarScale, Component, m_Growth)
};

// The shadow on the belt below an object in the air.
class TreadmillShadow : public BRGameObject {
public:
    void OnAfterFrame() override;

private:
    float m_TreadmillYPos = -2.4f;

    CLASS(TreadmillShadow, BRGameObject, m_TreadmillYPos)
};
