#pragma once
#include "game/foundation/BRMonoBehaviour.h"

struct AnimationTriggerEvent : BRBaseEvent { // its sender is the animated object
    std::string AnimationParam;
};

// Component of an animated model: lets its clips send events to the game, as in `1.24: TriggerEvent ThrowTrophy`.
class AnimationEventTriggers : public BRGameObject {
public:
    void TriggerEvent(std::string param);

    CLASS(AnimationEventTriggers, BRGameObject)
};
