#include "NetworkManager.h"
#include "HostFinder.h"
#include "PhonePage.h"

namespace engine {
REGISTER(NetworkManager)

static std::vector<Ref<NetworkManager>> runningManagers;

NetworkManager::~NetworkManager()
{
    StopServer();
    StopClient(true);
}

static void AddRunningManager(NetworkManager& manager)
{
    if (!Contains(runningManagers, Ref(manager)))
        runningManagers.push_back(manager);
}

bool NetworkManager::StartServer()
{
    StopServer();
    LinkSettings settings{bindAddress, networkPort, hostName, connectionConfig.fragmentSize};
    m_Server.links = Listen(settings);
    if (m_Server.links.empty())
        return false;
    networkAddress = settings.address;
    networkPort = settings.port;
    pageAddress = settings.pageAddress;
    AddRunningManager(*this);
    return true;
}

bool NetworkManager::UpdateAddress()
{
    if (!IsServing())
        return false;
    const std::pair before(networkAddress, pageAddress);
    if (bindAddress.empty())
        networkAddress = OwnAddress();
    if (!pageAddress.empty() || PhonePage::Progress() == PhonePage::Complete)
        pageAddress = networkAddress + ":" + std::to_string(networkPort);
    if (before == std::pair(networkAddress, pageAddress))
        return false;
    for (const auto& link : m_Server.links)
        link->Wake(); // the phones' page may be complete now
    return true;
}

void NetworkManager::StopServer()
{
    for (auto& [endpoint, connection] : m_Server.connections) {
        connection->End(ConnectionError::Closed);
        m_Losses.push_back(connection);
    }
    m_Server.Stop();
}

ConnectionPtr NetworkManager::StartClient()
{
    StopClient();
    const LinkSettings settings{networkAddress, networkPort, {}, connectionConfig.fragmentSize};
    auto endpoint = std::make_shared<Endpoint>();
    endpoint->address = settings.address;
    endpoint->port = settings.port;
    std::unique_ptr<Link> link = Join(settings, endpoint);
    if (!link)
        throw Error("cannot open a socket to connect to the host");
    auto connection = ConnectionPtr::Make(*this, endpoint, *link, false);
    m_Client.connections[endpoint.get()] = connection;
    m_Client.links.push_back(std::move(link));
    AddRunningManager(*this);
    return connection;
}

void NetworkManager::StopClient(bool goesForGood)
{
    for (auto& [endpoint, connection] : m_Client.connections) {
        connection->m_Endpoint->goesForGood = goesForGood;
        connection->End(ConnectionError::Closed);
    }
    m_Client.Stop();
}

void NetworkManager::StopAll()
{
    for (const Ref<NetworkManager>& manager : runningManagers)
        if (manager) {
            manager->StopServer();
            manager->StopClient();
        }
}

void NetworkManager::Side::Stop()
{
    ++run;
    connections.clear();
    links.clear(); // also says goodbye to the other side
}

bool NetworkManager::IsClientConnected() const
{
    return std::any_of(m_Client.connections.begin(), m_Client.connections.end(), [](auto& entry) { return entry.second->IsConnected(); });
}

bool NetworkManager::IsHostResponding() const
{
    return std::any_of(m_Client.links.begin(), m_Client.links.end(), [](auto& link) { return link->IdleTime() < 1.5; });
}

void NetworkManager::Forget(Connection& connection)
{
    Side& side = connection.m_IsHosts ? m_Server : m_Client;
    const auto found = side.connections.find(connection.m_Endpoint.get());
    if (found == side.connections.end())
        return;
    if (connection.m_IsHosts)
        m_Losses.push_back(found->second);
    side.connections.erase(found);
}

void NetworkManager::Deliver()
{
    struct Batch {
        Ref<NetworkManager> manager;
        std::vector<ConnectionPtr> losses;
        std::vector<Link::Event> events[2];
        int runs[2];
    };
    HostFinder::Update();
    std::vector<Batch> batches;
    std::erase(runningManagers, nullptr);
    for (Ref<NetworkManager> manager : runningManagers) {
        Batch& batch = batches.emplace_back(manager, std::exchange(manager->m_Losses, {}));
        for (bool isHosts : {false, true}) {
            Side& side = isHosts ? manager->m_Server : manager->m_Client;
            batch.runs[isHosts] = side.run;
            for (auto& link : side.links)
                for (Link::Event& event : link->TakeEvents())
                    batch.events[isHosts].push_back(std::move(event));
        }
    }

    for (Batch& batch : batches) {
        for (const ConnectionPtr& connection : batch.losses)
            if (batch.manager)
                Guard(batch.manager.Get(), "OnServerDisconnect", [&] { batch.manager->OnServerDisconnect(connection); });
        for (bool isHosts : {false, true})
            for (Link::Event& event : batch.events[isHosts])
                if (batch.manager && batch.runs[isHosts] == (isHosts ? batch.manager->m_Server : batch.manager->m_Client).run)
                    batch.manager->Handle(isHosts, event);
    }
}

void NetworkManager::Handle(bool isHosts, Link::Event& event)
{
    Side& side = isHosts ? m_Server : m_Client;
    const auto found = side.connections.find(event.endpoint.get());
    ConnectionPtr connection = found == side.connections.end() ? nullptr : found->second;
    if (event.kind == Link::Event::Connected && isHosts)
        side.connections[event.endpoint.get()] = connection = ConnectionPtr::Make(*this, event.endpoint, *event.link, true);
    if (!connection)
        return; // this side has already closed the connection

    switch (event.kind) {
    case Link::Event::Connected:
        connection->m_IsConnected = true;
        if (isHosts)
            Guard(this, "OnServerConnect", [&] { OnServerConnect(connection); });
        else
            Guard(this, "OnClientConnect", [&] { OnClientConnect(connection); });
        break;
    case Link::Event::Received:
        connection->Receive(event.type, std::move(event.payload));
        break;
    case Link::Event::Lost:
        side.connections.erase(event.endpoint.get());
        connection->End(event.error);
        if (isHosts)
            Guard(this, "OnServerDisconnect", [&] { OnServerDisconnect(connection); });
        else if (connection->m_Handlers[Connection::Disconnected])
            connection->Receive(Connection::Disconnected, {});
        else
            Guard(this, "OnClientDisconnect", [&] { OnClientDisconnect(connection); });
        break;
    }
}
}
