#include "AnimationEventTriggers.h"

REGISTER(AnimationEventTriggers, TriggerEvent)

void AnimationEventTriggers::TriggerEvent(std::string param)
{
    AnimationTriggerEvent event;
    event.sender = object;
    event.AnimationParam = std::move(param);
    BREvents::Raise(event);
}
