#pragma once
#include "engine/net/HostFinder.h"
#include "game/foundation/BRMonoBehaviour.h"

// Finds televisions for the phone. Results arrive as text messages, in the form that the discovery utilities of phones use: "hosts", then
// the name and the address of each host, all joined by a separator.
class QZ5CompanionDiscoveryManager : public BRGameObject {
public:
    enum class NotificationType { ServerAddress, Error };
    enum class InitializationResult { SUCCESS, FAIL_PLUGIN_NOT_FOUND, FAIL_COULD_NOT_INITIALIZE_UTILITY };
    enum class StartDiscoveryResult {
        SUCCESS,
        FAIL_PLUGIN_NOT_FOUND,
        FAIL_DISCOVERY_ALREADY_RUNNING,
        FAIL_DISCOVERY_MODULE_NOT_INITIALIZED
    };
    enum class CancelDiscoveryResult { SUCCESS, FAIL_PLUGIN_NOT_FOUND, FAIL_DISCOVERY_NOT_RUNNING, FAIL_DISCOVERY_MODULE_NOT_INITIALIZED };
    struct ServerInfo {
        std::string Name, IP;
        bool operator==(const ServerInfo&) const = default;
    };
    using InitializationCallback = Callback<void(InitializationResult)>;
    using NotificationCallback = Callback<void(NotificationType, std::vector<ServerInfo>)>;

    static Ref<QZ5CompanionDiscoveryManager> Instance(); // made on first use

    bool IsInitialized() const { return isInitialized; }
    void Initialize(std::vector<std::string> IDs, InitializationCallback initializationHandler); // IDs of the titles to look for
    StartDiscoveryResult StartDiscovery(NotificationCallback discoveryNotificationCallback);     // calls back once
    CancelDiscoveryResult CancelDiscovery();

    // Messages from the discovery utility.
    void ReceiveInitializationNotification(const std::string& pluginMessage);
    void ReceiveNotification(const std::string& pluginMessage);

private:
    void OnHostsFound(std::vector<HostFinder::Host> hosts);

    std::vector<std::string> titleIDs;
    bool isInitialized = false;
    InitializationCallback initializationCallback;
    NotificationCallback notificationCallback;

    CLASS(QZ5CompanionDiscoveryManager, BRGameObject)
};
