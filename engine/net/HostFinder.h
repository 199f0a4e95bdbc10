#pragma once
#include "engine/core/Core.h"

namespace engine {
// Finds televisions on the home network, for phones.
struct HostFinder {
    struct Host {
        std::string name, address;
    };
    // Reports once: a second after the first answer with all hosts, or after 8 s with none. False when it is already searching.
    static bool Start(int port, Callback<void(std::vector<Host>)> found);
    static bool Cancel(); // then nothing is reported; false when it was not searching

    static void Deliver(); // called with the network's messages
};
}
