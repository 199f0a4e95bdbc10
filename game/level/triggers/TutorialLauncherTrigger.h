#pragma once
#include "engine/core/Layers.h"
#include "game/framework/level/SceneContext.h"

class ServerPlayer;

// The end of a tutorial's course: whoever comes in has learnt it, and goes.
class TutorialLauncherTrigger : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;

private:
    void Finish(ServerPlayer& player);

    LayerMask m_TriggerMask; // whom it notices
    std::string m_LevelName;

    std::set<std::string> m_CollidedPlayersGuids;

    CLASS(TutorialLauncherTrigger, BRGameObject, m_TriggerMask, m_LevelName)
};
