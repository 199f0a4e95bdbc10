#include "engine/data/Files.h"
#include "Link.h"
#include "PhonePage.h"
#include <arpa/inet.h>
#include <chrono>
#include <libwebsockets.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace engine {
namespace {
// One file of the phones' page. It stays open, so that phones get the version for this television even after the page is rebuilt for a
// later one. Files ending in .gz were compressed when the page was built, and are sent as they are.
struct PageFile {
    std::shared_ptr<std::FILE> file;
    const char* kind;
    bool isPacked;

    std::string Path() const { return "/proc/self/fd/" + std::to_string(fileno(file.get())); }
};

std::map<std::string, PageFile, std::less<>> ReadPage()
{
    static constexpr std::pair<std::string_view, const char*> kinds[] = {{".html", "text/html; charset=utf-8"},
                                                                         {".js", "text/javascript"},
                                                                         {".wasm", "application/wasm"},
                                                                         {".png", "image/png"},
                                                                         {".svg", "image/svg+xml"},
                                                                         {".webmanifest", "application/manifest+json"}};
    std::map<std::string, PageFile, std::less<>> page;
    if (PhonePage::Progress() != PhonePage::Complete)
        return page;
    for (const std::string& file : Files::List("page", "")) {
        std::string address = file.substr(std::string_view("page").size());
        const bool isPacked = address.ends_with(".gz");
        if (isPacked)
            address.resize(address.size() - 3);
        const char* kind = "application/octet-stream";
        for (const auto& [ending, named] : kinds)
            if (address.ends_with(ending))
                kind = named;
        if (std::FILE* open = std::fopen(Files::Find(file).c_str(), "re"))
            page[address == "/index.html" ? "/" : address] = {{open, std::fclose}, kind, isPacked};
    }
    return page;
}

sockaddr_in AddressOf(lws* socket)
{
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getpeername(lws_get_socket_fd(socket), reinterpret_cast<sockaddr*>(&address), &size);
    return address;
}

std::string HeaderOf(lws* socket, lws_token_indexes which)
{
    std::string text(lws_hdr_total_length(socket, which) + 1, '\0');
    text.resize(std::max(0, lws_hdr_copy(socket, text.data(), text.size(), which)));
    return text;
}

// Accepts only our own page. Otherwise, any web site that a player has open could press buttons. A host name must be this machine's own,
// because a foreign name can be made to resolve to our address.
bool IsOurPage(const std::string& origin, const std::string& host)
{
    if (origin != "http://" + host)
        return false;
    const std::string name = host.substr(0, host.find(':'));
    char own[256] = "";
    gethostname(own, sizeof own - 1);
    const bool isNumber = !name.empty() && name.find_first_not_of("0123456789.") == name.npos;
    return isNumber || name == "localhost" || name == own || name == std::string(own) + ".local";
}

// Sends a phone's saved data back to it as a cookie. Some browsers delete data saved by a page after a week, but not cookies from a server.
std::string CookieHeader(lws* socket)
{
    const std::string cookies = "; " + HeaderOf(socket, WSI_TOKEN_HTTP_COOKIE) + ";";
    const size_t at = cookies.find("; kept=");
    if (at == cookies.npos)
        return "";
    const std::string kept = cookies.substr(at + 2, cookies.find(';', at + 2) - at - 2);
    const bool isClean = std::ranges::all_of(kept, [](char letter) { return letter > ' ' && letter < '\x7f'; });
    return isClean ? "set-cookie: " + kept + "; max-age=31536000; samesite=strict\x0d\x0a" : "";
}

// Serves the page for phones, and exchanges frames with it. Like `EnetLink`, it has a thread of its own, which makes every call to the
// library.
class WebLink : public Link {
public:
    WebLink(const LinkSettings& settings, EndpointPtr toHost) : m_Settings(settings), m_ToHost(std::move(toHost)) {}
    ~WebLink() override
    {
        if (!m_Context)
            return;
        m_IsStopping = true;
        Wake();
        m_Thread.join();
        lws_context_destroy(m_Context);
    }
    bool Start();

private:
    static constexpr int MaxSockets = 256, MaxSocketsPerDevice = 32;         // connections of all kinds: in total, and per device
    static constexpr int RequestTimeout = 2;                                 // seconds in which a new connection has to send its request
    static constexpr double SilenceTimeout = 8;                              // seconds without a sign of life
    static constexpr double GoodbyeTimeout = 1;                              // seconds; a dead phone must not keep its connection
    static constexpr lws_usec_t ProbeAfter = 15'000, ProbeEvery = 1'000'000; // µs from a frame to the first probe, then between probes
    static constexpr char ProtocolName[] = "party";

