#include "Link.h"
#include <arpa/inet.h>
#include <enet/enet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <poll.h>
#include <random>
#include <sys/eventfd.h>
#include <thread>
#include <unistd.h>

namespace engine {
namespace {
constexpr int MaxPeers = 256;                // connection slots; only a crowd of devices could fill so many with half-open connections
constexpr int MaxPeersPerDevice = 12;        // slots per device; a reconnecting phone holds two for a while
constexpr int CrowdedAbove = 8;              // slots; more than four players and their reconnections can need
constexpr int SilenceTimeout = 8000;         // ms; more than the 5 s that a phone may spend in the background
constexpr int HandshakeTimeout = 8000;       // ms until a half-open connection loses its slot; on a bad line, connecting takes that long
constexpr int CrowdedHandshakeTimeout = 200; // ms; replaces `HandshakeTimeout` while more than `CrowdedAbove` slots are taken
constexpr int GoodbyeTimeout = 100;          // ms for saying goodbye when the link stops
constexpr int MaxSleep = 5;                  // ms
constexpr enet_uint32 Never = 0x3fffffff;    // ms; disables ENet's own time-outs, which fire anywhere between 5 and 9 s: ours are exact

// The answer to phones that search for a host; empty on phones. It is thread_local, because each link has a thread of its own.
thread_local std::string searchAnswer;

// Counts the messages in a datagram and the fragments that they announce, parsed in the same way as ENet will parse them.
size_t CountMessages(std::span<const uint8_t> datagram)
{
    size_t count = 0;
    const bool hasTime = datagram[0] & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME >> 8;
    for (size_t at = hasTime ? sizeof(ENetProtocolHeader) : sizeof(ENetProtocolHeader::peerID); at < datagram.size(); ++count) {
        ENetProtocol command{};
        std::memcpy(&command, &datagram[at], std::min(sizeof command, datagram.size() - at));
        const uint8_t kind = command.header.command & ENET_PROTOCOL_COMMAND_MASK;
        if (kind == ENET_PROTOCOL_COMMAND_NONE || kind >= ENET_PROTOCOL_COMMAND_COUNT)
            break;
        at += enet_protocol_command_size(kind);
        switch (kind) {
        case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
        case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT:
            count += ntohl(command.sendFragment.fragmentCount);
            [[fallthrough]];
        case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:
        case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED:
            at += ntohs(command.sendUnreliable.dataLength); // dataLength has the same offset in all four kinds of command
            break;
        case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
            at += ntohs(command.sendReliable.dataLength);
            break;
        }
    }
    return count;
}

// ENet allocates memory for every fragment that a message announces, and searches everything that waits for an earlier message. So a few
// datagrams could take gigabytes, or keep the link busy forever. A peer that lets that much wait is ignored, and soon counts as lost.
bool HasTooManyWaiting(const ENetHost& host)
{
    constexpr size_t most = 1000; // messages and their fragments; a photo has 50
    const std::span datagram(host.receivedData, host.receivedDataLength);
    if (datagram.size() < sizeof(ENetProtocolHeader::peerID))
        return false;
    const size_t slot = (datagram[0] << 8 | datagram[1]) & ENET_PROTOCOL_MAXIMUM_PEER_ID;
    if (slot >= host.peerCount)
        return false; // a request to connect: the peer has no slot yet
    size_t waiting = CountMessages(datagram);
    for (ENetChannel& channel : std::span(host.peers[slot].channels, host.peers[slot].channelCount))
        for (ENetList* list : {&channel.incomingReliableCommands, &channel.incomingUnreliableCommands})
            for (ENetListIterator at = enet_list_begin(list); at != enet_list_end(list); at = enet_list_next(at))
                waiting += 1 + reinterpret_cast<ENetIncomingCommand*>(at)->fragmentCount;
    return waiting > most;
}

bool AnswersSearch(const ENetHost& host)
{
    static constexpr std::string_view question = "PARTY?";
    if (searchAnswer.empty() || std::string_view(reinterpret_cast<char*>(host.receivedData), host.receivedDataLength) != question)
        return false;
    ENetBuffer buffer{searchAnswer.data(), searchAnswer.size()};
    enet_socket_send(host.socket, &host.receivedAddress, &buffer, 1);
    return true;
}

std::string AddressText(const ENetAddress& address)
{
    char text[INET_ADDRSTRLEN] = "";
    in_addr host{address.host};
    inet_ntop(AF_INET, &host, text, sizeof text);
    return text;
}

// ENet is not thread-safe, so one thread owns the socket and makes every call. The main thread may block for seconds while it loads.
class EnetLink : public Link {
public:
    EnetLink(ENetHost* host, const LinkSettings& settings, EndpointPtr toHost)
        : m_Host(host),
          m_Settings(settings),
          m_ToHost(std::move(toHost)),
          m_Wake(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)),
          m_Thread([this] { Run(); })
    {
    }
    ~EnetLink() override
    {
        m_IsStopping = true;
        Wake();
        m_Thread.join();
        enet_host_destroy(m_Host);
        close(m_Wake);
    }

private:
    struct Slot {
        EndpointPtr endpoint;  // null until the connection is made
        enet_uint32 since = 0; // ENet's time at which connecting began, then at which it succeeded; 0: the slot is free
    };

