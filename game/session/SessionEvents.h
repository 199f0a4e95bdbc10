#pragma once
#include "game/foundation/BREvents.h"

struct RestartFullGameStartedEvent : BRBaseEvent {};  // the way back to the hub begins
struct RestartFullGameFinishedEvent : BRBaseEvent {}; // the hub is there again
