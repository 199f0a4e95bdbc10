#include "Browser.h"
#include "engine/net/HostFinder.h"
#include "engine/net/PhonePage.h"
#include "Guest.h"
#include <gtest/gtest.h>

using namespace party;
using Calls = std::vector<std::string>;

namespace {
// Who closes the connection, and which calls both sides get.
struct Disconnection {
    const char* name;
    std::function<void(Television&, Phone&)> end;
    Calls phone;
    ConnectionError error = ConnectionError::Closed; // as the host sees it
};

const Disconnection disconnections[] = {
    {"host disconnects", [](Television& t, Phone&) { t.phones[0]->Disconnect(); }, {"made", "lost"}},
    {"phone stops its client", [](Television&, Phone& p) { p.StopClient(); }, {"made"}},
    {"phone leaves for good", [](Television&, Phone& p) { p.StopClient(true); }, {"made"}, ConnectionError::Left},
    {"phone disconnects", [](Television&, Phone& p) { p.host->Disconnect(); }, {"made"}},
    {"both disconnect at once",
     [](Television& t, Phone& p) {
         t.phones[0]->Disconnect();
         p.host->Disconnect();
     },
     {"made"}},
    {"host disconnects in a handler",
     [](Television& t, Phone& p) {
         t.whenPressed = [&t](ConnectionPtr phone, int32_t) {
             phone->Disconnect();
             EXPECT_FALSE(phone->IsConnected());
             EXPECT_EQ(t.calls, Calls{"made 1"}) << "the loss must be reported by the next Deliver, not immediately";
         };
         p.host->Send(Press, Number(1));
         p.host->Send(Press, Number(2));
     },
     {"made", "lost"}},
    {"server stops", [](Television& t, Phone&) { t.StopServer(); }, {"made", "lost"}},
    {"server restarts in a handler",
     [](Television& t, Phone& p) {
         t.whenPressed = [&t](ConnectionPtr, int32_t) {
             t.StopServer();
             EXPECT_TRUE(t.StartServer());
         };
         p.host->Send(Press, Number(1));
         p.host->Send(Press, Number(2));
     },
     {"made", "lost"}},
    {"phone leaves in a handler",
     [](Television& t, Phone& p) {
         p.host->SetHandler(Press, [&p](ReceivedMessage&) {
             p.calls.push_back("message");
             p.StopClient();
         });
         t.phones[0]->Send(Press, Number(1));
         t.phones[0]->Send(Press, Number(2));
     },
     {"made", "message"}},
    {"phone handles the disconnect message",
     [](Television& t, Phone& p) {
         p.host->SetHandler(Connection::Disconnected, [&p](ReceivedMessage& m) {
             EXPECT_FALSE(m.connection.IsConnected());
             p.calls.push_back("notified");
         });
         t.phones[0]->Disconnect();
     },
     {"made", "notified"}},
    {"host's send queue is full",
     [](Television& t, Phone&) {
         t.connectionConfig.maxSentQueue = 20;
         for (int i = 0; i < 100000 && t.phones[0]->IsConnected(); ++i) // faster than anybody can acknowledge
             if (!t.phones[0]->Send(Press, Number(i)))
                 EXPECT_FALSE(t.phones[0]->IsConnected());
     },
     {"made", "lost"},
     ConnectionError::QueueFull},
};
}

// Runs the same tests over both transports.
struct NetworkPartyBy : testing::TestWithParam<const char*> {
    Page page;
};
INSTANTIATE_TEST_SUITE_P(Transports, NetworkPartyBy, testing::ValuesIn(transports),
                         [](auto& transport) { return transport.index ? "Browser" : "Program"; });

