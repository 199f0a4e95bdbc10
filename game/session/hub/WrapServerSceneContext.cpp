#include "WrapServerSceneContext.h"
#include "game/framework/computer/BaseAI.h"
#include "WrapGameState.h"
#include "WrapPlayerManager.h"
#include "WrapServerUI.h"

// Plays for a missing player, as in any level.
class WrapAI : public InLevel<BaseAI, IWrapSceneContextInjector> {
    CLASS(WrapAI, BaseAI)
};

REGISTER(WrapAI)
REGISTER(WrapRules)
REGISTER(WrapServerSceneContext)
