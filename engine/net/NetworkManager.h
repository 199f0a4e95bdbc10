#pragma once
#include "Connection.h"
#include "engine/data/Registry.h"

namespace engine {
// Serves phones, or joins a host, and says who came and who went. The game's network manager derives from it.
class NetworkManager : public Component {
public:
    std::string networkAddress;        // phone: the host to join; host: its own address, filled by StartServer
    std::string bindAddress, hostName; // host: none = all networks; the name shown in the phones' list, none = the machine's
    int networkPort = 25100;           // host: 0 = any free one, filled by StartServer
    std::string pageAddress;           // host: what phones' browsers open to join; empty without a page for them. Filled by StartServer

    struct ConnectionConfig {
        int maxSentQueue = 512;    // unacknowledged messages that a connection may have
        int fragmentSize = 1300;   // bytes
        int connectTimeout = 1000; // milliseconds for each of …
        int maxConnectAttempts = 5;
        RECORD(maxSentQueue, fragmentSize, connectTimeout, maxConnectAttempts)
    } connectionConfig;

    bool StartServer(); // false when port or address are taken
    void StopServer();
    bool FollowAddress(); // true if phones now reach the host by another address than before, which is then filled in
    bool HasNetwork() const { return networkAddress != OnlyHere; } // host: by which phones can come
    bool IsServing() const { return !m_Server.links.empty(); }

    ConnectionPtr StartClient();               // still connecting when returned, so that handlers can be set; never gives up by itself
    void StopClient(bool goesForGood = false); // then the host need not expect it back
    bool IsClientConnected() const;
    bool HearsHost() const; // of late: hosts give a sign of life in each second

    static void StopAll(); // also while the program is torn down: whoever is on the line hears it

    // Hands over everything that arrived since the last call; what its handlers cause comes with the next one. Called by the frame only.
    static void Deliver();

    ~NetworkManager() override;

protected:
    // Of each connection that the host got, and of its loss, once and whoever ended it.
    virtual void OnServerConnect(ConnectionPtr connection) {}
    virtual void OnServerDisconnect(ConnectionPtr connection) {}
    // The second only for losses that the phone did not cause, and only without a handler for Connection::Disconnected.
    virtual void OnClientConnect(ConnectionPtr connection) {}
    virtual void OnClientDisconnect(ConnectionPtr connection) {}

private:
    friend class Connection;

    // The host's or the phone's half: links of several kinds, and the connections that they carry.
    struct Side {
        std::vector<std::unique_ptr<Link>> links;
        std::map<const Line*, ConnectionPtr> connections;
        int run = 0; // rises when it stops: what arrived before is no longer delivered
        void Stop();
    };

    void Handle(bool isHosts, Link::Event& event);
    void Forget(Connection& connection); // it was ended from this side

    Side m_Server, m_Client;
    std::vector<ConnectionPtr> m_Losses; // caused by the host, to be told with the next Deliver

    CLASS(NetworkManager, Component, bindAddress, hostName, networkPort, connectionConfig)
};
}
