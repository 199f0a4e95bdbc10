#pragma once
#include "game/framework/level/Minigame.h"
#include "WrapRules.h"

class WrapCameraController;
class WrapGameState;
class WrapPlayerManager;
class WrapServerUI;

// Of the living room: hands out its parts by their own classes.
class WrapServerSceneContext
    : public MinigameSceneContext<WrapRules, WrapGameState, WrapPlayerManager, WrapServerUI, WrapCameraController> {
public:
    Ref<::WrapRules> WrapRules() { return SpecificRules(); }

    CLASS(WrapServerSceneContext, SceneContext)
};
struct IWrapSceneContextInjector {
    Ref<WrapServerSceneContext> wrapSceneContext;
};
