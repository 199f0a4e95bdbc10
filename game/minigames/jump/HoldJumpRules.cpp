#include "HoldJumpRules.h"

REGISTER(HoldJumpRules)