    // The other end of a connection: a browser for the host, the host for a phone.
    struct Peer {
        EndpointPtr endpoint;
        lws* socket = nullptr;
        std::deque<std::vector<uint8_t>> waiting; // frames, with room for the library's header before them
        std::vector<uint8_t> arriving;
        int written = 0, acknowledged = 0; // frames
        bool isPinged = false, needsProbe = false, hasSaidGoodbye = false, goesForGood = false;
        double lastTraffic = Now(), closingSince = 0;
    };

    static int Handle(lws* socket, lws_callback_reasons reason, void* user, void* data, size_t length);
    int Handle(Peer& peer, lws_callback_reasons reason, std::span<const uint8_t> data);
    int ServeFile(lws* socket, std::string_view address);
    bool MayConnect(const lws_filter_network_conn_args& client) const;
    void Add(lws* socket);
    void Remove(lws* socket);
    void Receive(Peer& peer, std::span<const uint8_t> data);
    int Write(Peer& peer);
    int OnTimer(Peer& peer);

    void Wake() override { lws_cancel_service(m_Context); }
    void Run();
    void RunCommands();
    void Connect();
    void OpenPage();

    Peer* Find(const lws* socket)
    {
        const auto found = std::find_if(m_Peers.begin(), m_Peers.end(), [&](auto& peer) { return peer->socket == socket; });
        return found == m_Peers.end() ? nullptr : found->get();
    }

