#pragma once
#include "game/foundation/RididiEnvironment.h"

// Sets up what the whole run needs, once.
struct RididiPluginConfigurer {
    static void ConfigurePlugins();
    static const std::string& SessionID(); // of this run; the host tells it to the phones
    static std::string GetPlatform();
    static std::string GetNetworkErrorMessage();
    static int GetQZ5UserId() { return 0; }
};