    void Wake() override
    {
        const uint64_t one = 1;
        [[maybe_unused]] auto written = write(m_Wake, &one, sizeof one);
    }

    void Run();
    void Sleep();
    void RunCommands();
    static void SyncClock();
    void ServiceHost();
    void Handle(const ENetEvent& event);
    void CheckPeers();
    void CheckPeer(ENetPeer& peer, Slot& slot);
    static void LimitResendDelay(ENetPeer& peer);
    void Connect();
    void Disconnect(ENetPeer& peer);
    void SayGoodbye();

    Slot& SlotOf(const ENetPeer* peer) { return m_Slots[peer - m_Host->peers]; }
    std::span<ENetPeer> Peers() { return {m_Host->peers, m_Host->peerCount}; }
    enet_uint32 Since(enet_uint32 time) const
    {
        // ENet's times wrap around, and may be a millisecond ahead.
        return std::max(0, static_cast<int32_t>(m_Host->serviceTime - time));
    }

    ENetHost* const m_Host;
    const LinkSettings m_Settings;
    const EndpointPtr m_ToHost; // only set on phones
    const int m_Wake;
    std::array<Slot, MaxPeers> m_Slots;
    bool m_IsCrowded = false; // half-open connections then time out earlier

    std::atomic<bool> m_IsStopping = false;
    std::thread m_Thread; // last, because it uses all other members
};

void EnetLink::Run()
{
    if (!m_ToHost) {
        static const uint32_t thisRun = std::random_device()(); // tells televisions apart, even if they run with the same seed
        char id[9];
        std::snprintf(id, sizeof id, "%08x", thisRun);
        searchAnswer = std::string("PARTY! ") + id + " " + m_Settings.hostName;
    }
    m_Host->intercept = [](ENetHost* host, ENetEvent*) -> int { return AnswersSearch(*host) || HasTooManyWaiting(*host); };
    while (!m_IsStopping) {
        RunCommands();
        SyncClock();
        ServiceHost();
        if (std::exchange(m_Host->totalReceivedPackets, 0) > 0)
            NoteTraffic();
        CheckPeers();
        Sleep();
    }
    SayGoodbye();
}

void EnetLink::Sleep()
{
    pollfd sources[] = {{m_Host->socket, POLLIN, 0}, {m_Wake, POLLIN, 0}};
    poll(isBlocked ? sources + 1 : sources, isBlocked ? 1 : 2, MaxSleep);
    uint64_t count;
    [[maybe_unused]] auto taken = read(m_Wake, &count, sizeof count);
}

void EnetLink::RunCommands()
{
    for (Command& command : TakeCommands()) {
        ENetPeer* peer = nullptr;
        for (ENetPeer& candidate : Peers())
            if (SlotOf(&candidate).endpoint == command.endpoint)
                peer = &candidate;
        if (command.frame.empty()) {
            command.endpoint->isOver = true;
            if (peer)
                Disconnect(*peer);
            continue;
        }
        ENetPacket* packet =
            enet_packet_create(command.frame.data(), command.frame.size(), command.reliable ? ENET_PACKET_FLAG_RELIABLE : 0);
        packet->userData = new EndpointPtr(command.endpoint); // counts unacknowledged packets, because ENet's lists count fragments
        packet->freeCallback = [](ENetPacket* packet) {
            auto* endpoint = static_cast<EndpointPtr*>(packet->userData);
            --(*endpoint)->outgoing;
            delete endpoint;
        };
        if (!peer || enet_peer_send(peer, command.reliable ? 0 : 1, packet) < 0)
            enet_packet_destroy(packet);
    }
}

// ENet reads the wall clock. When that is corrected, every peer would seem to have been silent for years.
void EnetLink::SyncClock()
{
    constexpr enet_uint32 most = 500; // ms by which ENet's clock may be wrong: each correction shifts the times of packets in flight
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now); // also runs in standby, so a phone that wakes up times out and reconnects immediately
    const auto right = static_cast<enet_uint32>(now.tv_sec * 1000 + now.tv_nsec / 1'000'000);
    if (enet_time_get() - right + most > 2 * most)
        enet_time_set(right);
}

