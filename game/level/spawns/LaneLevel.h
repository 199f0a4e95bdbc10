#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// A stretch of a level in lanes: what comes when, and where.
class GenericLevelSegment : public Component {
public:
    struct Spawn {
        int LaneIdx = 0;
        float Time = 0; // seconds from the stretch's beginning
        Ref<SceneObject> Prefab;
        RECORD(LaneIdx, Time, Prefab)
    };
    float Duration = 15; // seconds; what is later does not come
    std::vector<Spawn> Spawns;

    CLASS(GenericLevelSegment, Component, Duration, Spawns)
};

// Plays such stretches one after the other, each chosen from several. It only keeps the time: whoever starts it makes the things.
class GenericLevelController : public BRGameObject {
public:
    Delegate<int, Ref<SceneObject>> OnSpawn; // lane and template
    Delegate<> OnCompletedLevel;

    void StartLevel(Callback<void(int, Ref<SceneObject>)> onSpawn, Callback<void()> onCompletedLevel); // ends one that is under way

private:
    struct LevelSegmentChoice {
        std::vector<Ref<GenericLevelSegment>> Segments; // one of them
        RECORD(Segments)
    };
    Routine AnimateLevelCR();

    std::vector<LevelSegmentChoice> m_SegmentChoices;

    std::vector<Ref<GenericLevelSegment>> m_Segments; // of this run
    RoutineHandle m_Run;

    CLASS(GenericLevelController, BRGameObject, m_SegmentChoices)
};
