#pragma once
#include "engine/core/Layers.h"
#include "game/framework/level/SceneContext.h"

class ServerPlayer;

// The end of a tutorial's course. Players who enter have finished the tutorial and are removed from the course.
class TutorialLauncherTrigger : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;

private:
    void Finish(ServerPlayer& player);

    LayerMask m_TriggerMask; // layers that it detects
    std::string m_LevelName;

    std::set<std::string> m_CollidedPlayersGuids;

    CLASS(TutorialLauncherTrigger, BRGameObject, m_TriggerMask, m_LevelName)
};