    const LinkSettings m_Settings;
    const EndpointPtr m_ToHost; // only set on phones
    std::map<std::string, PageFile, std::less<>> m_Page;
    time_t m_PageTime = 0;                     // build time; a phone with an older page reloads it
    std::map<const lws*, in_addr_t> m_Sockets; // connections to the host, with the device's address
    std::vector<std::unique_ptr<Peer>> m_Peers;
    lws_context* m_Context = nullptr;
    lws* m_Connecting = nullptr; // the phone's current attempt to connect
    double m_NextAttempt = 0;
    std::atomic<bool> m_IsStopping = false;
    std::thread m_Thread;
};

bool WebLink::Start()
{
    lws_set_log_level(0, nullptr); // otherwise it logs every browser that leaves
    // The first protocol must have this callback. Otherwise, files arrive truncated.
    static const lws_protocols protocols[] = {{"http", &WebLink::Handle, 0, 0, 0, nullptr, 0},
                                              {ProtocolName, &WebLink::Handle, 0, LargestFrame, 0, nullptr, 0},
                                              {nullptr, nullptr, 0, 0, 0, nullptr, 0}};
    lws_context_creation_info info{};
    info.port = m_ToHost ? CONTEXT_PORT_NO_LISTEN : m_Settings.port;
    info.iface = m_ToHost || m_Settings.address.empty() ? nullptr : m_Settings.address.c_str();
    info.protocols = protocols;
    info.user = this;
    info.options = LWS_SERVER_OPTION_DISABLE_IPV6 | LWS_SERVER_OPTION_FAIL_UPON_UNABLE_TO_BIND;
    info.timeout_secs_ah_idle = RequestTimeout;         // for clients that stop in the middle of a request
    info.timeout_secs = m_ToHost ? RequestTimeout : 30; // on a bad Wi-Fi, sending the page may stall for seconds
    info.keepalive_timeout = 5;
    info.fd_limit_per_thread = MaxSockets;
    OpenPage();
    m_Context = lws_create_context(&info);
    if (m_Context)
        m_Thread = std::thread([this] { Run(); });
    return m_Context;
}

void WebLink::Run()
{
    while (!m_IsStopping)
        if (isBlocked)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        else {
            RunCommands();
            Connect();
            OpenPage();
            lws_service(m_Context, 0);
        }
    RunCommands();
    for (const auto& peer : m_Peers) {
        peer->closingSince = Now();
        lws_callback_on_writable(peer->socket);
    }
    for (const double end = Now() + GoodbyeTimeout; !m_Peers.empty() && Now() < end && !isBlocked;) {
        lws_cancel_service(m_Context);
        lws_service(m_Context, 0);
    }
}

void WebLink::RunCommands()
{
    for (Command& command : TakeCommands()) {
        const auto found = std::find_if(m_Peers.begin(), m_Peers.end(), [&](auto& peer) { return peer->endpoint == command.endpoint; });
        if (command.frame.empty())
            command.endpoint->isOver = true;
        if (found == m_Peers.end())
            continue;
        Peer& peer = **found;
        if (command.frame.empty())
            peer.closingSince = Now();
        else {
            command.frame.insert(command.frame.begin(), LWS_PRE, 0);
            peer.waiting.push_back(std::move(command.frame));
        }
        lws_callback_on_writable(peer.socket);
    }
}

// Opens the page's files as soon as the page is complete. When a phone requests them, a later television may have rebuilt some already.
void WebLink::OpenPage()
{
    if (m_ToHost || !m_Page.empty())
        return;
    m_Page = ReadPage();
    for (const auto& [address, page] : m_Page) {
        struct stat file{};
        fstat(fileno(page.file.get()), &file);
        m_PageTime = std::max(m_PageTime, file.st_mtime);
    }
}

// A phone tries to connect until the host answers.
void WebLink::Connect()
{
    if (!m_ToHost || m_ToHost->isOver || m_Connecting || !m_Peers.empty() || Now() < m_NextAttempt)
        return;
    m_NextAttempt = Now() + .1;
    const std::string host = m_Settings.address + ":" + std::to_string(m_Settings.port);
    lws_client_connect_info info{};
    info.context = m_Context;
    info.address = m_Settings.address.c_str();
    info.port = m_Settings.port;
    info.path = "/";
    info.host = host.c_str();
    info.origin = host.c_str();
    info.protocol = info.local_protocol_name = ProtocolName;
    info.pwsi = &m_Connecting;
    lws_client_connect_via_info(&info);
}

int WebLink::Handle(lws* socket, lws_callback_reasons reason, void* user, void* data, size_t length)
{
    auto* link = static_cast<WebLink*>(lws_context_user(lws_get_context(socket)));
    const std::span bytes(static_cast<const uint8_t*>(data), length);
    switch (reason) {
    case LWS_CALLBACK_FILTER_NETWORK_CONNECTION:
        return link->MayConnect(*static_cast<lws_filter_network_conn_args*>(user)) ? 0 : -1;
    case LWS_CALLBACK_SERVER_NEW_CLIENT_INSTANTIATED:
        link->m_Sockets[socket] = AddressOf(socket).sin_addr.s_addr;
        lws_set_timeout(socket, PENDING_TIMEOUT_ESTABLISH_WITH_SERVER, RequestTimeout);
        return 0;
    case LWS_CALLBACK_WSI_DESTROY:
        link->m_Sockets.erase(socket);
        return 0;
    case LWS_CALLBACK_HTTP_CONFIRM_UPGRADE: // otherwise the library also speaks HTTP/2, which is not needed
        return strcasecmp(static_cast<const char*>(data), "websocket") == 0 ? 0 : -1;
    case LWS_CALLBACK_HTTP:
        return link->ServeFile(socket, {static_cast<const char*>(data), length});
    case LWS_CALLBACK_HTTP_FILE_COMPLETION:
        return lws_http_transaction_completed(socket) ? -1 : 0;
    case LWS_CALLBACK_FILTER_PROTOCOL_CONNECTION:
        return IsOurPage(HeaderOf(socket, WSI_TOKEN_ORIGIN), HeaderOf(socket, WSI_TOKEN_HOST)) ? 0 : -1;
    case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
        link->m_Connecting = nullptr;
        return 0;
    case LWS_CALLBACK_ESTABLISHED:
    case LWS_CALLBACK_CLIENT_ESTABLISHED:
        link->Add(socket);
        return 0;
    case LWS_CALLBACK_CLOSED:
    case LWS_CALLBACK_CLIENT_CLOSED:
        link->Remove(socket);
        return 0;
    default:
        if (Peer* peer = link->Find(socket))
            return link->Handle(*peer, reason, bytes);
        return lws_callback_http_dummy(socket, reason, user, data, length);
    }
}

// Requested paths are only compared with those of the page's files, so none can lead to another file.
int WebLink::ServeFile(lws* socket, std::string_view address)
{
    if (m_Page.empty()) { // a phone that comes too early reloads until the page is complete
        lws_return_http_status(socket, HTTP_STATUS_SERVICE_UNAVAILABLE, "<meta http-equiv=refresh content=3>");
        return -1;
    }
    const auto found = m_Page.find(address);
    if (found == m_Page.end() || lws_hdr_total_length(socket, WSI_TOKEN_GET_URI) <= 0) {
        lws_return_http_status(socket, HTTP_STATUS_NOT_FOUND, nullptr);
        return -1;
    }
    const PageFile& file = found->second;
    const std::string headers = (file.isPacked ? "content-encoding: gzip\x0d\x0a" : "") +
                                (address == "/" ? "made: " + std::to_string(m_PageTime) + "\x0d\x0a" + CookieHeader(socket) : "");
    const int result = lws_serve_http_file(socket, file.Path().c_str(), file.kind, headers.c_str(), headers.size());
    return result < 0 || (result > 0 && lws_http_transaction_completed(socket)) ? -1 : 0;
}

// A device that opens connection after connection and sends nothing must not block the page for others.
bool WebLink::MayConnect(const lws_filter_network_conn_args& client) const
{
    const in_addr_t from = reinterpret_cast<const sockaddr_in&>(client.cli_addr).sin_addr.s_addr;
    return std::count_if(m_Sockets.begin(), m_Sockets.end(), [=](auto& socket) { return socket.second == from; }) < MaxSocketsPerDevice;
}

void WebLink::Add(lws* socket)
{
    Peer& peer = *m_Peers.emplace_back(std::make_unique<Peer>());
    peer.socket = socket;
    peer.endpoint = m_ToHost ? m_ToHost : std::make_shared<Endpoint>();
    if (!m_ToHost) {
        const sockaddr_in from = AddressOf(socket);
        char address[INET_ADDRSTRLEN] = "";
        inet_ntop(AF_INET, &from.sin_addr, address, sizeof address);
        peer.endpoint->address = address;
        peer.endpoint->port = ntohs(from.sin_port);
    }
    lws_set_timer_usecs(socket, ProbeEvery);
    ReportConnected(peer.endpoint);
}

void WebLink::Remove(lws* socket)
{
    if (socket == m_Connecting)
        m_Connecting = nullptr;
    if (Peer* peer = Find(socket)) {
        ReportLost(peer->endpoint, peer->goesForGood ? ConnectionError::Left : ConnectionError::Closed);
        std::erase_if(m_Peers, [&](auto& one) { return one.get() == peer; });
    }
}

int WebLink::Handle(Peer& peer, lws_callback_reasons reason, std::span<const uint8_t> data)
{
    switch (reason) {
    case LWS_CALLBACK_RECEIVE:
    case LWS_CALLBACK_CLIENT_RECEIVE:
        Receive(peer, data);
        return 0;
    case LWS_CALLBACK_RECEIVE_PONG:
    case LWS_CALLBACK_CLIENT_RECEIVE_PONG:
        peer.lastTraffic = Now();
        if (int count; data.size() == sizeof count) {
            std::memcpy(&count, data.data(), sizeof count);
            if (count > peer.acknowledged && count <= peer.written)
                peer.endpoint->outgoing -= count - std::exchange(peer.acknowledged, count);
        }
        peer.isPinged = false;
        if (peer.acknowledged < peer.written)
            lws_callback_on_writable(peer.socket);
        return 0;
    case LWS_CALLBACK_SERVER_WRITEABLE:
    case LWS_CALLBACK_CLIENT_WRITEABLE:
        return Write(peer);
    case LWS_CALLBACK_TIMER:
        return OnTimer(peer);
    case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
        peer.goesForGood = data.size() >= 2 && (data[0] << 8 | data[1]) == LWS_CLOSE_STATUS_NORMAL;
        return 0;
    default:
        return 0;
    }
}

void WebLink::Receive(Peer& peer, std::span<const uint8_t> data)
{
    NoteTraffic();
    peer.lastTraffic = Now();
    if (peer.arriving.size() <= LargestFrame) // slightly more than allowed is enough to detect an oversized frame
        peer.arriving.insert(peer.arriving.end(), data.begin(), data.end());
    const bool isWhole = lws_is_final_fragment(peer.socket) && lws_remaining_packet_payload(peer.socket) == 0;
    if (!isWhole && peer.arriving.size() <= LargestFrame)
        return;
    const std::vector<uint8_t> frame = std::exchange(peer.arriving, {});
    if (!frame.empty() && !ReceivePacket(peer.endpoint, frame)) { // an empty frame is only a probe, see OnTimer
        peer.closingSince = Now();
        lws_callback_on_writable(peer.socket);
    }
}

int WebLink::Write(Peer& peer)
{
    const auto write = [&](std::vector<uint8_t>& padded, lws_write_protocol kind) {
        const size_t length = padded.size() - LWS_PRE;
        return lws_write(peer.socket, padded.data() + LWS_PRE, length, kind) >= static_cast<int>(length);
    };
    if (!peer.waiting.empty()) {
        std::vector<uint8_t> frame = std::move(peer.waiting.front());
        peer.waiting.pop_front();
        ++peer.written;
        if (!write(frame, LWS_WRITE_BINARY))
            return -1;
        lws_set_timer_usecs(peer.socket, ProbeAfter);
    } else if (peer.closingSince) {
        // The connection closes when the other side answers. If the socket closed earlier, data that is still unread would be lost.
        if (std::exchange(peer.hasSaidGoodbye, true))
            return 0;
        lws_close_reason(peer.socket, peer.endpoint->goesForGood ? LWS_CLOSE_STATUS_NORMAL : LWS_CLOSE_STATUS_GOINGAWAY, nullptr, 0);
        return -1;
    } else if (std::exchange(peer.needsProbe, false)) {
        std::vector<uint8_t> nothing(LWS_PRE);
        if (!write(nothing, LWS_WRITE_BINARY))
            return -1;
    } else if (!std::exchange(peer.isPinged, true)) {
        std::vector<uint8_t> count(LWS_PRE + sizeof peer.written);
        std::memcpy(count.data() + LWS_PRE, &peer.written, sizeof peer.written);
        if (!write(count, LWS_WRITE_PING))
            return -1;
    } else
        return 0;
    lws_callback_on_writable(peer.socket);
    return 0;
}

// Sends a probe, an empty frame, soon after each frame. If that frame was lost, the other side's operating system notices it early when the
// probe arrives, and requests the frame again immediately.
int WebLink::OnTimer(Peer& peer)
{
    if (peer.closingSince)
        return Now() - peer.closingSince > GoodbyeTimeout ? -1 : (lws_set_timer_usecs(peer.socket, ProbeEvery / 4), 0);
    if (Now() - peer.lastTraffic > SilenceTimeout) {
        ReportLost(peer.endpoint, ConnectionError::Timeout);
        return -1;
    }
    peer.needsProbe = true;
    lws_callback_on_writable(peer.socket);
    lws_set_timer_usecs(peer.socket, ProbeEvery);
    return 0;
}
}

std::unique_ptr<Link> ListenByWeb(const LinkSettings& settings)
{
    auto link = std::make_unique<WebLink>(settings, nullptr);
    return link->Start() ? std::move(link) : nullptr;
}

std::unique_ptr<Link> JoinByWeb(const LinkSettings& settings, const EndpointPtr& endpoint)
{
    auto link = std::make_unique<WebLink>(settings, endpoint);
    return link->Start() ? std::move(link) : nullptr;
}
}
