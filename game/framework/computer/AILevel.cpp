#include "AILevel.h"

REGISTER(AILevel)

void AILevel::OnCreate() { m_OriginalAILevel = m_AILevelValue; }
