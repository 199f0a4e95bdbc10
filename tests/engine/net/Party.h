#pragma once
#include "engine/net/NetworkManager.h"
#include <chrono>
#include <thread>

// A television and phones in one program that communicate through the real network.
namespace party {
using namespace engine;

inline constexpr int16_t Press = 25406;

struct Number : NetworkMessage {
    int32_t value = 0;
    std::vector<uint8_t> ballast;

    Number(int32_t value = 0, size_t ballast = 0) : value(value), ballast(ballast) {}
    void Serialize(NetworkWriter& writer) const override
    {
        writer.Int(value);
        writer.Bytes(ballast);
    }
    void Deserialize(NetworkReader& reader) override
    {
        value = reader.Int();
        ballast = reader.Bytes();
    }
};

inline double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
inline void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

// Delivers messages every millisecond until `isTrue` returns true. Returns false if that takes longer than `seconds`.
template<class F>
bool Until(F isTrue, double seconds = 5)
{
    for (const double end = Now() + seconds; !isTrue();) {
        if (Now() > end)
            return false;
        NetworkManager::Deliver();
        Sleep(.001);
    }
    return true;
}
inline void Wait(double seconds)
{
    Until([] { return false; }, seconds);
}

struct Television : NetworkManager {
    std::vector<ConnectionPtr> phones; // in the order in which they connected
    std::vector<std::string> calls;    // "made 1", "lost 1"
    std::map<ConnectionPtr, std::vector<int32_t>> presses;
    std::function<void(ConnectionPtr)> whenMade, whenLost;
    std::function<void(ConnectionPtr, int32_t)> whenPressed;

    int NumberOf(const ConnectionPtr& phone) const { return std::find(phones.begin(), phones.end(), phone) - phones.begin() + 1; }

    void OnServerConnect(ConnectionPtr phone) override
    {
        phones.push_back(phone);
        calls.push_back("made " + std::to_string(phones.size()));
        phone->SetHandler(Press, [this, phone = phone.Get()](ReceivedMessage& message) {
            Number number;
            number.Deserialize(message.reader);
            const ConnectionPtr found = *std::find_if(phones.begin(), phones.end(), [&](auto& p) { return p.Get() == phone; });
            presses[found].push_back(number.value);
            if (whenPressed)
                whenPressed(found, number.value);
        });
        if (whenMade)
            whenMade(phone);
    }
    void OnServerDisconnect(ConnectionPtr phone) override
    {
        calls.push_back("lost " + std::to_string(NumberOf(phone)));
        if (whenLost)
            whenLost(phone);
    }
};

struct Phone : NetworkManager {
    ConnectionPtr host;
    std::vector<std::string> calls;

    void OnClientConnect(ConnectionPtr) override { calls.push_back("made"); }
    void OnClientDisconnect(ConnectionPtr) override { calls.push_back("lost"); }
};

inline Ref<Television> NewTelevision()
{
    Ref<Television> television = New<SceneObject>("Television")->Add<Television>();
    television->networkPort = 0;
    if (!television->StartServer())
        throw Error("no server");
    return television;
}

// Addresses by which a phone can join: as a program, and as a browser. The second one needs a Page.
inline constexpr const char* transports[] = {"127.0.0.1", "ws://127.0.0.1"};

inline Ref<Phone> NewPhone(int port, const char* transport = transports[0])
{
    Ref<Phone> phone = New<SceneObject>("Phone")->Add<Phone>();
    phone->networkAddress = transport;
    phone->networkPort = port;
    phone->host = phone->StartClient();
    return phone;
}
inline Ref<Phone> NewPhone(const Ref<Television>& television, const char* transport = transports[0])
{
    return NewPhone(television->networkPort, transport);
}
}
