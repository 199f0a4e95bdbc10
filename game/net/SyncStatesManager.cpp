#include "SyncStatesManager.h"
#include "game/foundation/D.h"

REGISTER(SyncStatesManager)

void SyncStatesManager::OnCreate()
{
    BRMonoBehaviour::OnCreate();
    m_Networking = GubboNetworking::Instance();
}

void SyncStatesManager::AddState(const std::string& playerGuid, Shared<BaseClientState> state)
{
    state->PlayerGuid = playerGuid;
    if (!m_States.emplace(playerGuid, state).second)
        return D::CoreError("State with playerIndex " + std::to_string(state->PlayerIndex) + " is already present!");
    SendFullState(playerGuid);
}

void SyncStatesManager::SendFullState(const std::string& playerGuid) { Send(m_States.at(playerGuid), true); }

void SyncStatesManager::Send(const Shared<BaseClientState>& state, bool whole)
{
    state->IsFullState = whole;
    state->SerializeChangesOnly(!whole);
    m_Networking->SendToClient(state, state->PlayerGuid);
    state->SetClean(); // even if it could not be sent: a phone that reconnects gets the whole state
}

void SyncStatesManager::OnFrame()
{
    for (const auto& [guid, state] : GetAllStates<BaseClientState>()) // listeners of AI players may add and remove states meanwhile
        if (state->isDirty())
            Send(state, false);
}
