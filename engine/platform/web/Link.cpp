// The page's connection to the television that served it.
#include "engine/net/Link.h"
#include "engine/core/Core.h"
#include "engine/net/HostFinder.h"
#include "engine/platform/Program.h"
#include "Page.h"

namespace engine {
namespace {
class PageLink;
PageLink* current = nullptr; // receives the browser's calls

// The page has a single thread, so commands are carried out immediately.
class PageLink : public Link {
public:
    explicit PageLink(EndpointPtr endpoint) : m_Endpoint(std::move(endpoint))
    {
        current = this;
        Page_join();
    }
    ~PageLink() override
    {
        current = nullptr;
        Page_leave(m_Endpoint->goesForGood);
    }

    void Opened() { ReportConnected(m_Endpoint); }
    void Came(const std::string& frame)
    {
        NoteTraffic();
        // An empty frame is only a sign of life.
        if (!frame.empty() && !ReceivePacket(m_Endpoint, {reinterpret_cast<const uint8_t*>(frame.data()), frame.size()}))
            Page_leave(false);
    }
    void Closed(bool wasSilent) { ReportLost(m_Endpoint, wasSilent ? ConnectionError::Timeout : ConnectionError::Closed); }

private:
    void Wake() override
    {
        for (Command& command : TakeCommands())
            if (command.frame.empty()) {
                command.endpoint->isOver = true;
                Page_leave(false);
            } else if (!command.endpoint->isOver && !isBlocked) {
                Page_send(command.frame.data(), command.frame.size());
                m_Unsent.push_back(command.frame.size());
                Count();
            }
    }
    // Browsers report how many bytes are still unsent, not how many frames.
    void Count()
    {
        int bytes = Page_unsent(), frames = 0;
        for (size_t i = m_Unsent.size(); i-- > 0 && bytes > 0; ++frames)
            bytes -= m_Unsent[i];
        m_Unsent.erase(m_Unsent.begin(), m_Unsent.end() - frames);
        m_Endpoint->outgoing = frames;
    }

    EndpointPtr m_Endpoint;
    std::deque<int> m_Unsent;
};
}

std::vector<std::unique_ptr<Link>> Listen(LinkSettings&) { return {}; }
std::string OwnAddress() { return LoopbackAddress; }
std::unique_ptr<Link> Join(const LinkSettings& settings, const EndpointPtr& endpoint)
{
    if (settings.address != Program::hostAddress) // another television serves its own page
        Page_visit(settings.address.data(), settings.address.size());
    return std::make_unique<PageLink>(endpoint);
}

// The only television to find is the one that served this page.
static Callback<void(std::vector<HostFinder::Host>)> finding;
bool HostFinder::Start(int, Callback<void(std::vector<Host>)> found)
{
    if (finding)
        return false;
    finding = std::move(found);
    return true;
}
bool HostFinder::Cancel() { return static_cast<bool>(std::exchange(finding, {})); }
void HostFinder::Update()
{
    if (const auto found = std::exchange(finding, {}))
        Guard(nullptr, "HostFinder", [&] { found({{Page::Fact("host"), Program::hostAddress}}); });
}
}

using namespace engine;

extern "C" {
FOR_PAGE(opened) void PageOpened()
{
    if (current)
        current->Opened();
}
FOR_PAGE(came) void PageCame()
{
    const std::string frame = Page::TakeAnswer();
    if (current)
        current->Came(frame);
}
FOR_PAGE(closed) void PageClosed(bool wasSilent)
{
    if (current)
        current->Closed(wasSilent);
}
}
