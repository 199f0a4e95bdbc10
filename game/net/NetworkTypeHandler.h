#pragma once
#include "game/foundation/RididiEnvironment.h"

// Which of the two this installation is.
struct NetworkTypeHandler {
    static bool IsClient() { return RididiEnvironment::IsClient(); } // a phone
    static bool IsServer() { return !IsClient(); }
};