TEST_P(NetworkPartyBy, LostConnectionIsReportedOnce)
{
    for (const Disconnection& disconnection : disconnections) {
        SCOPED_TRACE(disconnection.name);
        Ref<Television> television = NewTelevision();
        Ref<Phone> phone = NewPhone(television, GetParam());
        ASSERT_TRUE(Until([&] { return phone->IsClientConnected() && television->phones.size() == 1; }));

        disconnection.end(*television, *phone);
        Until([&] { return television->calls.size() == 2 && phone->calls == disconnection.phone; });
        Wait(.05);
        EXPECT_EQ(television->calls, (Calls{"made 1", "lost 1"}));
        EXPECT_EQ(phone->calls, disconnection.phone);
        EXPECT_EQ(television->phones[0]->lastError, disconnection.error);
        EXPECT_LE(television->presses[television->phones[0]].size(), 1u) << "a closed connection must deliver nothing more";
        EXPECT_FALSE(phone->IsClientConnected());

        // The same phone connects again. If the server has stopped, it first starts again on the same port.
        if (!television->IsServing())
            ASSERT_TRUE(television->StartServer());
        phone->host = phone->StartClient();
        EXPECT_TRUE(Until([&] { return phone->IsClientConnected() && television->phones.size() == 2; }, 1));
        Destroy(phone->object);
        Destroy(television->object);
        Frame::Run();
    }
}

TEST_P(NetworkPartyBy, MessagesSentBeforeDisconnectArrive)
{
    Ref<Television> television = NewTelevision();
    Ref<Phone> phone = NewPhone(television, GetParam());
    ASSERT_TRUE(Until([&] { return phone->IsClientConnected(); }));
    std::vector<int32_t> sent;
    for (int i = 0; i < 20; ++i) {
        EXPECT_TRUE(phone->host->Send(Press, Number(i, i == 5 ? 60000 : 0))); // a large photo between the presses
        sent.push_back(i);
    }
    phone->StopClient();
    EXPECT_TRUE(Until([&] { return television->calls.size() == 2; }));
    EXPECT_EQ(television->presses[television->phones.at(0)], sent);
    Destroy(phone->object);
    Destroy(television->object);
    Frame::Run();
}

TEST(NetworkParty, ServerDoesNotStartOnTakenPortOrForeignAddress)
{
    Ref<Television> television = NewTelevision();
    Ref<Television> second = New<SceneObject>("Second")->Add<Television>();
    second->networkPort = television->networkPort;
    EXPECT_FALSE(second->StartServer());
    second->networkPort = 0;
    second->bindAddress = "203.0.113.7"; // not an address of this machine
    EXPECT_FALSE(second->StartServer());
    second->bindAddress = "127.0.0.1";
    EXPECT_TRUE(second->StartServer());
    EXPECT_EQ(second->networkAddress, "127.0.0.1");
    Destroy(second->object);
    Destroy(television->object);
    Frame::Run();
}

TEST_P(NetworkPartyBy, TooLongMessagesAreNotSent)
{
    Ref<Television> television = NewTelevision();
    Ref<Phone> phone = NewPhone(television, GetParam());
    ASSERT_TRUE(Until([&] { return phone->IsClientConnected(); }));
    EXPECT_FALSE(phone->host->Send(Press, Number(1, 65536)));
    EXPECT_FALSE(phone->host->Send(Press, Number(1, 65533))); // too long together with the message's other fields
    EXPECT_TRUE(phone->host->Send(Press, Number(2, 65532)));
    EXPECT_TRUE(Until([&] { return !television->presses.empty(); }));
    EXPECT_EQ(television->presses.begin()->second, std::vector<int32_t>{2});
    Destroy(phone->object);
    Destroy(television->object);
    Frame::Run();
}

TEST(NetworkParty, PhonesFindTelevision)
{
    Ref<Television> television = New<SceneObject>("Television")->Add<Television>();
    television->networkPort = 0;
    television->hostName = "Grandma's\n television, the big one in the garden room";
    ASSERT_TRUE(television->StartServer());

    int reports = 0;
    std::vector<HostFinder::Host> hosts;
    const auto found = [&](std::vector<HostFinder::Host> all) {
        hosts = all;
        ++reports;
    };
    double now = 0;
    Time::SetSource([&] { return now; });
    const auto search = [&](double seconds) {
        for (const double end = now + seconds; now < end; now += .05) {
            Frame::Run();
            Sleep(.002);
        }
    };
    EXPECT_TRUE(HostFinder::Start(television->networkPort, found));
    EXPECT_FALSE(HostFinder::Start(television->networkPort, found));
    search(2);
    EXPECT_EQ(reports, 1);
    ASSERT_EQ(hosts.size(), 1u);
    EXPECT_EQ(hosts[0].name, "Grandma's television, the big on");

    EXPECT_TRUE(HostFinder::Start(television->networkPort, found));
    EXPECT_TRUE(HostFinder::Cancel());
    EXPECT_FALSE(HostFinder::Cancel());
    const int port = television->networkPort;
    television->StopServer(); // only a running server can be found
    EXPECT_TRUE(HostFinder::Start(port, found));
    search(7.5);
    EXPECT_EQ(reports, 1);
    search(1);
    EXPECT_EQ(reports, 2);
    EXPECT_TRUE(hosts.empty());
    Time::SetSource({});
    Destroy(television->object);
    Frame::Run();
}

