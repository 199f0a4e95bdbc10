#include "ServersideClientStateManager.h"
#include "game/foundation/D.h"
#include "game/session/ServerPrefs.h"
#include "MyNetworkManager.h"

REGISTER(ServersideClientStateManager)

void ServersideClientStateManager::OnCreate()
{
    SyncStatesManager::OnCreate();
    BREvents::AddListener(this, &ServersideClientStateManager::OnPausedStateChanged);
}

void ServersideClientStateManager::OnFirstFrame()
{
    if (const Ref<MyNetworkManager> manager = MyNetworkManager::Instance())
        manager->OnPlayerAdded.Add(this, &ServersideClientStateManager::OnPlayerAdded);
}

void ServersideClientStateManager::OnDestroy()
{
    if (const Ref<MyNetworkManager> manager = MyNetworkManager::Instance())
        manager->OnPlayerAdded.Remove(this, &ServersideClientStateManager::OnPlayerAdded);
    SyncStatesManager::OnDestroy();
}

void ServersideClientStateManager::OnPlayerAdded(const std::string& guid)
{
    if (const auto state = GetState<GubboClientState>(guid))
        state->DifficultyAvailable = ServerPrefs::Instance().LastUnlockedDifficulty;
}

// Each setting has two setters: one for all phones, and one for a single phone.
#define SETTER(AllName, OneName, Type, property)                                                                                           \
    void ServersideClientStateManager::AllName(Type value)                                                                                 \
    {                                                                                                                                      \
        UpdateAllClients<GubboClientState>([value](GubboClientState& state) { state.property = value; });                                  \
    }                                                                                                                                      \
    void ServersideClientStateManager::OneName(const std::string& guid, Type value)                                                        \
    {                                                                                                                                      \
        UpdateClient<GubboClientState>(guid, [value](GubboClientState& state) { state.property = value; });                                \
    }
SETTER(SetAllServerPause, SetServerPause, bool, IsServerPaused)
SETTER(SetAllActionButtonEnabled, SetActionButtonEnabled, bool, ActionButtonInteractable)
SETTER(SetAllActionButtonDoAttract, SetActionButtonDoAttract, bool, ActionButtonDoAttract)
SETTER(SetAllBongoTimeToggled, SetBongoTimeToggled, bool, IsInBongoTime)
SETTER(SetAllCoconutOwnedToggled, SetCoconutOwnedToggled, bool, IsOwningCoconut)
SETTER(SetAllGameSpecificParam, SetGameSpecificParam, uint8_t, GameSpecificParam)
#undef SETTER

void ServersideClientStateManager::SetAllCurrentMechanicParam(uint8_t gameMechanic, bool showTapText)
{
    UpdateAllClients<GubboClientState>([=](GubboClientState& state) {
        state.CurrentGameMechanic = gameMechanic;
        state.ShouldShowTapText = showTapText;
    });
}

void ServersideClientStateManager::SetAllDifficultyParam(EDifficultyMode stateParam)
{
    UpdateAllClients<GubboClientState>([=](GubboClientState& state) { state.DifficultyAvailable = stateParam; });
}

void ServersideClientStateManager::UpdateClientState(const std::string& guid, EnumValue newUIState)
{
    UpdateClient<BaseClientState>(guid, [=](BaseClientState& state) { state.UIState = newUIState; });
}

void ServersideClientStateManager::UpdateAllClientStatesUI(EnumValue newUIState)
{
    D::CoreLog(Format("UpdateAllClientStatesUI - newUIState: {0}, byte val: {1}, GetAllStates<BaseClientState>(): {2}", newUIState.Name(),
                      newUIState.Number(), GetAllStates<BaseClientState>().size()));
    UpdateAllClients<BaseClientState>([=](BaseClientState& state) { state.UIState = newUIState; });
}
