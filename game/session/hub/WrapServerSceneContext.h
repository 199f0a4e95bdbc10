#pragma once
#include "game/framework/SceneContext.h"

class WrapPlayerManager;

// Of the living room: hands out its parts by their own classes.
class WrapServerSceneContext : public SceneContext {
public:
    std::string LevelName() const override { return "Wrap"; }
    Ref<WrapPlayerManager> SpecificPlayerManager();
    // missing: WrapRules: WrapRules(); WrapGameState: SpecificGameState(); WrapServerUI: SpecificServerUI(); WrapCameraController:
    // SpecificCameraController()

private:
    CLASS(WrapServerSceneContext, SceneContext)
};

struct IWrapSceneContextInjector {
    Ref<WrapServerSceneContext> wrapSceneContext;
};
