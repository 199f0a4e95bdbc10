#include "EventWrappers.h"

REGISTER(VqEventWrapper, Init, Raise)
REGISTER(CameraShakeEventWrapper)
REGISTER(TrackGameObjectEventWrapper)
REGISTER(StartSlowMoEventWrapper)
REGISTER(StopSlowMoEventWrapper)
REGISTER(TriggerEventDelegate)
REGISTER(GenericRoundResults, DelayActivation, ActivateGameObject)
REGISTER(Selector)

void GenericRoundResults::OnCreate()
{
    BRGameObject::OnCreate();
    ActivateGameObject();
}
void GenericRoundResults::DelayActivation(float delay)
{
    object->SetActive(false);
    CallLater(delay, {this, &GenericRoundResults::ActivateGameObject});
}
