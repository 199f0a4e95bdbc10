#include "UISelectionEventSender.h"

REGISTER(UISelectionEventSender)
