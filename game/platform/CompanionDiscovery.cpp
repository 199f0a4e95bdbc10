#include "CompanionDiscovery.h"
#include "engine/platform/Program.h"
#include "game/foundation/Extensions.h"

REGISTER(QZ5CompanionDiscoveryManager)

static constexpr std::string_view separator = "[@val@]";

static std::vector<std::string> SplitFields(std::string_view text)
{
    std::vector<std::string> parts;
    for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + separator.size()))
        parts.emplace_back(text.substr(0, end));
    parts.emplace_back(text);
    return parts;
}

Ref<QZ5CompanionDiscoveryManager> QZ5CompanionDiscoveryManager::Instance()
{
    static Ref<QZ5CompanionDiscoveryManager> instance;
    if (!instance)
        instance = Find<QZ5CompanionDiscoveryManager>();
    if (!instance && !Frame::IsClosing())
        instance = CreateInvincibleInstance<QZ5CompanionDiscoveryManager>("XELCompanionDiscoveryManager");
    return instance;
}

void QZ5CompanionDiscoveryManager::Initialize(std::vector<std::string> IDs, InitializationCallback initializationHandler)
{
    titleIDs = std::move(IDs); // unused here, because one network port serves exactly one title
    initializationCallback = std::move(initializationHandler);
    ReceiveInitializationNotification("OK");
}

void QZ5CompanionDiscoveryManager::ReceiveInitializationNotification(const std::string& pluginMessage)
{
    const bool isRight = pluginMessage == "OK";
    isInitialized |= isRight;
    initializationCallback(isRight ? InitializationResult::SUCCESS : InitializationResult::FAIL_COULD_NOT_INITIALIZE_UTILITY);
}

QZ5CompanionDiscoveryManager::StartDiscoveryResult
QZ5CompanionDiscoveryManager::StartDiscovery(NotificationCallback discoveryNotificationCallback)
{
    notificationCallback = std::move(discoveryNotificationCallback);
    return HostFinder::Start(Program::port, {this, &QZ5CompanionDiscoveryManager::OnHostsFound})
               ? StartDiscoveryResult::SUCCESS
               : StartDiscoveryResult::FAIL_DISCOVERY_ALREADY_RUNNING;
}

QZ5CompanionDiscoveryManager::CancelDiscoveryResult QZ5CompanionDiscoveryManager::CancelDiscovery()
{
    return HostFinder::Cancel() ? CancelDiscoveryResult::SUCCESS : CancelDiscoveryResult::FAIL_DISCOVERY_NOT_RUNNING;
}

void QZ5CompanionDiscoveryManager::OnHostsFound(std::vector<HostFinder::Host> hosts)
{
    std::string message = "hosts";
    for (const HostFinder::Host& host : hosts) // skip names with a separator: they would be read as several hosts
        if (host.name.find(separator) == host.name.npos)
            message.append(separator).append(host.name).append(separator).append(host.address);
    ReceiveNotification(message);
}

void QZ5CompanionDiscoveryManager::ReceiveNotification(const std::string& pluginMessage)
{
    Log::Write(LogKind::Log, "OSS Received Plugin Message: " + pluginMessage);
    const std::vector<std::string> parts = SplitFields(pluginMessage);
    const bool isError = parts.size() < 2 || parts[0] == "Error";
    std::vector<ServerInfo> servers;
    if (!isError && parts.size() % 2 == 1)
        for (size_t i = 1; i < parts.size(); i += 2)
            servers.push_back({parts[i], parts[i + 1]});
    notificationCallback(isError ? NotificationType::Error : NotificationType::ServerAddress, std::move(servers));
}
