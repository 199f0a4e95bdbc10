#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// What a console would do for the game. This machine offers none of it, and says so; whoever asks copes with the answer.

class QZ5Hotspot { // a Wi-Fi of the television's own
public:
    static constexpr bool IsOffered = false; // nobody is shown a switch for it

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

// The console's trophies, by their numbers. Whoever packs the game for a console that has them fills these in.
struct QZ5Trophies {
    static inline Callback<void(int)> Unlock;
    static inline Callback<void(const std::vector<int>&)> SetScreenShot; // for those that are unlocked next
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
