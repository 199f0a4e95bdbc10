#pragma once
#include "Link.h"
#include "Messages.h"

namespace engine {
class Connection;
class NetworkManager;
using ConnectionPtr = Shared<Connection>;

struct ReceivedMessage {
    Connection& connection;
    int16_t type;
    NetworkReader reader;
};

// On the host: the connection to one phone. On a phone: the connection to the host.
// The object remains after the connection is lost, so that handlers can tell which one it was.
class Connection {
public:
    using Handler = Callback<void(ReceivedMessage&)>;

    static constexpr int16_t Disconnected = 33; // delivered on a phone when it loses the host; refused from the network
    static constexpr int16_t FirstType = 100;   // lowest type of a message

    const int id; // 1, 2, 3 … never used twice
    std::string address;
    int port = 0; // of the other side; remains after the connection is lost
    ConnectionError lastError = ConnectionError::None;

    bool IsConnected() const { return m_IsConnected; }
    int OutgoingCount() const { return m_Endpoint->outgoing; } // messages sent and not yet acknowledged

    void SetHandler(int16_t type, Handler handler) { m_Handlers[type] = std::move(handler); } // replaces the previous one

    // False when not connected, when the message cannot be written, or when too many messages are unacknowledged. On a host the last case
    // also ends the connection: the game assumes that sent messages arrive, so the phone must reconnect and get everything again.
    bool Send(int16_t type, const NetworkMessage& message, int channel = 0); // channel 0: reliable, 1: unreliable
    void Disconnect();                                                       // messages sent before are still delivered

    Connection(NetworkManager& manager, EndpointPtr endpoint, Link& link, bool isHosts);

private:
    friend class NetworkManager;

    void Receive(int16_t type, std::vector<uint8_t> payload);
    void WarnOnce(int16_t type, const char* what); // logs one warning per message type
    void End(ConnectionError error);

    Ref<NetworkManager> m_Manager;
    EndpointPtr m_Endpoint;
    Link* m_Link; // null after the connection has ended
    const bool m_IsHosts;
    bool m_IsConnected = false;
    std::map<int16_t, Handler> m_Handlers;
    std::set<int16_t> m_WarnedTypes;
};

// Maps of connections are ordered by id.
inline std::strong_ordering operator<=>(const ConnectionPtr& a, const ConnectionPtr& b) { return (a ? a->id : 0) <=> (b ? b->id : 0); }
}
