#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Services that a console would provide. This machine has none of them and reports that; all callers handle it.

class QZ5Hotspot { // a Wi-Fi network opened by the television itself
public:
    static constexpr bool IsOffered = false; // false: no switch for it is shown

    struct WifiInfo {
        std::string WifiName, WifiPassword, IPAddress; // empty: not known
    };
    bool StartQZ5Hotspot() { return false; }
    bool StopQZ5Hotspot() { return false; }
    WifiInfo LoadWifiInfo() { return {}; }
};

struct QZ5Support {
    static int GetNatType() { return 0; }
    static bool CanSendAnalyticsData() { return false; }
    static void ProhibitAllSharing() {}
    static void DisableMusicPlayer() {}
    static void ProhibitStreaming() {}
    static void SendPowerTick() {}
};

// The console's trophies, by number. A port to a console with trophies sets these callbacks.
struct QZ5Trophies {
    static inline Callback<void(int)> Unlock;
    static inline Callback<void(const std::vector<int>&)> SetScreenShot; // for the trophies that are unlocked next
};

// Keeps the console awake while somebody plays.
class QZ5SupportPowerTicker : public Component {
public:
    void OnFrame() override
    {
        if (m_NextTickTime >= Time::real)
            return;
        m_NextTickTime = Time::real + 50;
        QZ5Support::SendPowerTick();
    }

private:
    double m_NextTickTime = 0;

    CLASS(QZ5SupportPowerTicker, Component)
};
