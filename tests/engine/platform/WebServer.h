#pragma once
#include <arpa/inet.h>
#include <string>
#include <thread>
#include <unistd.h>
#include <vector>

// Answers requests one after the other with the given texts, and stores what it received.
class WebServer {
public:
    explicit WebServer(std::vector<std::string> answers) : m_Socket(socket(AF_INET, SOCK_STREAM, 0))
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
    ~WebServer()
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
