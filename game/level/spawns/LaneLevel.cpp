#include "LaneLevel.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"

REGISTER(GenericLevelSegment)
REGISTER(GenericLevelController)

void GenericLevelController::StartLevel(Callback<void(int, Ref<SceneObject>)> onSpawn, Callback<void()> onCompletedLevel)
{
    m_Run.Stop();
    OnSpawn.Clear();
    OnSpawn.Add(onSpawn);
    OnCompletedLevel.Clear();
    OnCompletedLevel.Add(onCompletedLevel);
    m_Segments.clear();
    for (const LevelSegmentChoice& choice : m_SegmentChoices)
        if (const Ref<GenericLevelSegment> segment = RandomOf(choice.Segments)) {
            std::stable_sort(segment->Spawns.begin(), segment->Spawns.end(), [](const auto& a, const auto& b) { return a.Time < b.Time; });
            m_Segments.push_back(segment);
        }
    m_Run = StartRoutine(AnimateLevelCR());
}

Routine GenericLevelController::AnimateLevelCR()
{
    D::CoreLog("AnimateLevel");
    for (size_t i = 0; i < m_Segments.size(); ++i) {
        const std::vector<GenericLevelSegment::Spawn> spawns = m_Segments[i]->Spawns;
        const float duration = m_Segments[i]->Duration;
        size_t next = 0;
        for (float time = 0; time <= duration; co_await NextFrame()) {
            time += Time::delta;
            for (; next < spawns.size() && time > spawns[next].Time; ++next)
                OnSpawn(spawns[next].LaneIdx, spawns[next].Prefab);
        }
    }
    OnCompletedLevel();
}
