#pragma once
#include "Connection.h"
#include "engine/data/Registry.h"

namespace engine {
// Serves phones or joins a host, and reports new and lost connections. The game's network manager derives from this class.
class NetworkManager : public Component {
public:
    std::string networkAddress; // phone: the host to join; host: its own address, filled in by StartServer
    // Host: the address to listen on (empty: all networks), and the name in the phones' list of hosts (empty: the machine's name).
    std::string bindAddress, hostName;
    int networkPort = 25100; // host: 0 = any free port, filled in by StartServer
    std::string pageAddress; // host: what phones open in a browser to join, filled in by StartServer; empty without a page

    struct ConnectionConfig {
        int maxSentQueue = 512;    // most unacknowledged messages per connection
        int fragmentSize = 1300;   // bytes
        int connectTimeout = 1000; // milliseconds for each attempt
        int maxConnectAttempts = 5;
        RECORD(maxSentQueue, fragmentSize, connectTimeout, maxConnectAttempts)
    } connectionConfig;

    bool StartServer(); // false when port or address are taken
    void StopServer();
    bool UpdateAddress(); // host: updates networkAddress and pageAddress; true if they have changed
    bool HasNetwork() const { return networkAddress != LoopbackAddress; } // host: phones can reach it through a network
    bool IsServing() const { return !m_Server.links.empty(); }

    ConnectionPtr StartClient(); // returned while still connecting, so that handlers can be set; retries until connected or stopped
    void StopClient(bool goesForGood = false); // true: tells the host that this phone will not reconnect
    bool IsClientConnected() const;
    bool IsHostResponding() const; // in the last 1.5 s: hosts send something at least every second

    static void StopAll(); // also during shutdown, so that the other sides are told

    // Delivers everything that arrived since the last call; what the handlers cause follows with the next one. Called only by Frame::Run.
    static void Deliver();

    ~NetworkManager() override;

protected:
    // Host: called once for each new connection, and once when it has ended, whichever side ended it.
    virtual void OnServerConnect(ConnectionPtr connection) {}
    virtual void OnServerDisconnect(ConnectionPtr connection) {}
    // Phone: OnClientDisconnect reports only losses that the phone did not cause, and only if Connection::Disconnected has no handler.
    virtual void OnClientConnect(ConnectionPtr connection) {}
    virtual void OnClientDisconnect(ConnectionPtr connection) {}

private:
    friend class Connection;

    // The state of the server or of the client: its links (UDP, WebSocket) and the connections over them.
    struct Side {
        std::vector<std::unique_ptr<Link>> links;
        std::map<const Endpoint*, ConnectionPtr> connections;
        int run = 0; // increases with every Stop: events from before are no longer delivered
        void Stop();
    };

    void Handle(bool isHosts, Link::Event& event);
    void Forget(Connection& connection); // removes a connection that this side has ended

    Side m_Server, m_Client;
    std::vector<ConnectionPtr> m_Losses; // connections ended by the host, to be reported by the next Deliver

    CLASS(NetworkManager, Component, bindAddress, hostName, networkPort, connectionConfig)
};
}
