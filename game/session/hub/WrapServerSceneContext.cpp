#include "WrapServerSceneContext.h"
#include "game/framework/computer/BaseAI.h"
#include "WrapGameState.h"
#include "WrapPlayerManager.h"
#include "WrapRules.h"
#include "WrapServerUI.h"

// Plays for somebody who is not there, as in any level.
class WrapAI : public BaseAI, public IWrapSceneContextInjector {
public:
    void OnCreate() override
    {
        BaseAI::OnCreate();
        Inject(wrapSceneContext, *object);
    }

    CLASS(WrapAI, BaseAI)
};

REGISTER(WrapAI)
REGISTER(WrapRules)
REGISTER(WrapServerSceneContext)

Ref<WrapRules> WrapServerSceneContext::WrapRules() { return GameRules().As<::WrapRules>(); }
Ref<WrapGameState> WrapServerSceneContext::SpecificGameState() { return GameState().As<WrapGameState>(); }
Ref<WrapPlayerManager> WrapServerSceneContext::SpecificPlayerManager() { return PlayerManager().As<WrapPlayerManager>(); }
Ref<WrapServerUI> WrapServerSceneContext::SpecificServerUI() { return Cached(m_SpecificServerUI); }
Ref<WrapCameraController> WrapServerSceneContext::SpecificCameraController() { return CameraController().As<WrapCameraController>(); }
