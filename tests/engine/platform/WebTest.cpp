#include "../core/Fixture.h"
#include "engine/platform/Http.h"
#include "WebServer.h"

using namespace engine;

namespace {
struct Web : CoreTest {
    HttpResponse Ask(HttpRequest request)
    {
        const HttpCall call = Send(std::move(request), [](const HttpResponse&) { heard += 'a'; });
        const double end = Time::Precise() + 20;
        while (call.IsActive() && Time::Precise() < end) {
            usleep(2000);
            Run();
        }
        return call.Response();
    }
};
}

TEST_F(Web, ResponseReportsServersStatusAndErrors)
{
    const std::string large(3 << 20, 'x');
    WebServer server({"HTTP/1.1 302 Found\r\nLocation: https://elsewhere/\r\nContent-Length: 0\r\n\r\n",
                      "HTTP/1.1 201 Created Indeed\r\nContent-Length: 0\r\n\r\n",
                      "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(large.size()) + "\r\n\r\n" + large, ""});
    EXPECT_EQ(Ask({.url = server.url}).status, 302); // redirects are returned, not followed
    const HttpResponse created = Ask({.method = "POST", .url = server.url, .headers = {"X-Schema: v1.0"}, .body = "{}"});
    EXPECT_EQ(created.status, 201);
    EXPECT_EQ(created.reason, "Created Indeed");
    EXPECT_NE(server.requests[1].find("X-Schema: v1.0"), std::string::npos);
    EXPECT_TRUE(server.requests[1].ends_with("{}"));
    EXPECT_EQ(Ask({.url = server.url}).error, "the response is too large");
    const HttpResponse none = Ask({.url = server.url});
    EXPECT_EQ(none.status, 0);
    EXPECT_NE(none.error, "");
    EXPECT_EQ(Heard(), "aaaa");
}

TEST_F(Web, OnlyHttpsLeavesThisMachine)
{
    EXPECT_EQ(Ask({.url = "http://example.com/"}).error, "only https is sent over the network");
    EXPECT_EQ(Ask({.url = "file:///etc/passwd"}).error, "only https is sent over the network");
}

TEST_F(Web, HttpStopDoesNotWaitForPendingRequests)
{
    const int listener = socket(AF_INET, SOCK_STREAM, 0); // accepts the connection and never answers
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    bind(listener, reinterpret_cast<sockaddr*>(&address), length);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    listen(listener, 5);
    const HttpCall call = Send({.url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/"});
    usleep(50000);
    const double start = Time::Precise();
    Http::Stop();
    EXPECT_LT(Time::Precise() - start, .5);
    EXPECT_TRUE(call.IsActive());
    close(listener);
}
