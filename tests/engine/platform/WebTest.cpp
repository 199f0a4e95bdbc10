#include "../core/Fixture.h"
#include "engine/platform/Http.h"
#include <arpa/inet.h>
#include <thread>
#include <unistd.h>

using namespace engine;

namespace {
// Answers one request after the other with the given texts, and keeps what it was sent.
class Server {
public:
    explicit Server(std::vector<std::string> answers) : m_Socket(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        bind(m_Socket, reinterpret_cast<sockaddr*>(&address), length);
        getsockname(m_Socket, reinterpret_cast<sockaddr*>(&address), &length);
        listen(m_Socket, 5);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/games";
        m_Thread = std::thread([this, answers = std::move(answers)] {
            for (const std::string& answer : answers) {
                const int guest = accept(m_Socket, nullptr, nullptr);
                if (guest < 0)
                    return;
                char buffer[65536];
                std::string request;
                while (request.find("\r\n\r\n") == request.npos || request.size() < request.find("\r\n\r\n") + 4 + BodyLength(request)) {
                    const ssize_t count = read(guest, buffer, sizeof buffer);
                    if (count <= 0)
                        break;
                    request.append(buffer, count);
                }
                requests.push_back(request);
                for (size_t at = 0; at < answer.size();) {
                    const ssize_t count = send(guest, answer.data() + at, answer.size() - at, MSG_NOSIGNAL);
                    if (count <= 0)
                        break;
                    at += count;
                }
                close(guest);
            }
        });
    }
    ~Server()
    {
        shutdown(m_Socket, SHUT_RDWR);
        close(m_Socket);
        m_Thread.join();
    }
    std::string url;
    std::vector<std::string> requests;

private:
    static size_t BodyLength(const std::string& request)
    {
        const size_t at = request.find("Content-Length: ");
        return at == request.npos ? 0 : std::atoi(request.c_str() + at + 16);
    }
    int m_Socket;
    std::thread m_Thread;
};

struct Web : CoreTest {
    HttpAnswer Ask(HttpRequest request)
    {
        const HttpCall call = Send(std::move(request), [](const HttpAnswer&) { heard += 'a'; });
        const double end = Time::Precise() + 20;
        while (call.IsActive() && Time::Precise() < end) {
            usleep(2000);
            Run();
        }
        return call.Answer();
    }
};
}

TEST_F(Web, AnswersAreWhatTheServerSays)
{
    const std::string large(3 << 20, 'x');
    Server server({"HTTP/1.1 302 Found\r\nLocation: https://elsewhere/\r\nContent-Length: 0\r\n\r\n",
                   "HTTP/1.1 201 Created Indeed\r\nContent-Length: 0\r\n\r\n",
                   "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(large.size()) + "\r\n\r\n" + large, ""});
    EXPECT_EQ(Ask({.url = server.url}).status, 302); // a redirect is an answer
    const HttpAnswer created = Ask({.method = "POST", .url = server.url, .headers = {"X-Schema: v1.0"}, .body = "{}"});
    EXPECT_EQ(created.status, 201);
    EXPECT_EQ(created.reason, "Created Indeed");
    EXPECT_NE(server.requests[1].find("X-Schema: v1.0"), std::string::npos);
    EXPECT_TRUE(server.requests[1].ends_with("{}"));
    EXPECT_EQ(Ask({.url = server.url}).error, "the answer is too large");
    const HttpAnswer none = Ask({.url = server.url});
    EXPECT_EQ(none.status, 0);
    EXPECT_NE(none.error, "");
    EXPECT_EQ(Heard(), "aaaa");
}

TEST_F(Web, OnlyHttpsLeavesThisMachine)
{
    EXPECT_EQ(Ask({.url = "http://example.com/"}).error, "only https is sent over the network");
    EXPECT_EQ(Ask({.url = "file:///etc/passwd"}).error, "only https is sent over the network");
}

TEST_F(Web, EndsAtOnceWhenTheProgramDoes)
{
    const int listener = socket(AF_INET, SOCK_STREAM, 0); // takes the call and says nothing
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
