#pragma once
#include "game/foundation/BRMonoBehaviour.h"

struct AnimationTriggerEvent : BRBaseEvent { // its sender is the animated object
    std::string AnimationParam;
};

// On an animated model: lets its clips tell the game what happens in them, `1.24: TriggerEvent ThrowTrophy`.
class AnimationEventTriggers : public BRGameObject {
public:
    void TriggerEvent(std::string param);

    CLASS(AnimationEventTriggers, BRGameObject)
};
