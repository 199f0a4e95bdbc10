#include "Treadmill.h"
#include "game/foundation/ObjectPool.h"
#include "TreadmillTrack.h"

REGISTER(TreadmillRules)
REGISTER(TreadmillServerSceneContext)
REGISTER(TreadmillGameState)

void TreadmillGameState::OnExitIntroToRound(FSMState* toState)
{
    GameStateBase::OnExitIntroToRound(toState);
    TrackDirector->StartLevel();
}

void RemoveFromTrack(SceneObject& part)
{
    if (const Ref<BRPoolObject> link = part.InParents<BRPoolObject>())
        link->ReturnOrDestroy();
    else {
        part.SetActive(false); // so that it does nothing more in this frame
        Destroy(part);
    }
}