void EnetLink::ServiceHost()
{
    // Ignore errors. They only mean a datagram above 4096 bytes or a failed send, and if they ended the link, any device could stop the
    // host. The limit leaves time for other work if a device floods us.
    ENetEvent event;
    for (int i = 0; i < 1000 && !isBlocked; ++i)
        if (const int result = enet_host_service(m_Host, &event, 0); result > 0)
            Handle(event);
        else if (result == 0)
            return;
}

void EnetLink::Handle(const ENetEvent& event)
{
    ENetPeer& peer = *event.peer;
    Slot& slot = SlotOf(&peer);
    switch (event.type) {
    case ENET_EVENT_TYPE_CONNECT:
        slot.endpoint = m_ToHost ? m_ToHost : std::make_shared<Endpoint>();
        slot.since = m_Host->serviceTime;
        if (!m_ToHost) {
            slot.endpoint->address = AddressText(peer.address);
            slot.endpoint->port = peer.address.port;
        }
        enet_peer_timeout(&peer, 0, Never, Never);
        peer.mtu = std::min<enet_uint32>(peer.mtu, m_Settings.packetSize); // ENet accepts any size that the phone requests
        ReportConnected(slot.endpoint);
        break;
    case ENET_EVENT_TYPE_RECEIVE:
        if (slot.endpoint && !ReceivePacket(slot.endpoint, {event.packet->data, event.packet->dataLength}))
            Disconnect(peer);
        enet_packet_destroy(event.packet);
        break;
    case ENET_EVENT_TYPE_DISCONNECT:
        if (slot.endpoint)
            ReportLost(slot.endpoint, event.data ? ConnectionError::Left : ConnectionError::Closed);
        slot = {};
        break;
    case ENET_EVENT_TYPE_NONE:
        break;
    }
}

void EnetLink::CheckPeers()
{
    const auto isTaken = [](const ENetPeer& peer) { return peer.state != ENET_PEER_STATE_DISCONNECTED; };
    m_IsCrowded = std::count_if(Peers().begin(), Peers().end(), isTaken) > CrowdedAbove;
    for (ENetPeer& peer : Peers())
        CheckPeer(peer, SlotOf(&peer));
    if (m_ToHost && !m_ToHost->isOver && m_Host->peers->state == ENET_PEER_STATE_DISCONNECTED)
        Connect();
}

void EnetLink::CheckPeer(ENetPeer& peer, Slot& slot)
{
    if (peer.state == ENET_PEER_STATE_DISCONNECTED) {
        slot = {};
        return;
    }
    LimitResendDelay(peer);
    if (!slot.since)
        slot.since = m_Host->serviceTime | 1;

    const bool isBegun = !m_ToHost && peer.state < ENET_PEER_STATE_CONNECTED;
    if (isBegun && Since(slot.since) > (m_IsCrowded ? CrowdedHandshakeTimeout : HandshakeTimeout)) {
        enet_peer_reset(&peer);
        slot = {};
    } else if (peer.state == ENET_PEER_STATE_CONNECTED && std::min(Since(slot.since), Since(peer.lastReceiveTime)) > SilenceTimeout) {
        ReportLost(slot.endpoint, ConnectionError::Timeout);
        enet_peer_disconnect_now(&peer, 0);
        slot = {};
    }
}

// ENet doubles the time to the next retransmission without limit: after 1.5 s without Wi-Fi, a button press would arrive 2.5 s late.
void EnetLink::LimitResendDelay(ENetPeer& peer)
{
    const enet_uint32 longest = peer.lastReceiveTime ? std::max<enet_uint32>(100, 2 * peer.roundTripTime) : 250;
    ENetList& sent = peer.sentReliableCommands;
    for (ENetListIterator at = enet_list_begin(&sent); at != enet_list_end(&sent); at = enet_list_next(at)) {
        auto& command = *reinterpret_cast<ENetOutgoingCommand*>(at);
        command.roundTripTimeout = std::min(command.roundTripTimeout, longest);
        const enet_uint32 due = command.sentTime + command.roundTripTimeout;
        if (static_cast<int32_t>(due - peer.nextTimeout) < 0)
            peer.nextTimeout = due;
    }
}

void EnetLink::Connect()
{
    ENetAddress address{0, static_cast<enet_uint16>(m_Settings.port)};
    enet_address_set_host_ip(&address, m_Settings.address.c_str()); // makes no DNS query
    if (ENetPeer* peer = enet_host_connect(m_Host, &address, 2, 0))
        enet_peer_timeout(peer, 0, Never, Never);
}

