#include "PlaceOnPhone.h"
#include "GubboNetworking.h"
#include "ServersideClientStateManager.h"

void ShowPlaceOnPhone(const std::string& guid, int place)
{
    const Ref<ServersideClientStateManager> phones = GubboNetworking::Instance()->ClientStatesManager();
    if (!phones->HasState(guid))
        return;
    phones->SetGameSpecificParam(guid, static_cast<uint8_t>(GubboClientState::FIRSTPLACE + std::clamp(place, 1, 4) - 1));
    phones->UpdateClientState(guid, place == 1 ? UIClientStates::WIN_GAME : UIClientStates::LOSE_GAME);
}
