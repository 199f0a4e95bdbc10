#pragma once
#include "engine/net/Connection.h"
#include "NetworkEvent.h"

enum class Channel { Reliable, Unreliable };

// Sends and receives all messages between host and phones. Numbers the message types, knows which connection belongs to which player, and
// raises each received message as an event (BREvents).
class NetworkSender {
public:
    static constexpr const char* SERVER_GUID = "-1"; // identifies the host on phones

    // The order of registration determines the message numbers, so both sides must register the same types in the same order.
    template<class M, class E>
    static void RegisterMessage(uint8_t levelId, bool deliverWhenPaused = true)
    {
        Registration registration{deliverWhenPaused, M::sender, {&RaiseReceived<E>, &RaiseLocal<M, E>}};
        if constexpr (requires { M::minInterval; })
            registration.minInterval = M::minInterval;
        Register(levelId, typeid(M), registration);
    }
    static void UnregisterLevel(uint8_t levelId);
    static void UnregisterAll(); // also forgets all connections

    static void RegisterConnection(ConnectionPtr connection, const std::string& guid);
    static void ChangeConnectionGuid(const std::string& oldGuid, const std::string& guid);
    static void CleanupConnection(const ConnectionPtr& connection);
    static void UnregisterAndDisconnectConnection(const std::string& guid);
    static ConnectionPtr GetConnectionForGuid(const std::string& guid);
    static std::string GuidFromConnection(const ConnectionPtr& connection); // "" when it is unknown

    // For an AI player, raises a local event that contains this message object itself, not a copy.
    static void SendMessageToClient(uint8_t levelId, const Shared<NetworkMessage>& message, const std::string& playerGuid, Channel channel);
    static void SendMessageToAllClients(uint8_t levelId, const NetworkMessage& message, Channel channel);
    static void SendMessageToServer(uint8_t levelId, const NetworkMessage& message, Channel channel);

    static void CheckConnections(); // on phones: disconnects if the connection has an error

    static int16_t GetMessageId(uint8_t levelId, uint8_t messageType) { return levelId * 100 + messageType + 100; }

private:
    struct EventMakers {
        void (*received)(const std::string& guid, const NetworkReader& payload);
        void (*local)(const std::string& guid, const Shared<NetworkMessage>& message);
    };
    struct Registration {
        bool deliverWhenPaused = true;
        Sender sender = Sender::Nobody;
        EventMakers events;
        float minInterval = 0; // seconds, see WireMessages.h
        int16_t id = 0;
    };

    template<class E>
    static void RaiseReceived(const std::string& guid, const NetworkReader& payload)
    {
        E event;
        event.ParseFromNetworkMessage(payload);
        event.PlayerGuid = guid;
        BREvents::Raise(event);
    }
    template<class M, class E>
    static void RaiseLocal(const std::string& guid, const Shared<NetworkMessage>& message)
    {
        E event;
        event.Message = message.As<M>();
        event.PlayerGuid = guid;
        BREvents::Raise(event);
    }

    static void Register(uint8_t levelId, const std::type_info& message, Registration registration);
    static void UpdateConnectionHandlers(const ConnectionPtr& connection);
    static void Receive(ReceivedMessage& received);
    static const Registration* Find(uint8_t levelId, const NetworkMessage& message);

    static inline std::map<int16_t, Registration> m_MessageIdToEventType;
    static inline std::map<uint8_t, std::map<std::type_index, int16_t>> m_Keys; // message numbers, by level and type
    static inline std::map<std::string, ConnectionPtr> m_Connections;
    static inline std::map<ConnectionPtr, std::string> m_ConnectionsToGuid;
};
