#pragma once
#include "game/net/GubboClientState.h"
#include "game/net/MyNetworkManager.h"
#include "tests/engine/net/Guest.h"

// A phone as others might write it: exchanges network messages without our own phone's code.
struct ForeignPhone : NetworkManager {
    ConnectionPtr host;
    std::vector<MyNetworkManager::PlayerDataMessage> records;
    std::vector<std::string> changes; // received client states: "whole" or "part"
    GubboClientState state;
    int stars = 0;
    bool wasDismissed = false;

    void Join(int port)
    {
        networkAddress = "127.0.0.1";
        networkPort = port;
        host = StartClient();
        wasDismissed = false;
        host->SetHandler(25501, [this](ReceivedMessage& message) {
            records.emplace_back();
            records.back().Deserialize(message.reader);
        });
        host->SetHandler(25405, [this](ReceivedMessage& message) {
            state.Deserialize(message.reader);
            message.reader.Rewind();
            changes.push_back(message.reader.PlainByte() == 0 && message.reader.Left() > 30 ? "whole" : "part");
        });
        host->SetHandler(25412, [this](ReceivedMessage& message) {
            StarGainedMessage won;
            won.Deserialize(message.reader);
            stars += won.StarGained;
        });
    }
    void Introduce(const std::string& guid)
    {
        MyNetworkManager::PlayerIntroductionMessage message;
        message.Guid = guid;
        message.ClientBuildNumber = 7;
        host->Send(25500, message);
    }
    template<class M>
    void Send(int16_t type, const std::function<void(M&)>& fill)
    {
        M message;
        fill(message);
        host->Send(type, message);
    }
    void OnClientDisconnect(ConnectionPtr) override { wasDismissed = true; }
};

// A phone that has another address from the host's point of view.
struct PhoneElsewhere : party::Guest {
    using Guest::Guest;

    template<class M>
    void Send(int16_t type, const M& message)
    {
        NetworkWriter payload;
        message.Serialize(payload);
        std::vector<uint8_t> frame = payload.Take();
        const size_t size = frame.size();
        const int header[] = {static_cast<int>(size), static_cast<int>(size >> 8), type, type >> 8};
        frame.insert(frame.begin(), std::begin(header), std::end(header));
        Guest::Send(frame);
    }
    void Introduce(const std::string& guid, const std::string& secret = {})
    {
        MyNetworkManager::PlayerIntroductionMessage message;
        message.Guid = guid;
        message.Secret = secret;
        Send(25500, message);
    }
};
