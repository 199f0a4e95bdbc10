#pragma once
#include "engine/ui/Events.h"
#include "game/foundation/BREvents.h"

// Events raised by the phone's buttons.
struct OnButtonPressedEvent : BRBaseEvent {
    PointerEvent pointerEventData;
    uint8_t ButtonID = 0;
};
struct OnButtonReleasedEvent : BRBaseEvent {
    PointerEvent pointerEventData;
    uint8_t ButtonID = 0;
    float HoldedTime = 0; // seconds
};
struct HoldDownButton_OnHoldingButtonEvent : BRBaseEvent {
    PointerEvent pointerEventData;
    bool holdingButton = false;
};
