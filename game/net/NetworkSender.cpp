#include "NetworkSender.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/D.h"
#include "MyNetworkManager.h"
#include "NetworkTypeHandler.h"

// By connection and message number: the newest waiting message, if any has arrived.
static std::map<std::pair<int, int16_t>, std::optional<NetworkReader>> delayedMessages;

static std::string Timestamp() { return ". Timestamp = " + ToText(static_cast<float>(Time::real)); }

void NetworkSender::Register(uint8_t levelId, const std::type_info& message, Registration registration)
{
    auto& level = m_Keys[levelId];
    const uint8_t order = level.size();
    D::NetLog("Register message " + std::to_string(order) + " for level with ID = " + std::to_string(levelId));
    registration.id = GetMessageId(levelId, order);
    if (!level.emplace(message, registration.id).second)
        return D::NetError("Multiple registrations for same message type " + ClassName(message));
    m_MessageIdToEventType[registration.id] = registration;
    for (const auto& [guid, connection] : m_Connections)
        UpdateConnectionHandlers(connection);
}

void NetworkSender::UnregisterLevel(uint8_t levelId)
{
    for (const auto& [message, id] : m_Keys[levelId])
        m_MessageIdToEventType.erase(id);
    m_Keys[levelId].clear();
    D::NetLog("Unregister Level with ID = " + std::to_string(levelId) + Timestamp());
}

void NetworkSender::UnregisterAll()
{
    D::NetLog("Unregister All" + Timestamp());
    m_MessageIdToEventType.clear();
    m_Keys.clear();
    m_Connections.clear();
    m_ConnectionsToGuid.clear();
}

// Handlers of removed messages stay registered. They find no event class and only log a warning.
void NetworkSender::UpdateConnectionHandlers(const ConnectionPtr& connection)
{
    for (const auto& [id, registration] : m_MessageIdToEventType)
        connection->SetHandler(id, &NetworkSender::Receive);
}

static Routine ReceiveLaterCR(ConnectionPtr connection, int16_t type, float seconds, void (*receive)(ReceivedMessage&))
{
    co_await RealSeconds(seconds);
    const std::optional<NetworkReader> newest = delayedMessages.extract({connection->id, type}).mapped();
    if (!newest || !connection->IsConnected())
        co_return;
    ReceivedMessage message{*connection, type, *newest};
    try {
        receive(message);
    } catch (const MalformedMessage& error) {
        D::NetWarning(Format("Message {0} is dropped: {1}", type, error.what()));
    }
}

void NetworkSender::Receive(ReceivedMessage& received)
{
    const std::string type = std::to_string(received.type);
    const auto found = m_MessageIdToEventType.find(received.type);
    if (found == m_MessageIdToEventType.end())
        return D::NetWarning("No handler registered for type " + type);
    const Registration registration = found->second;
    if (!registration.deliverWhenPaused && BRTimeManager::Instance() && BRTimeManager::Instance()->IsPaused())
        return D::NetWarning("Not delivering message " + type + " because time is paused");

    std::string guid;
    for (const auto& [connection, itsGuid] : m_ConnectionsToGuid)
        if (connection.Get() == &received.connection)
            guid = itsGuid;
    if (guid.empty())
        return;
    // Any device on the network can send anything: phones must not speak as the host, nor strangers as players.
    if (registration.sender != (NetworkTypeHandler::IsClient() ? Sender::Host : Sender::Phone))
        throw MalformedMessage("the sender may not send this type of message");
    if (NetworkTypeHandler::IsServer() && !MyNetworkManager::Instance()->MaySend(guid, received.type))
        throw MalformedMessage("the phone has not introduced itself");
    if (NetworkTypeHandler::IsServer() && registration.minInterval > 0) {
        const auto [delayed, isFirst] = delayedMessages.try_emplace({received.connection.id, received.type});
        if (!isFirst) {
            delayed->second = received.reader;
            return;
        }
        MyNetworkManager::Instance()->StartRoutine(
            ReceiveLaterCR(GetConnectionForGuid(guid), received.type, registration.minInterval, &Receive));
    }
    registration.events.received(guid, received.reader);
}

void NetworkSender::RegisterConnection(ConnectionPtr connection, const std::string& guid)
{
    if (!connection)
        return D::NetError("Null connection for guid " + guid);
    if (const ConnectionPtr old = GetConnectionForGuid(guid); old && old != connection && old->IsConnected()) {
        D::NetError("Closing already established connection that would be replaced! GUID: " + guid);
        CleanupConnection(old);
    }
    m_Connections[guid] = connection;
    m_ConnectionsToGuid[connection] = guid;
    UpdateConnectionHandlers(connection);
    D::NetLog("Connection registered. Amount of connections = " + std::to_string(m_Connections.size()));
}

static std::string Describe(const ConnectionPtr& connection)
{
    return Format("{0} ({1}:{2})", connection->id, connection->address, connection->port);
}

