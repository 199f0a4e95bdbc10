#pragma once
#include "game/foundation/BREvents.h"

struct RestartFullGameStartedEvent : BRBaseEvent {};  // the return to the living room begins
struct RestartFullGameFinishedEvent : BRBaseEvent {}; // the living room is loaded again
