#pragma once
#include "MyNetworkManager.h"

// Writes the address by which phones find the television into the text on its object.
class ServerIP : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    void OnAddressChanged(const MyNetworkManager::ServerIPConfigChanged& event);

    CLASS(ServerIP, BRGameObject)
};
