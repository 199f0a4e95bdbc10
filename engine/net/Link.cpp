#include "Connection.h"
#include <chrono>

namespace engine {
double Link::Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

std::vector<Link::Event> Link::TakeEvents()
{
    std::vector<Event> events;
    Locked locked(m_Lock);
    events.swap(m_Events);
    return events;
}

std::vector<Link::Order> Link::TakeOrders()
{
    std::vector<Order> orders;
    Locked locked(m_Lock);
    orders.swap(m_Orders);
    return orders;
}

void Link::Give(Order order)
{
    {
        Locked locked(m_Lock);
        m_Orders.push_back(std::move(order));
    }
    Wake();
}

void Link::Send(const LinePtr& line, std::vector<uint8_t> frame, bool reliable)
{
    ++line->outgoing;
    Give({line, std::move(frame), reliable});
}

void Link::Close(const LinePtr& line) { Give({line, {}}); }

void Link::Announce(Event event)
{
    Locked locked(m_Lock);
    m_Events.push_back(std::move(event));
}

void Link::Made(const LinePtr& line) { Announce({Event::Made, line, this}); }

void Link::Lost(const LinePtr& line, ConnectionError error)
{
    if (std::exchange(line->isOver, true))
        return;
    Event event{Event::Lost, line, this};
    event.error = error;
    Announce(std::move(event));
}

bool Link::Arrived(const LinePtr& line, std::span<const uint8_t> packet)
{
    // Limits per second, because any device on the network can send anything. A player sends 20 frames a second, and a photo has 60 KB.
    static constexpr int mostFrames = 300;
    static constexpr size_t mostBytes = 1 << 20;

    if (line->isOver)
        return true;
    if (const double now = Now(); now - line->secondBegan >= 1) {
        line->secondBegan = now;
        line->framesInSecond = 0;
        line->bytesInSecond = 0;
    }
    ++line->framesInSecond;
    line->bytesInSecond += packet.size();
    if (line->framesInSecond > mostFrames || line->bytesInSecond > mostBytes) {
        Lost(line, ConnectionError::Flooded);
        return false;
    }

    Event event{Event::Arrived, line, this};
    if (packet.size() >= HeaderSize) {
        event.type = static_cast<int16_t>(packet[2] | packet[3] << 8);
        // Lower types are the connection's own notifications. From a device, they would trigger the game's handlers for lost connections.
        if (packet.size() == HeaderSize + (packet[0] | packet[1] << 8) && event.type >= Connection::FirstType) {
            event.payload.assign(packet.begin() + HeaderSize, packet.end());
            Announce(std::move(event));
            return true;
        }
    }
    Lost(line, ConnectionError::Malformed);
    return false;
}
}
