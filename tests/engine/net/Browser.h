#pragma once
#include "engine/data/Files.h"
#include "Party.h"
#include <arpa/inet.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/socket.h>
#include <unistd.h>

namespace party {
// While this exists, the television has a web page. Without a page, it serves nothing to browsers.
class Page {
public:
    Page() : m_Folder(std::filesystem::temp_directory_path() / ("party-page-" + std::to_string(getpid())))
    {
        std::filesystem::create_directories(m_Folder / "page");
        Write("page/index.html.gz", "the page");
        Write("page/play.js.gz", std::string(3 << 20, 'x')); // no real gzip data: files are sent as they are
        Write("secret.txt", "nobody's business");
        m_Before = Files::SetContent(m_Folder);
    }
    ~Page()
    {
        Files::SetContent(m_Before);
        std::filesystem::remove_all(m_Folder);
    }
    Page(const Page&) = delete;

    // Replaces the file as a whole, as the build does. An empty text removes it.
    void Write(const char* file, const std::string& text)
    {
        std::filesystem::remove(m_Folder / file);
        if (!text.empty())
            std::ofstream(m_Folder / file) << text;
    }

private:
    std::filesystem::path m_Folder;
    std::string m_Before;
};

// A browser that can send anything: it writes HTTP and WebSocket data by hand, without our own classes.
class Browser {
public:
    explicit Browser(int port, const char* from = "127.0.0.1") : m_Socket(socket(AF_INET, SOCK_STREAM, 0)), m_Port(port)
    {
        const sockaddr_in own{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {inet_addr(from)}};
        bind(m_Socket, reinterpret_cast<const sockaddr*>(&own), sizeof own);
        const sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
        connect(m_Socket, reinterpret_cast<const sockaddr*>(&to), sizeof to);
        fcntl(m_Socket, F_SETFL, O_NONBLOCK);
    }
    // Joins in the same way as our own page for phones.
    static Browser Joining(int port, const char* from = "127.0.0.1")
    {
        Browser browser(port, from);
        browser.AskToJoin(browser.Host(), "http://" + browser.Host());
        return browser;
    }
    Browser(Browser&& other) : m_Socket(std::exchange(other.m_Socket, -1)), m_Port(other.m_Port) {}
    ~Browser() { close(m_Socket); }

    int Port() const
    {
        sockaddr_in own;
        socklen_t size = sizeof own;
        getsockname(m_Socket, reinterpret_cast<sockaddr*>(&own), &size);
        return ntohs(own.sin_port);
    }
    std::string Host() const { return "127.0.0.1:" + std::to_string(m_Port); }
    void Say(std::string_view text)
    {
        for (const double end = Now() + 2; !text.empty() && Now() < end;)
            if (const ssize_t sent = send(m_Socket, text.data(), text.size(), MSG_NOSIGNAL); sent > 0)
                text.remove_prefix(sent);
            else if (errno != EAGAIN)
                return;
    }
    void AskToJoin(const std::string& host, const std::string& origin)
    {
        Say("GET / HTTP/1.1\r\nHost: " + host + "\r\nOrigin: " + origin +
            "\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: 13\r\n"
            "Sec-WebSocket-Key: MDEyMzQ1Njc4OWFiY2RlZg==\r\nSec-WebSocket-Protocol: party\r\n\r\n");
    }
    // Requests an address and returns all data that arrives until the host closes the connection or a timeout ends.
    std::string Ask(const std::string& address)
    {
        Say("GET " + address + " HTTP/1.1\r\nHost: " + Host() + "\r\nConnection: close\r\n\r\n");
        Until([&] {
            Serve();
            return wasDismissed;
        });
        return received;
    }

    void Serve()
    {
        char buffer[65536];
        ssize_t count;
        while ((count = recv(m_Socket, buffer, sizeof buffer, 0)) > 0)
            received.append(buffer, count);
        wasDismissed = wasDismissed || count == 0 || errno != EAGAIN;
    }
    bool IsConnected() const { return received.starts_with("HTTP/1.1 101"); }
    void Send(const std::vector<uint8_t>& packet)
    {
        std::string frame("\x82", 1); // a complete binary message, masked with zeros
        const size_t size = packet.size();
        const int lengthBytes = size < 126 ? 0 : size < 65536 ? 2 : 8;
        frame += static_cast<char>(0x80 | (lengthBytes == 0 ? size : lengthBytes == 2 ? 126 : 127));
        for (int i = lengthBytes; i-- > 0;)
            frame += static_cast<char>(size >> (8 * i));
        frame.append(4, 0);
        Say(frame.append(packet.begin(), packet.end()));
    }

    std::string received;
    bool wasDismissed = false;

private:
    int m_Socket;
    int m_Port;
};
}
