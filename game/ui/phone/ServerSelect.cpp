#include "ServerSelect.h"
#include "engine/platform/Program.h"
#include "engine/ui/Layout.h"
#include "game/audio/AudioHelper.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/net/ClientPrefs.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/PersistantLoadUI.h"
#include "GubboClientUI.h"

REGISTER(ServerSelect, OnFirstRunExitPressed, SearchForGames, CustomSetupPressed, CustomIPConnectPressed, NotFoundRetryPressed,
         NotFoundHelpPressed, GoBackPressed, ShowStartPanel)

void ServerSelect::OnCreate()
{
    FocusableUI::OnCreate();
    Inject(gubboClientSceneContext, *object);
    if (const Ref<PersistantLoadUI> cover = PersistantLoadUI::Instance())
        cover->Hide();
    ShowPanel(ClientPrefs::Instance().HasRunOnce ? m_StartPanel : m_FirstRunPanel);
    Discovery::Instance()->Initialize(RididiEnvironment::BroadcastSKUs(), {this, &ServerSelect::OnDiscoveryInitalized});
}

void ServerSelect::OnEnable()
{
    FocusableUI::OnEnable();
    WindowFocusManager& windows = WindowFocusManager::Instance();
    windows.PushFocusBelow(this, {windows.CurrentWindowRoot()}); // the settings or the wardrobe may be open in front of it
}
void ServerSelect::OnDisable()
{
    if (!Frame::IsClosing()) {
        PushVisible(false);
        CancelCalls();
        Discovery::Instance()->CancelDiscovery(); // otherwise a television found later would be joined in the middle of a game
    }
    FocusableUI::OnDisable();
}

void ServerSelect::OnFirstFrame()
{
    const std::string last = ClientPrefs::Instance().LastServerIP;
    D::NetLog("Last IP:" + last);
    SetIPToJoin(last);
    if (Program::hostAddress.empty())
        return;
    // Started with a television's address: join it without asking. It may still be starting, so search afterwards if that fails.
    ExitIntro();
    ShouldSearchServersAfterConnectFail = true;
    SetIPToJoin(Program::hostAddress);
    if (!JoinIP(false))
        ShowServerNotFound();
}

void ServerSelect::ShowPanel(const Ref<SceneObject>& panel)
{
    m_PanelsBackButton->SetActive(panel != m_StartPanel && panel != m_FirstRunPanel && panel != m_NotFoundPanel);
    for (const Ref<SceneObject>& each : {m_FirstRunPanel, m_StartPanel, m_SearchingPanel, m_NotFoundPanel, m_CustomIPPanel,
                                         m_SelectionPanel, m_ConnectingPanel, m_FullPanel})
        each->SetActive(each == panel);
    CancelCalls();
    if (panel == m_SearchingPanel)
        StartDiscovery();
    else
        Discovery::Instance()->CancelDiscovery();
    if (panel == m_NotFoundPanel)
        CallLater(3, {this, &ServerSelect::StartDiscovery}); // reconnect automatically after a lost connection
    if (panel == m_FullPanel)
        // Try to reconnect several times per second: between two parties, the couch has free places for only two seconds.
        CallLater(.3f, [] { MyNetworkManager::Instance()->ForceReconnect(); });
}

void ServerSelect::ShowIPSetupPanel()
{
    object->SetActive(true);
    ShowPanel(m_CustomIPPanel);
}

void ServerSelect::ShowServerNotFound()
{
    ShowPanel(std::exchange(ShouldSearchServersAfterConnectFail, false) ? m_SearchingPanel : m_NotFoundPanel);
}

// Searching

void ServerSelect::OnDiscoveryInitalized(Discovery::InitializationResult result)
{
    D::CoreLog("Discovery initialized: " + std::string(EnumName(result)));
    m_DiscoveryInitialized |= result == Discovery::InitializationResult::SUCCESS;
}

void ServerSelect::StartDiscovery()
{
    if (!m_DiscoveryInitialized)
        D::CoreWarning("Discovery not yet initialized!");
    Discovery::Instance()->CancelDiscovery();
    Discovery::Instance()->StartDiscovery({this, &ServerSelect::DiscoveryFinished});
}

void ServerSelect::DiscoveryFinished(Discovery::NotificationType, std::vector<Discovery::ServerInfo> servers)
{
    // Any device may answer, and one that gives no address cannot be joined.
    std::erase_if(servers, [](const Discovery::ServerInfo& server) { return GetIPAddress(server.IP).empty(); });
    D::CoreLog("DiscoveryFinished :: Servers = : " + std::to_string(servers.size()));
    const auto last =
        std::find_if(servers.begin(), servers.end(), [](auto& server) { return server.IP == ClientPrefs::Instance().LastServerIP; });
    if (servers.empty())
        ShowPanel(m_NotFoundPanel);
    else if (m_NotFoundPanel->OwnActive() && last != servers.end()) {
        SetIPToJoin(last->IP);
        JoinIP(false);
    } else if (servers.size() == 1)
        Choose(servers[0].IP);
    else
        ShowSelectionPanel(std::move(servers));
}

