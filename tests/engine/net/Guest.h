#pragma once
#include "Party.h"
#include <enet/enet.h>

namespace party {
// A phone program written by somebody else, or a device that only pretends to be a phone: uses ENet without our own classes.
class Guest {
public:
    explicit Guest(int port, const char* from = "127.0.0.1")
    {
        constexpr int channels = 2;
        ENetAddress own{}, address{0, static_cast<enet_uint16>(port)};
        enet_address_set_host_ip(&own, from);
        m_Host = enet_host_create(&own, 1, channels, 0, 0);
        enet_address_set_host_ip(&address, "127.0.0.1");
        m_Peer = enet_host_connect(m_Host, &address, channels, 0);
        enet_host_flush(m_Host);
    }
    Guest(const Guest&) = delete;
    ~Guest() { enet_host_destroy(m_Host); } // without a disconnect message

    void Serve(int milliseconds = 0)
    {
        ENetEvent event;
        while (enet_host_service(m_Host, &event, milliseconds) > 0) {
            milliseconds = 0;
            if (event.type == ENET_EVENT_TYPE_DISCONNECT)
                wasDismissed = true;
            if (event.type == ENET_EVENT_TYPE_RECEIVE) {
                received.emplace_back(event.packet->data, event.packet->data + event.packet->dataLength);
                enet_packet_destroy(event.packet);
            }
        }
    }
    void Send(const std::vector<uint8_t>& packet, int channel = 0)
    {
        ENetPacket* sent = enet_packet_create(packet.data(), packet.size(), ENET_PACKET_FLAG_RELIABLE);
        if (enet_peer_send(m_Peer, channel, sent) < 0)
            enet_packet_destroy(sent); // the connection is closed
    }
    // Sends raw ENet commands in a datagram of this connection.
    void SendRaw(std::vector<uint8_t> commands)
    {
        const int head = m_Peer->outgoingPeerID | m_Peer->outgoingSessionID << ENET_PROTOCOL_HEADER_SESSION_SHIFT;
        commands.insert(commands.begin(), {static_cast<uint8_t>(head >> 8), static_cast<uint8_t>(head)});
        const ENetBuffer buffer{commands.data(), commands.size()};
        enet_socket_send(m_Host->socket, &m_Peer->address, &buffer, 1);
    }
    void SendButton(uint8_t number) { Send({1, 0, 0x3e, 0x63, number}); }
    bool IsConnected() const { return m_Peer->state == ENET_PEER_STATE_CONNECTED; }
    int Port() const
    {
        ENetAddress address;
        enet_socket_get_address(m_Host->socket, &address);
        return address.port;
    }

    std::vector<std::vector<uint8_t>> received;
    bool wasDismissed = false;

private:
    ENetHost* m_Host;
    ENetPeer* m_Peer;
};
}
