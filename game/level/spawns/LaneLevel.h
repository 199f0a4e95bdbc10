#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// A segment of a level with lanes: which objects appear when, and in which lane.
class GenericLevelSegment : public Component {
public:
    struct Spawn {
        int LaneIdx = 0;
        float Time = 0; // seconds from the start of the segment
        Ref<SceneObject> Prefab;
        RECORD(LaneIdx, Time, Prefab)
    };
    float Duration = 15; // seconds; spawns after this time are skipped
    std::vector<Spawn> Spawns;

    CLASS(GenericLevelSegment, Component, Duration, Spawns)
};

// Plays segments one after the other, each chosen at random from several. It only handles the timing: the caller of `StartLevel` creates
// the objects.
class GenericLevelController : public BRGameObject {
public:
    Delegate<int, Ref<SceneObject>> OnSpawn; // lane and template
    Delegate<> OnCompletedLevel;

    void StartLevel(Callback<void(int, Ref<SceneObject>)> onSpawn, Callback<void()> onCompletedLevel); // stops the previous level

private:
    struct LevelSegmentChoice {
        std::vector<Ref<GenericLevelSegment>> Segments; // one is chosen at random
        RECORD(Segments)
    };
    Routine AnimateLevelCR();

    std::vector<LevelSegmentChoice> m_SegmentChoices;

    std::vector<Ref<GenericLevelSegment>> m_Segments; // chosen for this run
    RoutineHandle m_Run;

    CLASS(GenericLevelController, BRGameObject, m_SegmentChoices)
};
