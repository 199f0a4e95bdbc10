#include "WrapServerSceneContext.h"
#include "WrapPlayerManager.h"

REGISTER(WrapServerSceneContext)

Ref<WrapPlayerManager> WrapServerSceneContext::SpecificPlayerManager() { return PlayerManager().As<WrapPlayerManager>(); }