void ServerSelect::ShowSelectionPanel(std::vector<Discovery::ServerInfo> servers)
{
    ShowPanel(m_SelectionPanel);
    for (SceneObject* row : m_SelectionPanelContent->Children())
        Destroy(row);
    std::stable_sort(servers.begin(), servers.end(), [](const auto& a, const auto& b) { return a.Name < b.Name; });
    for (const Discovery::ServerInfo& server : servers) {
        const Ref<SceneObject> row = Instantiate(buttonPrefab, m_SelectionPanelContent->transform());
        row->name = server.Name;
        row->GetOrAdd<LayoutElement>()->preferredHeight = m_ButtonPreferredHeight;
        const Ref<BriLocTextLocalizer> label = row->InChildren<BriLocTextLocalizer>();
        label->TMPText()->richText = false; // the name comes from an unknown device: don't interpret tags
        label->SetText(server.Name);
        row->Get<Button>()->onClick.Add([this, ip = server.IP] { Choose(ip); });
    }
}

// Joining

void ServerSelect::SetIPToJoin(const std::string& ip)
{
    m_DirectIPToJoin = ip;
    m_CustomIPInputField->SetText(ip);
}

void ServerSelect::Choose(const std::string& ip)
{
    SetIPToJoin(ip);
    JoinIP(true);
}

std::string ServerSelect::GetIPAddress(std::string_view ip)
{
    if (const std::string_view before = ip.substr(0, ip.rfind(':')); before.find('.') != before.npos)
        ip = before; // cut off the port, which televisions show for browsers
    std::string kept;
    std::copy_if(ip.begin(), ip.end(), std::back_inserter(kept), [](unsigned char c) { return std::isdigit(c) || c == '.'; });
    unsigned parts[4];
    char more;
    if (kept.size() > 15 || std::sscanf(kept.c_str(), "%u.%u.%u.%u%c", &parts[0], &parts[1], &parts[2], &parts[3], &more) != 4 ||
        std::any_of(std::begin(parts), std::end(parts), [](unsigned part) { return part > 255; }))
        return "";
    return Format("{0}.{1}.{2}.{3}", parts[0], parts[1], parts[2], parts[3]);
}

void ServerSelect::SaveIP(const std::string& ip)
{
    ClientPrefs::Instance().LastServerIP = ip;
    ClientPrefs::Instance().Save();
}

bool ServerSelect::JoinIP(bool playSound)
{
    const std::string address = GetIPAddress(m_DirectIPToJoin);
    if (address.empty()) {
        D::NetErrorFormat("Failed to parse ip address '{0}'", m_DirectIPToJoin);
        return false;
    }
    m_CustomIPInputField->SetText(address);
    if (playSound)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_BUTTON_PRESS);
    D::NetLog("Saving IP:" + address);
    SaveIP(address);
    ShowPanel(m_ConnectingPanel);
    D::NetLog("Connecting to " + address);
    MyNetworkManager::Instance()->BeginClient(address);
    return true;
}

// Buttons

void ServerSelect::ExitIntro()
{
    if (!std::exchange(ClientPrefs::Instance().HasRunOnce, true))
        ClientPrefs::Instance().Save();
    BREvents::Raise(UserExitedIntroScreenEvent());
}

void ServerSelect::OnFirstRunExitPressed()
{
    ShowPanel(m_SearchingPanel);
    ExitIntro();
}

void ServerSelect::CustomSetupPressed()
{
    MyNetworkManager::Instance()->ForceDisconnect(true, true);
    ShowPanel(m_CustomIPPanel);
}

void ServerSelect::CustomIPConnectPressed() { Choose(m_CustomIPInputField->text); }

void ServerSelect::NotFoundRetryPressed()
{
    ShouldSearchServersAfterConnectFail = true;
    if (!JoinIP(true)) // no television was ever joined, so search again
        ShowServerNotFound();
}

void ServerSelect::NotFoundHelpPressed() { gubboClientSceneContext->SpecificClientUI()->OnConnectionHelpClick(); }

void ServerSelect::GoBackPressed(bool withSound)
{
    Ref<SceneObject> next;
    if (m_SearchingPanel->OwnActive() || m_FullPanel->OwnActive()) {
        MyNetworkManager::Instance()->ForceDisconnect(true, true);
        next = m_StartPanel;
    } else if (m_NotFoundPanel->OwnActive() || m_SelectionPanel->OwnActive())
        next = m_StartPanel;
    else if (m_CustomIPPanel->OwnActive() || m_ConnectingPanel->OwnActive())
        next = m_SearchingPanel;
    if (!next)
        return;
    ShowPanel(next);
    if (withSound)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_SETINGS_BUTTON);
}

bool ServerSelect::ListenToKeysUpdate()
{
    if (ShortcutController::IsKeyPressedWithoutModifiers(Key::Escape) &&
        !gubboClientSceneContext->SpecificClientUI()->ProcessConnectionHelpBackButton())
        GoBackPressed(true);
    return false;
}
