#include "Browser.h"
#include "Guest.h"
#include <fstream>
#include <gtest/gtest.h>

using namespace party;

namespace {
std::vector<uint8_t> Frame(int length, int type, size_t payload)
{
    std::vector<uint8_t> frame(4 + payload, 7);
    frame[0] = length;
    frame[1] = length >> 8;
    frame[2] = type;
    frame[3] = type >> 8;
    return frame;
}

void SendDatagrams(int port, const std::vector<std::vector<uint8_t>>& datagrams)
{
    const int socket = ::socket(AF_INET, SOCK_DGRAM, 0);
    const sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    for (const auto& datagram : datagrams)
        sendto(socket, datagram.data(), datagram.size(), 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
    close(socket);
}

// A device that keeps as many UDP connections open as it can, and sends no messages. Its connections share one socket, because many
// machines allow a process only 1024 open files.
class SilentDevice {
public:
    SilentDevice(int port, const char* from, size_t connections)
    {
        ENetAddress own{};
        enet_address_set_host_ip(&own, from);
        m_Host = enet_host_create(&own, connections, 2, 0, 0);
        m_Server.port = port;
        enet_address_set_host_ip(&m_Server, "127.0.0.1");
    }
    SilentDevice(const SilentDevice&) = delete;
    ~SilentDevice() { enet_host_destroy(m_Host); }

    // Replaces the connections that the server has closed.
    void Reconnect()
    {
        while (enet_host_connect(m_Host, &m_Server, 2, 0)) // until all connections are in use
            ;
        for (ENetEvent event; enet_host_service(m_Host, &event, 0) > 0;)
            ;
    }

private:
    ENetHost* m_Host;
    ENetAddress m_Server{};
};

// What a connected client sends, and how the host reacts.
struct BadPacket {
    const char* name;
    std::vector<uint8_t> packet;
    ConnectionError error; // None: only the message is dropped
    int times = 1;
};
const BadPacket badPackets[] = {
    {"empty packet", {}, ConnectionError::Malformed},
    {"incomplete header", {1, 0, 0x3e}, ConnectionError::Malformed},
    {"payload shorter than announced", Frame(5, 25406, 4), ConnectionError::Malformed},
    {"two frames in one", Frame(1, 25406, 6), ConnectionError::Malformed},
    {"the type that reports a disconnection locally", Frame(0, 33, 0), ConnectionError::Malformed},
    {"the type that reports an error locally", Frame(0, 34, 0), ConnectionError::Malformed},
    {"negative type", Frame(1, -25406, 1), ConnectionError::Malformed},
    {"longer than any valid frame", Frame(0xffff, 25406, 0xffff + 1), ConnectionError::Malformed},
    {"too many packets", Frame(1, 25406, 1), ConnectionError::Flooded, 800},
    {"too much data", Frame(60000, 25406, 60000), ConnectionError::Flooded, 80},
    {"unknown type", Frame(1, 25499, 1), ConnectionError::None},
    {"a payload that its handler cannot read", Frame(0, 25406, 0), ConnectionError::None},
};
}

struct NetworkBadGuests : testing::Test {
    Page page;
    Ref<Television> television = NewTelevision();
    Ref<Phone> player = NewPhone(television);

