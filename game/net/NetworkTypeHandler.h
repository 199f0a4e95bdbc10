#pragma once
#include "game/foundation/RididiEnvironment.h"

// Whether this program is the client on a phone or the server on the television.
struct NetworkTypeHandler {
    static bool IsClient() { return RididiEnvironment::IsClient(); } // a phone
    static bool IsServer() { return !IsClient(); }
};