// Phone clients written by others depend on every byte, over either transport.
TEST(NetworkParty, MessagesHaveSameBytesOverBothTransports)
{
    struct Vibration : NetworkMessage {
        void Serialize(NetworkWriter& writer) const override
        {
            writer.Longs(std::vector<int64_t>{100, 300});
            writer.PlainInt(6);
        }
    };
    const std::vector<uint8_t> button{1, 0, 0x3e, 0x63, 8}, vibration{9, 0, 0x38, 0x63, 2, 0, 100, 0xf1, 0x3c, 6, 0, 0, 0};
    const Page page;
    Ref<Television> television = NewTelevision();
    std::vector<int> buttons;
    television->whenMade = [&](ConnectionPtr phone) {
        phone->SetHandler(Press, [&](ReceivedMessage& message) {
            buttons.push_back(message.reader.Byte());
            EXPECT_TRUE(message.reader.IsAtEnd());
            message.connection.Send(25400, Vibration());
        });
    };
    Guest program(television->networkPort);
    Browser browser = Browser::Joining(television->networkPort);
    EXPECT_TRUE(Until([&] {
        program.Serve();
        browser.Serve();
        return program.IsConnected() && browser.IsConnected();
    }));
    program.Send(button);
    browser.Send(button);
    const std::string asMessage = std::string("\x82\x0d", 2) + std::string(vibration.begin(), vibration.end());
    EXPECT_TRUE(Until([&] {
        program.Serve();
        browser.Serve();
        return !program.received.empty() && browser.received.find(asMessage) != std::string::npos;
    }));
    EXPECT_EQ(program.received, (std::vector<std::vector<uint8_t>>{vibration}));
    EXPECT_EQ(buttons, (std::vector{8, 8}));
    Destroy(television->object);
    Frame::Run();
}

// The page is built while the television runs, and built again for the next television.
TEST(NetworkParty, PageIsServedOnlyAfterItIsComplete)
{
    Page page;
    page.Write("page.making", "37");
    const Ref<Television> television = NewTelevision();
    const auto get = [&](const char* address) { return Browser(television->networkPort).Ask(address); };
    EXPECT_EQ(PhonePage::Progress(), 37);
    EXPECT_TRUE(get("/").starts_with("HTTP/1.1 503"));
    EXPECT_FALSE(television->UpdateAddress());
    EXPECT_EQ(television->pageAddress, "");

    page.Write("page.making", "stopped");
    EXPECT_EQ(PhonePage::Progress(), std::nullopt);
    EXPECT_FALSE(PhonePage::LacksInternet());
    EXPECT_TRUE(get("/").starts_with("HTTP/1.1 503"));
    page.Write("page.making", "offline");
    EXPECT_EQ(PhonePage::Progress(), std::nullopt);
    EXPECT_TRUE(PhonePage::LacksInternet());

    page.Write("page.making", "");
    EXPECT_TRUE(television->UpdateAddress());
    EXPECT_EQ(television->pageAddress, television->networkAddress + ":" + std::to_string(television->networkPort));
    Wait(.1);

    page.Write("page.making", "0");
    page.Write("page/index.html.gz", "the page of another game");
    EXPECT_TRUE(get("/").ends_with("the page")) << "phones must get the page that fits this television";
    EXPECT_FALSE(television->UpdateAddress());
    Destroy(television->object);
    Frame::Run();
}
