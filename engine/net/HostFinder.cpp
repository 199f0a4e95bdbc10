#include "HostFinder.h"
#include "Messages.h"
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <unistd.h>

namespace engine {
namespace {
constexpr float AskEvery = .25f;   // seconds
constexpr float WaitForOthers = 1; // seconds after the first answer
constexpr float GiveUp = 8;        // seconds; the television may start at the same time as the phones, and take longer

struct Search {
    int socket = -1;
    int port = 0;
    Callback<void(std::vector<HostFinder::Host>)> found;
    double nextQuestion = 0, end = 0;
    std::map<std::string, HostFinder::Host> hosts; // by the host's id, since a host may answer over two networks

    Search(int port, Callback<void(std::vector<HostFinder::Host>)> found)
        : socket(::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)),
          port(port),
          found(std::move(found)),
          end(Time::real + GiveUp)
    {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_BROADCAST, &yes, sizeof yes);
    }
    ~Search() { close(socket); }

    void Ask(in_addr_t address) const
    {
        static constexpr std::string_view question = "PARTY?";
        const sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {address}};
        // Ignore errors: if one network is down, the others must still be searched.
        sendto(socket, question.data(), question.size(), MSG_NOSIGNAL, reinterpret_cast<const sockaddr*>(&to), sizeof to);
    }
    void AskAll() const;
    void Listen();
};
std::unique_ptr<Search> search;

// Sends to each network's own broadcast address, because the general one only reaches a single network.
void Search::AskAll() const
{
    Ask(htonl(INADDR_LOOPBACK));
    Ask(htonl(INADDR_BROADCAST));
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0)
        return;
    for (ifaddrs* at = all; at; at = at->ifa_next)
        if (at->ifa_addr && at->ifa_addr->sa_family == AF_INET && (at->ifa_flags & IFF_BROADCAST) && at->ifa_broadaddr)
            Ask(reinterpret_cast<sockaddr_in*>(at->ifa_broadaddr)->sin_addr.s_addr);
    freeifaddrs(all);
}

// Limits a name to 32 visible characters, because any device may answer.
std::string Presentable(std::string_view name)
{
    std::string result;
    int letters = 0;
    for (size_t i = 0; i < name.size() && IsUtf8(name);) {
        const uint8_t first = name[i];
        const size_t length = first < 0x80 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4;
        const std::string_view letter = name.substr(i, length);
        i += length;
        const bool isControl = first < 0x20 || first == 0x7f || (first == 0xc2 && static_cast<uint8_t>(letter[1]) < 0xa0);
        if (!isControl && letters++ < 32)
            result += letter;
    }
    return result;
}

void Search::Listen()
{
    static constexpr std::string_view start = "PARTY! ";
    char buffer[512];
    sockaddr_in from{};
    for (int i = 0; i < 100; ++i) {
        socklen_t size = sizeof from;
        const ssize_t length = recvfrom(socket, buffer, sizeof buffer, 0, reinterpret_cast<sockaddr*>(&from), &size);
        if (length < 0)
            return;
        const std::string_view answer(buffer, length);
        if (!answer.starts_with(start) || answer.size() < start.size() + 9 || answer[start.size() + 8] != ' ')
            continue;
        char address[INET_ADDRSTRLEN] = "";
        inet_ntop(AF_INET, &from.sin_addr, address, sizeof address);
        if (hosts.empty())
            end = Time::real + WaitForOthers;
        std::string name = Presentable(answer.substr(start.size() + 9));
        if (name.find_first_not_of(' ') == name.npos)
            name = address;
        hosts.try_emplace(std::string(answer.substr(start.size(), 8)), HostFinder::Host{name, address});
    }
}
}

bool HostFinder::Start(int port, Callback<void(std::vector<Host>)> found)
{
    if (search)
        return false;
    search = std::make_unique<Search>(port, std::move(found));
    return true;
}

bool HostFinder::Cancel() { return std::exchange(search, nullptr) != nullptr; }

void HostFinder::Update()
{
    if (!search)
        return;
    search->Listen();
    if (Time::real < search->end) {
        if (Time::real >= search->nextQuestion) {
            search->nextQuestion = Time::real + AskEvery;
            search->AskAll();
        }
        return;
    }
    const std::unique_ptr<Search> done = std::move(search); // the callback may start the next search
    std::vector<Host> hosts;
    for (auto& [number, host] : done->hosts)
        hosts.push_back(std::move(host));
    std::sort(hosts.begin(), hosts.end(), [](const Host& a, const Host& b) { return a.name < b.name; });
    Guard(nullptr, "HostFinder", [&] { done->found(std::move(hosts)); });
}
}
