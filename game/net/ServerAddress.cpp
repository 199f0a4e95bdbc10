// The address at which phones reach the television.
#include "game/foundation/D.h"
#include "MyNetworkManager.h"

bool MyNetworkManager::StartQZ5Hotspot()
{
    if (m_HotspotRunning) {
        D::NetWarning("Trying to start hotspot while already running.");
        return true;
    }
    D::NetLog("Starting QZ5 Hotspot");
    if (!m_Hotspot.StartQZ5Hotspot()) {
        D::NetError("Cannot start hotspot.");
        return false;
    }
    const QZ5Hotspot::WifiInfo info = m_Hotspot.LoadWifiInfo();
    D::NetLog("About to restart on IP = " + info.IPAddress);
    m_HotspotRunning = true;
    m_RestartServerCR.Stop();
    m_RestartServerCR = StartRoutine(RestartWithBind(true, info));
    return true;
}

void MyNetworkManager::StopQZ5Hotspot()
{
    if (!m_HotspotRunning)
        return D::NetWarning("Trying to stop hotspot while not running.");
    D::NetLog("Stopping QZ5 Hotspot");
    if (!m_Hotspot.StopQZ5Hotspot())
        return D::NetError("Cannot stop hotspot.");
    D::NetLog("About to restart on default LAN IP");
    m_RestartServerCR.Stop();
    m_RestartServerCR = StartRoutine(RestartWithBind(false, {}));
    m_HotspotRunning = false;
}

Routine MyNetworkManager::RestartWithBind(bool enableHotspot, QZ5Hotspot::WifiInfo info)
{
    D::NetLog("Shutdown server and wait...");
    ShutdownServer();
    co_await RealSeconds(1);

    D::NetLog("Server was shut down. Now bind to " + (enableHotspot ? info.IPAddress : "default"));
    bindAddress = enableHotspot ? info.IPAddress : "";
    D::NetLog("Starting server again!");
    bool isStarted = StartServer();
    if (!isStarted && !bindAddress.empty()) { // serving all networks is better than being unreachable
        D::NetError("Cannot listen only on the address " + bindAddress + ", so the server listens on all networks");
        bindAddress.clear();
        isStarted = StartServer();
    }
    m_IsUsingHotspot = enableHotspot && !bindAddress.empty();
    m_HotspotInfo = info;
    if (isStarted)
        D::NetLog("Server was restarted");
    else
        D::NetError("Cannot restart the server. Phones cannot join until the game is restarted");
    D::NetLog("WiFI info :" + info.WifiName); // never the password

    BREvents::Raise(ServerIPConfigChanged{.IPAddress = CurrentIpAddress(), .WifiInfo = info});
}
