#pragma once
#include "engine/core/Core.h"

namespace engine {
enum class ConnectionError { None, Closed, Timeout, QueueFull, Malformed, Flooded };

// One way to one other program, as the link's thread and the main thread both see it.
struct Line {
    std::string address;
    int port = 0;
    std::atomic<int> outgoing = 0; // frames sent and not yet acknowledged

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
    virtual void Send(const LinePtr& line, std::vector<uint8_t> frame, bool reliable) = 0;
    virtual void Close(const LinePtr& line) = 0; // what was sent before still goes out

    std::vector<Event> TakeEvents();

    static inline std::atomic<bool> isCut = false; // nothing goes in or out of this program: a phone out of reach

protected:
    // Called by the link's own side.
    void Made(const LinePtr& line);
    bool Arrived(const LinePtr& line, std::span<const uint8_t> packet); // false: it was bad enough to end the line, which is announced
    void Lost(const LinePtr& line, ConnectionError error);

private:
    void Announce(Event event);

    Lock m_Lock;
    std::vector<Event> m_Events;
};

struct LinkSettings {
    std::string address; // host: of the network to serve, none for all; phone: the host's
    int port = 0;        // host: 0 for any free one
    std::string hostName;
    int packetSize = 1300;
};

// A host's link for programs. Sets the port that it got; none when port or address are taken.
std::unique_ptr<Link> ListenByUdp(LinkSettings& settings);
// Goes on trying until the line is made.
std::unique_ptr<Link> JoinByUdp(const LinkSettings& settings, const LinePtr& line);
}
