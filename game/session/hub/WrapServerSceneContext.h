#pragma once
#include "game/framework/level/SceneContext.h"

class WrapCameraController;
class WrapGameState;
class WrapPlayerManager;
class WrapRules;
class WrapServerUI;

// Of the living room: hands out its parts by their own classes.
class WrapServerSceneContext : public SceneContext {
public:
    std::string LevelName() const override { return "Wrap"; }
    Ref<::WrapRules> WrapRules();
    Ref<WrapGameState> SpecificGameState();
    Ref<WrapPlayerManager> SpecificPlayerManager();
    Ref<WrapServerUI> SpecificServerUI();
    Ref<WrapCameraController> SpecificCameraController();

private:
    Ref<WrapServerUI> m_SpecificServerUI;

    CLASS(WrapServerSceneContext, SceneContext)
};

struct IWrapSceneContextInjector {
    Ref<WrapServerSceneContext> wrapSceneContext;
};