    void SetUp() override
    {
        ASSERT_TRUE(Until([&] { return player->IsClientConnected() && television->phones.size() == 1; }));
    }
    void ExpectServerStillWorks()
    {
        player->host->Send(Press, Number(1));
        const size_t before = television->presses[television->phones[0]].size();
        Ref<Phone> next = NewPhone(television);
        television->whenMade = [](ConnectionPtr phone) { phone->Send(Press, Number(1)); };
        bool isAnswered = false;
        next->host->SetHandler(Press, [&](ReceivedMessage&) { isAnswered = true; });
        EXPECT_TRUE(Until([&] { return isAnswered; }, 1));
        EXPECT_TRUE(Until([&] { return television->presses[television->phones[0]].size() > before; }, 1));
        EXPECT_EQ(player->calls.size(), 1u);
        television->whenMade = {};
        Destroy(next->object);
        engine::Frame::Run();
    }
    // Sends bad data, and checks that it affects nobody but its sender.
    template<class Guest>
    void ExpectOnlySenderIsAffected(Guest guest, const BadPacket& bad)
    {
        const size_t before = television->phones.size();
        ASSERT_TRUE(Until([&] {
            guest.Serve();
            return guest.IsConnected() && television->phones.size() > before;
        }));
        const ConnectionPtr connection = television->phones.back();
        for (int i = 0; i < bad.times; ++i)
            guest.Send(bad.packet);
        Until(
            [&] {
                guest.Serve();
                return !connection->IsConnected() && guest.wasDismissed;
            },
            bad.error == ConnectionError::None ? .1 : 10);
        EXPECT_EQ(connection->lastError, bad.error);
        EXPECT_EQ(guest.wasDismissed, bad.error != ConnectionError::None);
        ExpectServerStillWorks();
    }
    void TearDown() override
    {
        Destroy(player->object);
        Destroy(television->object);
        engine::Frame::Run();
    }
};

TEST_F(NetworkBadGuests, BadPacketsAffectOnlyTheirSender)
{
    for (const BadPacket& bad : badPackets) {
        SCOPED_TRACE(bad.name);
        ExpectOnlySenderIsAffected(Guest(television->networkPort), bad);
        if (!bad.packet.empty()) // an empty WebSocket frame is a valid probe
            ExpectOnlySenderIsAffected(Browser::Joining(television->networkPort), bad);
    }
}

TEST_F(NetworkBadGuests, BadDatagramsDoNotDisturbServer)
{
    Random random(7);
    std::vector<std::vector<uint8_t>> noise;
    for (int i = 0; i < 3000; ++i) {
        std::vector<uint8_t>& datagram = noise.emplace_back(random.Range(0, 200));
        for (uint8_t& byte : datagram)
            byte = random.Range(0, 256);
        if (i % 2 && datagram.size() > 4) // addressed to a peer slot that is in use
            datagram[0] = datagram[1] = 0;
    }
    SendDatagrams(television->networkPort, noise);
    ExpectServerStillWorks();
    SendDatagrams(television->networkPort, std::vector(200, std::vector<uint8_t>(9000))); // larger than ENet can take
    ExpectServerStillWorks();
}

TEST_F(NetworkBadGuests, AnnouncedFragmentsReserveNoMemory)
{
    const auto pages = [] {
        long all = 0, own = 0;
        std::ifstream("/proc/self/statm") >> all >> own;
        return own;
    };
    Guest guest(television->networkPort);
    ASSERT_TRUE(Until([&] {
        guest.Serve();
        return guest.IsConnected();
    }));
    const long before = pages();
    for (int number = 2; number < 4000;) {
        std::vector<uint8_t> commands;
        for (int i = 0; i < 160; ++i) { // as many as fit into a datagram: even the first one must be dropped
            ENetProtocolSendFragment part{};
            part.header.command = ENET_PROTOCOL_COMMAND_SEND_FRAGMENT;
            part.startSequenceNumber = htons(number++);
            part.dataLength = htons(1);
            part.fragmentCount = htonl(1 << 20);
            part.totalLength = htonl(1);
            const auto* bytes = reinterpret_cast<const uint8_t*>(&part);
            commands.insert(commands.end(), bytes, bytes + sizeof part);
            commands.push_back(7);
        }
        guest.SendRaw(commands);
    }
    ExpectServerStillWorks();
    EXPECT_LT(pages() - before, 2'500);
}

TEST_F(NetworkBadGuests, UnfinishedConnectionsDoNotBlockOthers)
{
    std::vector<std::unique_ptr<Guest>> guests;
    for (int i = 0; i < 40; ++i)
        guests.push_back(std::make_unique<Guest>(television->networkPort)); // silent from now on
    Wait(.05);
    ExpectServerStillWorks();
}

TEST_F(NetworkBadGuests, ServerServesOnlyFilesOfPage)
{
    const std::pair<const char*, const char*> table[] = {
        {"/", "the page"},
        {"/play.js", "xxxxxxxx"},
        {"/index.html", nullptr},
        {"/play.js.gz", nullptr},
        {"/secret.txt", nullptr},
        {"/../secret.txt", nullptr},
        {"/page/../../secret.txt", nullptr},
        {"/%2e%2e/secret.txt", nullptr},
        {"/..%2fsecret.txt", nullptr},
        {"//etc/passwd", nullptr},
        {"/play.js/../../secret.txt", nullptr},
        {"http://127.0.0.1/secret.txt", nullptr},
        {"", nullptr},
    };
    for (const auto& [address, expected] : table) {
        SCOPED_TRACE(address);
        const std::string answer = Browser(television->networkPort).Ask(address);
        EXPECT_EQ(answer.starts_with("HTTP/1.1 200"), expected != nullptr) << answer.substr(0, 200);
        if (expected)
            EXPECT_TRUE(answer.ends_with(expected));
        EXPECT_EQ(answer.find("nobody's business"), answer.npos);
    }
    const std::string packed = Browser(television->networkPort).Ask("/play.js");
    EXPECT_NE(packed.find("content-encoding: gzip"), packed.npos);
    EXPECT_EQ(packed.size() - packed.find("\r\n\r\n") - 4, 3u << 20) << "the whole file must arrive";
}

TEST_F(NetworkBadGuests, BrowsersCanJoinOnlyFromTelevisionsPage)
{
    const std::string host = "127.0.0.1:" + std::to_string(television->networkPort);
    const std::string foreign = "party.example:" + std::to_string(television->networkPort);
    const std::tuple<std::string, std::string, bool> table[] = {
        {host, "http://" + host, true},
        {host, "http://party.example", false},
        {host, "", false},
        {host, "http://" + host + ".party.example", false},
        {host, "https://" + host, false},
        {foreign, "http://" + foreign, false}, // a foreign name whose owner lets it resolve to our address
    };
    for (const auto& [asked, origin, isWelcome] : table) {
        SCOPED_TRACE(asked + " from '" + origin + "'");
        const size_t before = television->phones.size();
        Browser browser(television->networkPort);
        browser.AskToJoin(asked, origin);
        Until([&] {
            browser.Serve();
            return browser.IsConnected() || browser.wasDismissed;
        });
        Wait(.02);
        EXPECT_EQ(browser.IsConnected(), isWelcome);
        EXPECT_EQ(television->phones.size(), before + isWelcome);
    }
    ExpectServerStillWorks();
}

TEST_F(NetworkBadGuests, SilentConnectionsOfFewDevicesDoNotBlockOthers)
{
    static constexpr const char* devices[] = {"127.0.0.2", "127.0.0.3", "127.0.0.4", "127.0.0.5"};
    constexpr size_t connections = 75; // of each kind and device: together more than the server can hold
    std::vector<std::unique_ptr<SilentDevice>> silent;
    std::vector<Browser> browsers;
    for (const char* device : devices) {
        silent.push_back(std::make_unique<SilentDevice>(television->networkPort, device, connections));
        for (size_t i = 0; i < connections; ++i)
            browsers.push_back(Browser::Joining(television->networkPort, device));
    }
    const auto reconnectSilent = [&] {
        for (const auto& device : silent)
            device->Reconnect();
        return false;
    };
    Until(reconnectSilent, 1);
    for (int i = 0; i < 8; ++i) {
        Ref<Phone> next = NewPhone(television, transports[i % 2]);
        EXPECT_TRUE(Until([&] { return reconnectSilent() || next->IsClientConnected(); }, 1)) << i;
    }
    EXPECT_TRUE(player->IsClientConnected());
}

TEST_F(NetworkBadGuests, BrowserThatStallsForSecondsGetsWholePage)
{
    Browser slow(television->networkPort);
    slow.Say("GET /play.js HTTP/1.1\r\nHost: " + slow.Host() + "\r\nConnection: close\r\n\r\n");
    Wait(3.5);
    Until([&] {
        slow.Serve();
        return slow.wasDismissed;
    });
    EXPECT_GT(slow.received.size(), 3u << 20);
}

TEST_F(NetworkBadGuests, SilentBrowsersDoNotBlockOthers)
{
    std::vector<Browser> silent, begun;
    for (int i = 0; i < 600; ++i)
        silent.emplace_back(television->networkPort, "127.0.0.2");
    for (int i = 0; i < 40; ++i)
        begun.emplace_back(television->networkPort, "127.0.0.3").Say("GET / HT");
    const double start = Now();
    EXPECT_TRUE(Browser(television->networkPort).Ask("/").ends_with("the page"));
    EXPECT_LT(Now() - start, 1);
    ExpectServerStillWorks();
    Wait(2.5);
    EXPECT_TRUE(Browser(television->networkPort, "127.0.0.2").Ask("/").ends_with("the page"))
        << "the device's silent connections must have been closed";
}
