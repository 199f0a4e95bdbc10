#pragma once
#include "game/framework/level/Minigame.h"
#include "WrapRules.h"

class WrapCameraController;
class WrapGameState;
class WrapPlayerManager;
class WrapServerUI;

// On the root of the living room's scene: returns the scene's main parts with their own types, such as WrapPlayerManager.
class WrapServerSceneContext
    : public MinigameSceneContext<WrapRules, WrapGameState, WrapPlayerManager, WrapServerUI, WrapCameraController> {
public:
    Ref<::WrapRules> WrapRules() { return SpecificRules(); }

    CLASS(WrapServerSceneContext, SceneContext)
};
struct IWrapSceneContextInjector {
    Ref<WrapServerSceneContext> wrapSceneContext;
};
