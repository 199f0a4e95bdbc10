#pragma once
#include "game/foundation/RididiEnvironment.h"

// Sets up the services that the whole run needs, such as languages and analytics. Only the first call has an effect.
struct RididiPluginConfigurer {
    static void ConfigurePlugins();
    static const std::string& SessionID(); // of this run; the host sends it to the phones
    static std::string GetPlatform();
    static std::string GetNetworkErrorMessage();
    static int GetQZ5UserId() { return 0; }
};
