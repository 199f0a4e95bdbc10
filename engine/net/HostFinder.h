#pragma once
#include "engine/core/Core.h"

namespace engine {
// Finds televisions on the home network, for phones.
struct HostFinder {
    struct Host {
        std::string name, address;
    };
    // Calls `found` once: with all hosts a second after the first answer, or with none after 8 s. False when a search is already running.
    static bool Start(int port, Callback<void(std::vector<Host>)> found);
    static bool Cancel(); // `found` is then not called; false when no search was running

    static void Update(); // called by NetworkManager::Deliver
};
}
