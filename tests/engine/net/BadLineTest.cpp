#include "Browser.h"
#include "Guest.h"
#include <gtest/gtest.h>
#include <poll.h>

using namespace party;

namespace {
// Relays datagrams between a phone and the television, and drops those that `loses` selects.
class Relay {
public:
    Relay(int port, std::function<bool(int side, int datagram)> loses) : m_Loses(std::move(loses))
    {
        for (int& socket : m_Sockets) {
            socket = ::socket(AF_INET, SOCK_DGRAM, 0);
            sockaddr_in own = Loop(0);
            bind(socket, reinterpret_cast<sockaddr*>(&own), sizeof own);
        }
        m_Addresses[1] = Loop(port);
        m_Thread = std::thread([this] { Run(); });
    }
    ~Relay()
    {
        m_IsOver = true;
        m_Thread.join();
        for (int socket : m_Sockets)
            close(socket);
    }
    int Port() const
    {
        sockaddr_in own;
        socklen_t size = sizeof own;
        getsockname(m_Sockets[0], reinterpret_cast<sockaddr*>(&own), &size);
        return ntohs(own.sin_port);
    }

private:
    static sockaddr_in Loop(int port) { return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}}; }
    void Run()
    {
        while (!m_IsOver) {
            pollfd sources[] = {{m_Sockets[0], POLLIN, 0}, {m_Sockets[1], POLLIN, 0}};
            poll(sources, 2, 10);
            for (int side : {0, 1})
                if (sources[side].revents) {
                    char buffer[4096];
                    sockaddr_in from;
                    socklen_t size = sizeof from;
                    const ssize_t length = recvfrom(m_Sockets[side], buffer, sizeof buffer, 0, reinterpret_cast<sockaddr*>(&from), &size);
                    if (side == 0)
                        m_Addresses[0] = from;
                    if (length > 0 && !m_Loses(side, m_Count[side]++))
                        sendto(m_Sockets[1 - side], buffer, length, 0, reinterpret_cast<sockaddr*>(&m_Addresses[1 - side]),
                               sizeof m_Addresses[0]);
                }
        }
    }

    int m_Sockets[2]; // the phone's side, the television's side
    sockaddr_in m_Addresses[2]{};
    int m_Count[2] = {};
    std::function<bool(int, int)> m_Loses;
    std::atomic<bool> m_IsOver = false;
    std::thread m_Thread;
};
}

// One datagram in twenty gets lost, and twice there is no Wi-Fi for 1.5 s.
TEST(NetworkBadLine, PressesArriveInOrderAndSoonDespiteLosses)
{
    const double start = Now();
    const auto lineIsBack = [start](double time, double onItsWay = 0) { // the earliest time at which a press made at `time` can arrive
        for (double cut : {1., 5.})
            if (time - start > cut - onItsWay && time - start < cut + 1.5)
                return start + cut + 1.5;
        return time;
    };
    Ref<Television> television = NewTelevision();
    Relay relay(television->networkPort, [&](int, int datagram) { return datagram % 20 == 19 || lineIsBack(Now()) > Now(); });
    Ref<Phone> phone = NewPhone(relay.Port());
    ASSERT_TRUE(Until([&] { return phone->IsClientConnected(); }, .9));

    std::vector<double> pressed;
    std::vector<int32_t> expected;
    double worst = 0;
    television->whenPressed = [&](ConnectionPtr, int32_t number) { worst = std::max(worst, Now() - lineIsBack(pressed.at(number), .1)); };
    while (Now() - start < 7.5) {
        expected.push_back(pressed.size());
        pressed.push_back(Now());
        phone->host->Send(Press, Number(expected.back()));
        Wait(.05);
    }
    Wait(.4);
    EXPECT_EQ(television->presses[television->phones.at(0)], expected);
    EXPECT_LT(worst, .3);
    EXPECT_EQ(television->calls.size(), 1u);
    RecordProperty("worst", std::to_string(worst));
    Destroy(phone->object);
    Destroy(television->object);
    Frame::Run();
}

// Only the phone's first datagram arrives for 3 s. The phone must not trust a connection that the television has given up.
TEST(NetworkBadLine, PhoneConnectsDespiteThreeSecondsOfLostDatagrams)
{
    const double start = Now();
    Ref<Television> television = NewTelevision();
    Relay relay(television->networkPort, [=](int side, int datagram) { return side == 0 && datagram > 0 && Now() - start < 3; });
    Ref<Phone> phone = NewPhone(relay.Port());
    ASSERT_TRUE(Until([&] { return phone->IsClientConnected(); }, 1));
    phone->host->Send(Press, Number(1));
    EXPECT_TRUE(Until([&] { return !television->presses.empty(); }, 4));
    Destroy(phone->object);
    Destroy(television->object);
    Frame::Run();
}

// While the television loads for 6 s, four phones keep pressing, and a fifth one sends no presses. Two more vanish silently: only these
// must be disconnected.
TEST(NetworkBadLine, PhonesStayConnectedWhileTelevisionLoads)
{
    const Page page;
    Ref<Television> television = NewTelevision();
    std::map<int, std::vector<uint8_t>> received; // by port
    television->whenMade = [&](ConnectionPtr phone) {
        phone->SetHandler(Press, [&](ReceivedMessage& message) { received[message.connection.port].push_back(message.reader.Byte()); });
    };
    std::atomic<bool> isOver = false;
    std::vector<std::thread> phones;
    std::array<std::vector<uint8_t>, 4> pressed;
    std::atomic<int> dismissed = 0;
    for (auto& mine : pressed)
        phones.emplace_back([&, port = television->networkPort] {
            Guest guest(port);
            while (!isOver) {
                guest.Serve(10);
                if (guest.IsConnected() && mine.size() < 240) {
                    mine.push_back(mine.size());
                    guest.SendButton(mine.back());
                }
                Sleep(.02);
            }
            guest.Serve(50);
            dismissed += guest.wasDismissed;
        });
    Guest vanished(television->networkPort);
    Browser vanishedToo = Browser::Joining(television->networkPort);
    Ref<Phone> waiting = NewPhone(television, transports[1]);
    ASSERT_TRUE(Until([&] {
        vanished.Serve();
        return television->phones.size() == 7 && waiting->IsClientConnected();
    }));

    Sleep(6);
    Wait(.1);
    EXPECT_EQ(television->calls.size(), 7u) << "a phone lost its connection while the television loaded";
    EXPECT_TRUE(Until([&] { return television->calls.size() == 9; }, 3));
    isOver = true;
    for (std::thread& phone : phones)
        phone.join();
    Wait(.1);

    EXPECT_EQ(dismissed, 0);
    int lost = 0;
    for (const ConnectionPtr& phone : television->phones)
        if (phone->port == vanished.Port() || phone->port == vanishedToo.Port()) {
            EXPECT_EQ(phone->lastError, ConnectionError::Timeout);
            ++lost;
        }
    EXPECT_EQ(lost, 2);
    EXPECT_TRUE(waiting->IsClientConnected());
    std::vector<std::vector<uint8_t>> all(pressed.begin(), pressed.end());
    for (const auto& [port, presses] : received) {
        EXPECT_GT(presses.size(), 100u);
        const auto same = std::find(all.begin(), all.end(), presses);
        EXPECT_NE(same, all.end()) << "presses are missing or out of order";
        if (same != all.end())
            all.erase(same);
    }
    EXPECT_TRUE(all.empty());
    Destroy(waiting->object);
    Destroy(television->object);
    Frame::Run();
}
