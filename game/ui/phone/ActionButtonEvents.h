#pragma once
#include "game/foundation/BREvents.h"

// The phone's big button.
struct OnButtonPressedEvent : BRBaseEvent {
    uint8_t ButtonID = 0;
};
struct OnButtonReleasedEvent : BRBaseEvent {
    uint8_t ButtonID = 0;
    float HoldedTime = 0; // seconds
};
