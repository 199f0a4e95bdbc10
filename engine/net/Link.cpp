#include "Connection.h"
#include <chrono>

namespace engine {
double Link::Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

std::vector<Link::Event> Link::TakeEvents()
{
    std::vector<Event> events;
    LockGuard locked(m_Lock);
    events.swap(m_Events);
    return events;
}

std::vector<Link::Command> Link::TakeCommands()
{
    std::vector<Command> commands;
    LockGuard locked(m_Lock);
    commands.swap(m_Commands);
    return commands;
}

void Link::AddCommand(Command command)
{
    {
        LockGuard locked(m_Lock);
        m_Commands.push_back(std::move(command));
    }
    Wake();
}

void Link::Send(const EndpointPtr& endpoint, std::vector<uint8_t> frame, bool reliable)
{
    ++endpoint->outgoing;
    AddCommand({endpoint, std::move(frame), reliable});
}

void Link::Close(const EndpointPtr& endpoint) { AddCommand({endpoint, {}}); }

void Link::AddEvent(Event event)
{
    LockGuard locked(m_Lock);
    m_Events.push_back(std::move(event));
}

void Link::ReportConnected(const EndpointPtr& endpoint) { AddEvent({Event::Connected, endpoint, this}); }

void Link::ReportLost(const EndpointPtr& endpoint, ConnectionError error)
{
    if (std::exchange(endpoint->isOver, true))
        return;
    Event event{Event::Lost, endpoint, this};
    event.error = error;
    AddEvent(std::move(event));
}

bool Link::ReceivePacket(const EndpointPtr& endpoint, std::span<const uint8_t> packet)
{
    // Limits per second, because any device on the network can send anything. A player sends 20 frames a second, and a photo has 60 KB.
    static constexpr int mostFrames = 300;
    static constexpr size_t mostBytes = 1 << 20;

    if (endpoint->isOver)
        return true;
    if (const double now = Now(); now - endpoint->secondBegan >= 1) {
        endpoint->secondBegan = now;
        endpoint->framesInSecond = 0;
        endpoint->bytesInSecond = 0;
    }
    ++endpoint->framesInSecond;
    endpoint->bytesInSecond += packet.size();
    if (endpoint->framesInSecond > mostFrames || endpoint->bytesInSecond > mostBytes) {
        ReportLost(endpoint, ConnectionError::Flooded);
        return false;
    }

    Event event{Event::Received, endpoint, this};
    if (packet.size() >= HeaderSize) {
        event.type = static_cast<int16_t>(packet[2] | packet[3] << 8);
        // Lower types are the connection's own notifications. From a device, they would trigger the game's handlers for lost connections.
        if (packet.size() == HeaderSize + (packet[0] | packet[1] << 8) && event.type >= Connection::FirstType) {
            event.payload.assign(packet.begin() + HeaderSize, packet.end());
            AddEvent(std::move(event));
            return true;
        }
    }
    ReportLost(endpoint, ConnectionError::Malformed);
    return false;
}
}