void NetworkSender::ChangeConnectionGuid(const std::string& oldGuid, const std::string& guid)
{
    const ConnectionPtr connection = GetConnectionForGuid(oldGuid);
    if (!connection)
        return;
    if (const ConnectionPtr old = GetConnectionForGuid(guid); old && old != connection && old->IsConnected()) {
        D::NetWarning("Closing already established connection that would be replaced! This should not happen! GUID: " + guid);
        D::NetWarning("Connection to close: " + Describe(old));
        D::NetWarning("Connection to keep: " + Describe(connection));
        CleanupConnection(old);
    }
    m_ConnectionsToGuid[connection] = guid;
    m_Connections.erase(oldGuid);
    m_Connections[guid] = connection;
    UpdateConnectionHandlers(connection);
}

void NetworkSender::CleanupConnection(const ConnectionPtr& connection)
{
    if (!connection)
        return;
    connection->Disconnect();
    m_ConnectionsToGuid.erase(connection);
    const auto found = std::find_if(m_Connections.begin(), m_Connections.end(), [&](auto& entry) { return entry.second == connection; });
    if (found != m_Connections.end())
        m_Connections.erase(found);
}

void NetworkSender::UnregisterAndDisconnectConnection(const std::string& guid)
{
    D::NetLog("UnregisterAndDisconnectConnection GUID: " + guid);
    if (guid.empty())
        return D::NetWarning("Trying to disconnect player with empty GUID: " + guid);
    const ConnectionPtr connection = GetConnectionForGuid(guid);
    if (!connection)
        return D::NetWarning("Trying to disconnect player: " + guid + " without connection!");
    m_Connections.erase(guid);
    m_ConnectionsToGuid.erase(connection);
    connection->Disconnect();
}

ConnectionPtr NetworkSender::GetConnectionForGuid(const std::string& guid)
{
    const auto found = m_Connections.find(guid);
    return found == m_Connections.end() ? nullptr : found->second;
}

std::string NetworkSender::GuidFromConnection(const ConnectionPtr& connection)
{
    const auto found = m_ConnectionsToGuid.find(connection);
    return found == m_ConnectionsToGuid.end() ? "" : found->second;
}

const NetworkSender::Registration* NetworkSender::Find(uint8_t levelId, const NetworkMessage& message)
{
    const auto level = m_Keys.find(levelId);
    if (level == m_Keys.end())
        return nullptr;
    const auto found = level->second.find(typeid(message));
    return found == level->second.end() ? nullptr : &m_MessageIdToEventType.at(found->second);
}

void NetworkSender::SendMessageToClient(uint8_t levelId, const Shared<NetworkMessage>& message, const std::string& playerGuid,
                                        Channel channel)
{
    if (!m_Keys.contains(levelId) || m_Keys.at(levelId).empty())
        return D::NetError("No level messages registered! You need to call RegisterMessage()");
    const Registration* registration = Find(levelId, *message);
    if (!registration)
        return;
    const Ref<MyNetworkManager> manager = MyNetworkManager::Instance();
    if (manager && manager->HasPlayer(playerGuid) && manager->GetPlayerData(playerGuid)->IsControlledByAI()) {
        const auto raise = registration->events.local; // a copy, because handlers may register messages
        return raise(playerGuid, message);
    }
    if (const ConnectionPtr connection = GetConnectionForGuid(playerGuid); connection && connection->IsConnected())
        connection->Send(registration->id, *message, static_cast<int>(channel));
}

void NetworkSender::SendMessageToAllClients(uint8_t levelId, const NetworkMessage& message, Channel channel)
{
    const Registration* registration = Find(levelId, message);
    if (!registration)
        return;
    for (const auto& [guid, connection] : m_Connections)
        connection->Send(registration->id, message, static_cast<int>(channel));
}

void NetworkSender::SendMessageToServer(uint8_t levelId, const NetworkMessage& message, Channel channel)
{
    const auto found = m_Connections.find(SERVER_GUID);
    if (found == m_Connections.end())
        return D::NetWarning("No server GUID!");
    const ConnectionPtr connection = found->second;
    if (!connection->IsConnected() || !m_Keys.contains(levelId) || m_Keys.at(levelId).empty())
        return D::NetWarning("No levelId " + std::to_string(levelId) + " or conn: " + Describe(connection));
    const Registration* registration = Find(levelId, message);
    if (!registration)
        return D::NetError(Format("No message type for type {0} for level id {1}", ClassName(typeid(message)), levelId));
    const Ref<MyNetworkManager> manager = MyNetworkManager::Instance();
    if (!connection->Send(registration->id, message, static_cast<int>(channel)) &&
        connection->OutgoingCount() > manager->connectionConfig.maxSentQueue) {
        D::NetError("Unable to send anymore messages, queue full.");
        manager->ForceDisconnect(false, false);
    }
}

void NetworkSender::CheckConnections()
{
    for (const auto& [guid, connection] : m_Connections)
        if (connection->lastError != ConnectionError::None) {
            D::NetError("Connection error! " + std::string(EnumName(connection->lastError)));
            return MyNetworkManager::Instance()->ForceDisconnect(true, false);
        }
}
