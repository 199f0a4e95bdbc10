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

// One phone as the host sees it, or the host as a phone sees it. Outlives the line, so that losses can still be told apart.
class Connection {
public:
    using Handler = Callback<void(ReceivedMessage&)>;

    static constexpr int16_t Disconnected = 33; // raised on a phone when it loses the host; never comes from outside
    static constexpr int16_t FirstType = 100;   // of messages

    const int id; // 1, 2, 3 … never used twice
    std::string address;
    int port = 0; // the other side's; still there after the loss
    ConnectionError lastError = ConnectionError::None;

    bool IsConnected() const { return m_IsConnected; }
    int OutgoingCount() const { return m_Line->outgoing; } // messages sent and not yet acknowledged

    void SetHandler(int16_t type, Handler handler) { m_Handlers[type] = std::move(handler); } // the last one set counts

    // False when the message cannot be written, or too many are unacknowledged; on a host the latter ends the connection:
    // the game takes what it sent for received, so the phone has to come back and get everything anew.
    bool Send(int16_t type, const NetworkMessage& message, int channel = 0); // 0 reliable, 1 unreliable
    void Disconnect();                                                       // what was sent before still goes out

    Connection(NetworkManager& manager, LinePtr line, Link& link, bool isHosts);

private:
    friend class NetworkManager;

    void Receive(int16_t type, std::vector<uint8_t> payload);
    void Complain(int16_t type, const char* what); // once for each type
    void End(ConnectionError error);

    Ref<NetworkManager> m_Manager;
    LinePtr m_Line;
    Link* m_Link; // none when the connection is over
    const bool m_IsHosts;
    bool m_IsConnected = false;
    std::map<int16_t, Handler> m_Handlers;
    std::set<int16_t> m_Complaints;
};

// Maps of connections are ordered by id.
inline std::strong_ordering operator<=>(const ConnectionPtr& a, const ConnectionPtr& b) { return (a ? a->id : 0) <=> (b ? b->id : 0); }
}
