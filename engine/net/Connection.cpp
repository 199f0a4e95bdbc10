#include "Connection.h"
#include "NetworkManager.h"

namespace engine {
static int NextConnectionId()
{
    static int last = 0;
    return ++last;
}

Connection::Connection(NetworkManager& manager, EndpointPtr endpoint, Link& link, bool isHosts)
    : id(NextConnectionId()),
      address(endpoint->address),
      port(endpoint->port),
      m_Manager(manager),
      m_Endpoint(std::move(endpoint)),
      m_Link(&link),
      m_IsHosts(isHosts)
{
}

bool Connection::Send(int16_t type, const NetworkMessage& message, int channel)
{
    if (!m_IsConnected)
        return false;

    NetworkWriter writer;
    writer.PlainInt(0); // room for the header, which needs the length
    try {
        message.Serialize(writer);
        if (writer.Data().size() > Link::LargestFrame)
            throw Error(std::to_string(writer.Data().size()) + " bytes are too many for one message");
    } catch (const Error& error) {
        Log::Write(LogKind::Error, ClassName(typeid(message)) + " was not sent: " + error.what());
        return false;
    }
    if (OutgoingCount() > m_Manager->connectionConfig.maxSentQueue) {
        if (m_IsHosts) {
            m_Link->Close(m_Endpoint);
            End(ConnectionError::QueueFull);
            m_Manager->Forget(*this);
        }
        return false;
    }

    std::vector<uint8_t> frame = writer.Take();
    const size_t length = frame.size() - Link::HeaderSize;
    frame[0] = length;
    frame[1] = length >> 8;
    frame[2] = type;
    frame[3] = type >> 8;
    m_Link->Send(m_Endpoint, std::move(frame), channel == 0);
    return true;
}

void Connection::Disconnect()
{
    if (!m_Link)
        return;
    m_Link->Close(m_Endpoint);
    End(ConnectionError::Closed);
    m_Manager->Forget(*this);
}

void Connection::End(ConnectionError error)
{
    m_IsConnected = false;
    m_Link = nullptr;
    lastError = error;
}

void Connection::Receive(int16_t type, std::vector<uint8_t> payload)
{
    const auto found = m_Handlers.find(type);
    if (found == m_Handlers.end() || !found->second)
        return WarnOnce(type, "no handler is set for its type");
    const Handler handler = found->second; // a copy, since the handler may replace itself
    ReceivedMessage message{*this, type, NetworkReader(std::move(payload))};
    Guard(m_Manager.Get(), "message", [&] {
        try {
            handler(message);
        } catch (const MalformedMessage& error) {
            WarnOnce(type, error.what());
        }
    });
}

void Connection::WarnOnce(int16_t type, const char* what)
{
    if (m_WarnedTypes.insert(type).second)
        Log::Write(LogKind::Warning, Format("Message {0} from {1} is dropped: {2}", type, address, what));
}
}
