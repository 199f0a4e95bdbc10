#pragma once
#include "engine/platform/Device.h"

using namespace engine;

// A few facts about the phone.
struct ClientDevice {
    static constexpr float TabletDiagonalInchThreshold = 6.5f;

    static float DiagonalInches() { return std::hypot(Device::screen.x, Device::screen.y) / std::max(Device::dpi, 1.f); }
    static bool IsTablet() { return DiagonalInches() > TabletDiagonalInchThreshold; }
    static bool HaveHapticFeedback() { return Device::canVibrate; }
};
