#pragma once
#include "engine/core/Core.h"

namespace engine {
enum class ConnectionError { None, Closed, Left, Timeout, QueueFull, Malformed, Flooded }; // Left: by a phone that goes for good

// One way to one other program, as the link's thread and the main thread both see it.
struct Line {
    std::string address;
    int port = 0;
    std::atomic<int> outgoing = 0;         // frames sent and not yet acknowledged
    std::atomic<bool> goesForGood = false; // on a phone

    // Of the link's side alone.
    bool isOver = false; // its end has been announced, or asked for: nothing more comes from it
    double secondBegan = 0;
    int framesInSecond = 0;
    size_t bytesInSecond = 0;
};
using LinePtr = std::shared_ptr<Line>;

// Carries whole frames to other programs and back: what lies below a Connection.
// A frame is a payload's length (two bytes), a message's type (two bytes) and the payload.
class Link {
public:
    static constexpr size_t HeaderSize = 4, LargestFrame = HeaderSize + 0xffff;

    struct Event {
        enum Kind { Made, Arrived, Lost } kind;
        LinePtr line;
        Link* link;
        std::vector<uint8_t> payload;
        int16_t type = 0;
        ConnectionError error = ConnectionError::None;
    };

    virtual ~Link() = default; // says goodbye to everyone
    void Send(const LinePtr& line, std::vector<uint8_t> frame, bool reliable);
    void Close(const LinePtr& line); // what was sent before still goes out

    // Seconds since anything was heard, also what only says that somebody is there.
    double Silence() const { return Now() - m_LastSign; }

    std::vector<Event> TakeEvents();
    virtual void Wake() = 0; // its own side looks what there is to do

    static inline std::atomic<bool> isCut = false; // nothing goes in or out of this program: a phone out of reach

protected:
    struct Order { // to send a frame; without one, to close the line
        LinePtr line;
        std::vector<uint8_t> frame;
        bool reliable = true;
    };
    static double Now(); // seconds; setting the machine's clock disturbs nothing

    // Called by the link's own side.
    std::vector<Order> TakeOrders();
    void Made(const LinePtr& line);
    bool Arrived(const LinePtr& line, std::span<const uint8_t> packet); // false: it was bad enough to end the line, which is announced
    void Lost(const LinePtr& line, ConnectionError error);
    void Hear() { m_LastSign = Now(); }

private:
    void Announce(Event event);
    void Give(Order order);

    Lock m_Lock;
    std::vector<Event> m_Events;
    std::vector<Order> m_Orders;
    std::atomic<double> m_LastSign = 0;
};

struct LinkSettings {
    std::string address; // host: of the network to serve, none for all; phone: the host's
    int port = 0;        // host: 0 for any free one
    std::string hostName;
    int packetSize = 1300;
    std::string pageAddress; // host: where browsers find the page for phones; empty without one
};

// A host's links: one for programs by UDP, and one for browsers at the same port, where the page for phones lies once it is made.
// Sets the port that it got; none when port or address are taken.
std::vector<std::unique_ptr<Link>> Listen(LinkSettings& settings);
// A phone's link. Goes on trying until the line is made. An address that begins with "ws://" is joined as browsers do.
std::unique_ptr<Link> Join(const LinkSettings& settings, const LinePtr& line);

inline constexpr const char* OnlyHere = "127.0.0.1"; // the address by which nobody else comes in
// By which phones reach this machine: the address that it would use itself, or else any of a network around it; OnlyHere without one.
std::string OwnAddress();
bool IsInNetwork(); // a tunnel to elsewhere is none: it stays when the way that it needs is gone

std::unique_ptr<Link> ListenByUdp(LinkSettings& settings), ListenByWeb(const LinkSettings& settings);
std::unique_ptr<Link> JoinByUdp(const LinkSettings& settings, const LinePtr& line),
    JoinByWeb(const LinkSettings& settings, const LinePtr& line);
}
