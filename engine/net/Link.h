#pragma once
#include "engine/core/Core.h"

namespace engine {
enum class ConnectionError { None, Closed, Left, Timeout, QueueFull, Malformed, Flooded }; // Left: the phone will not reconnect

// The connection to one other program. Shared by the link's thread and the main thread (in browsers these are the same).
struct Endpoint {
    std::string address;
    int port = 0;
    std::atomic<int> outgoing = 0;         // frames sent and not yet acknowledged
    std::atomic<bool> goesForGood = false; // set on a phone that will not reconnect

    // Used only by the link's thread.
    bool isOver = false; // its loss was reported or `Close` was called: it delivers no more events
    double secondBegan = 0;
    int framesInSecond = 0;
    size_t bytesInSecond = 0;
};
using EndpointPtr = std::shared_ptr<Endpoint>;

// Sends whole frames to other programs and receives theirs: the layer below `Connection`.
// A frame is a payload's length (two bytes), a message's type (two bytes) and the payload.
class Link {
public:
    static constexpr size_t HeaderSize = 4, LargestFrame = HeaderSize + 0xffff;

    struct Event {
        enum Kind { Connected, Received, Lost } kind;
        EndpointPtr endpoint;
        Link* link;
        std::vector<uint8_t> payload;
        int16_t type = 0;
        ConnectionError error = ConnectionError::None;
    };

    virtual ~Link() = default; // tells all connected programs that this one leaves
    void Send(const EndpointPtr& endpoint, std::vector<uint8_t> frame, bool reliable);
    void Close(const EndpointPtr& endpoint); // frames sent before are still delivered

    // Seconds since anything was received, including keep-alive packets.
    double IdleTime() const { return Now() - m_LastTraffic; }

    std::vector<Event> TakeEvents();
    virtual void Wake() = 0; // makes the link's thread look for new work

    static inline std::atomic<bool> isBlocked = false; // blocks all traffic of this program, to simulate a phone out of range

protected:
    struct Command { // sends `frame`; an empty frame closes the connection
        EndpointPtr endpoint;
        std::vector<uint8_t> frame;
        bool reliable = true;
    };
    static double Now(); // seconds; not affected by changes to the system clock

    // Called by the link's thread.
    std::vector<Command> TakeCommands();
    void ReportConnected(const EndpointPtr& endpoint);
    // False when the packet is malformed or exceeds the limits per second: the connection has then ended, and its loss was reported.
    bool ReceivePacket(const EndpointPtr& endpoint, std::span<const uint8_t> packet);
    void ReportLost(const EndpointPtr& endpoint, ConnectionError error);
    void NoteTraffic() { m_LastTraffic = Now(); }

private:
    void AddEvent(Event event);
    void AddCommand(Command command);

    Lock m_Lock;
    std::vector<Event> m_Events;
    std::vector<Command> m_Commands;
    std::atomic<double> m_LastTraffic = 0;
};

struct LinkSettings {
    std::string address; // host: its address in the network to serve, empty for all networks; phone: the host's
    int port = 0;        // host: 0 for any free port; phone: the host's
    std::string hostName;
    int packetSize = 1300;
    std::string pageAddress; // host: where browsers find the page for phones; empty if there is none
};

// Opens a host's links: one for programs over UDP, and one for browsers on the same port, which also serves the page for phones once that
// is built. Fills in the actual address and port. Returns no links when port or address are taken.
std::vector<std::unique_ptr<Link>> Listen(LinkSettings& settings);
// Opens a phone's link, which retries until it is connected. An address that begins with "ws://" is joined by WebSocket, as browsers do.
std::unique_ptr<Link> Join(const LinkSettings& settings, const EndpointPtr& endpoint);

inline constexpr const char* LoopbackAddress = "127.0.0.1"; // no other machine can connect to this address
// The address at which phones reach this machine: one in a local network, if possible the one that it uses towards the internet.
// A VPN's address only if there is no other; LoopbackAddress without a network.
std::string OwnAddress();
bool IsInNetwork(); // VPN tunnels don't count: they stay up when the network below them is gone

std::unique_ptr<Link> ListenByUdp(LinkSettings& settings), ListenByWeb(const LinkSettings& settings);
std::unique_ptr<Link> JoinByUdp(const LinkSettings& settings, const EndpointPtr& endpoint),
    JoinByWeb(const LinkSettings& settings, const EndpointPtr& endpoint);
}