// Messages sent before are still delivered, but a dead phone must not keep its slot for long.
void EnetLink::Disconnect(ENetPeer& peer)
{
    enet_peer_timeout(&peer, 0, 1000, 2000);
    if (peer.state < ENET_PEER_STATE_CONNECTED)
        enet_peer_reset(&peer);
    else
        enet_peer_disconnect_later(&peer, m_ToHost && m_ToHost->goesForGood);
}

void EnetLink::SayGoodbye()
{
    RunCommands();
    for (ENetPeer& peer : Peers())
        if (peer.state != ENET_PEER_STATE_DISCONNECTED)
            Disconnect(peer);
    const enet_uint32 start = enet_time_get();
    const auto isThere = [](const ENetPeer& peer) { return peer.state != ENET_PEER_STATE_DISCONNECTED; };
    while (std::any_of(Peers().begin(), Peers().end(), isThere) && enet_time_get() - start < GoodbyeTimeout) {
        ServiceHost();
        for (ENetPeer& peer : Peers())
            LimitResendDelay(peer);
        Sleep();
    }
}

// The address that this machine uses towards the internet; 0: there is no route.
in_addr_t OutboundAddress()
{
    const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const sockaddr_in outside{.sin_family = AF_INET, .sin_port = htons(9), .sin_addr = {inet_addr("198.51.100.1")}};
    sockaddr_in own{};
    socklen_t size = sizeof own;
    if (connect(probe, reinterpret_cast<const sockaddr*>(&outside), sizeof outside) == 0) // sends nothing
        getsockname(probe, reinterpret_cast<sockaddr*>(&own), &size);
    close(probe);
    return own.sin_addr.s_addr;
}

// A tunnel to another network (VPN) may carry all outgoing traffic, but no phone can connect through it. Some look like a network card.
bool IsTunnel(const ifaddrs& network)
{
    const std::string tunnelFile = std::string("/sys/class/net/") + network.ifa_name + "/tun_flags"; // TUN and TAP devices have it
    return network.ifa_flags & IFF_POINTOPOINT || access(tunnelFile.c_str(), F_OK) == 0;
}

// This machine's address in a local network: `wanted` if the machine has that address, otherwise its first one. 0: it has none.
in_addr_t AddressInNetwork(in_addr_t wanted)
{
    in_addr_t found = 0;
    ifaddrs* all = nullptr;
    getifaddrs(&all);
    for (ifaddrs* at = all; at; at = at->ifa_next) {
        const bool isNetwork = (at->ifa_flags & IFF_RUNNING) && !(at->ifa_flags & IFF_LOOPBACK) && !IsTunnel(*at);
        if (!isNetwork || !at->ifa_addr || at->ifa_addr->sa_family != AF_INET)
            continue;
        const in_addr_t own = reinterpret_cast<sockaddr_in*>(at->ifa_addr)->sin_addr.s_addr;
        if (!found || own == wanted)
            found = own;
    }
    freeifaddrs(all);
    return found;
}
}

std::string OwnAddress()
{
    const in_addr_t outbound = OutboundAddress(), near = AddressInNetwork(outbound);
    return near || outbound ? AddressText({near ? near : outbound, 0}) : LoopbackAddress;
}

bool IsInNetwork() { return AddressInNetwork(0) != 0; }

std::unique_ptr<Link> ListenByUdp(LinkSettings& settings)
{
    ENetAddress address{ENET_HOST_ANY, static_cast<enet_uint16>(settings.port)};
    if (!settings.address.empty() && enet_address_set_host_ip(&address, settings.address.c_str()) < 0)
        return nullptr;
    ENetHost* host = enet_host_create(&address, MaxPeers, 2, 0, 0);
    if (!host)
        return nullptr;
    host->maximumPacketSize = Link::LargestFrame + 1024; // slightly more, so that an oversized frame arrives and ends its connection
    host->maximumWaitingData = 1 << 20;
    host->duplicatePeers = MaxPeersPerDevice;
    enet_socket_get_address(host->socket, &address);
    settings.port = address.port;
    if (settings.address.empty())
        settings.address = OwnAddress();
    return std::make_unique<EnetLink>(host, settings, nullptr);
}

std::unique_ptr<Link> JoinByUdp(const LinkSettings& settings, const EndpointPtr& endpoint)
{
    ENetHost* host = enet_host_create(nullptr, 1, 2, 0, 0);
    if (!host)
        return nullptr;
    host->mtu = settings.packetSize;
    return std::make_unique<EnetLink>(host, settings, endpoint);
}
}
