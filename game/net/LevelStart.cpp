// How a loaded level starts: immediately, or when the players report that they are ready.
#include "game/foundation/D.h"
#include "game/loc/Localizers.h"
#include "game/session/FlowManager.h"
#include "game/ui/host/MinigameLoadingScreen.h"
#include "MyNetworkManager.h"
#include "NetworkTypeHandler.h"
#include "ServerIP.h"
#include "ServersideClientStateManager.h"

REGISTER(ServerIP)

void ServerIP::OnFirstFrame()
{
    const auto manager = MyNetworkManager::Instance();
    object->Get<FormattedText>()->Format(manager ? manager->CurrentIpAddress() : "");
    BREvents::AddListener(this, &ServerIP::OnAddressChanged);
}
void ServerIP::OnAddressChanged(const MyNetworkManager::ServerIPConfigChanged& event)
{
    object->Get<FormattedText>()->Format(event.IPAddress);
}

bool MyNetworkManager::NeedToShowReadyButton() const { return FlowManager::Instance()->LoadedGameRequiresReady(); }

// Resets the screens of all phones, except those that show the menu.
void MyNetworkManager::OnSceneStartedLoading(const SceneLoader::OnGameStartedLoading&)
{
    if (NetworkTypeHandler::IsClient())
        return;
    m_WaitingForPlayersAreReady = false; // may still be set if the players left the previous level while it waited
    GubboNetworking::Instance()->ClientStatesManager()->UpdateAllClients<GubboClientState>([](GubboClientState& state) {
        if (state.UIState.Number() != EnumValue(GubboClientState::EClientUIState::CONTROL).Number())
            state.UIState = UIClientStates::LOOK_AT_TV;
    });
}

void MyNetworkManager::OnScenePreLoaded(const SceneLoader::OnGamePreLoaded& event)
{
    if (NetworkTypeHandler::IsClient())
        return;
    const Ref<SceneLoader> loader = SceneLoader::Instance();
    D::NetLog(Format("CheckIfWeCanStartGameOnServer - SceneLoader.Instance.IsReady: {0}", loader->IsReady()));
    if (!loader->IsReady())
        return D::NetWarning("Scene loader not ready!");
    if (loader->CurrentGameIsRunning())
        return D::NetWarning("Game already started: " + event.Name);
    if (!NeedToShowReadyButton())
        return StartGame(FlowManager::Instance()->GetConfigForLoadedLevel(event.Name)->IsPractice(), event.LoadID);
    D::NetWarning("Will wait for ready on clients!");
    ShowReadyOnServerAndClient();
}

void MyNetworkManager::ShowReadyOnServerAndClient()
{
    if (!std::exchange(m_WaitingForPlayersAreReady, true))
        MinigameLoadingScreen::Instance()->ShowReadyPanel();
}

void MyNetworkManager::StartGame(bool isPracticeMode, const std::string& loadID)
{
    if (!m_WaitingForPlayersAreReady && NeedToShowReadyButton()) // the level is already starting: "ready" was pressed a second time
        return;
    m_WaitingForPlayersAreReady = false;
    GubboNetworking::Instance()->ClientStatesManager()->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV);
    const std::string level = SceneLoader::Instance()->CurrentGame()->Name;
    FlowManager::Instance()->GetConfigForLoadedLevel(level)->Mode = isPracticeMode ? EGameMode::PRACTICE : EGameMode::NORMAL;
    D::NetLog("Starting game from MyNetworkManager ! " + level);
    CallLater(.1f, [level, loadID] { SceneLoader::Instance()->StartGame(level, loadID); });
}
