#include "Painter.h"
#include "PainterGameState.h"

REGISTER(PainterRules)
REGISTER(PainterServerSceneContext)
REGISTER(PainterPlayerManager)
