#pragma once
#include "MyNetworkManager.h"

// Shows the address at which phones can join, in the text component on the same object.
class ServerIP : public BRGameObject {
public:
    void OnFirstFrame() override;

private:
    void OnAddressChanged(const MyNetworkManager::ServerIPConfigChanged& event);

    CLASS(ServerIP, BRGameObject)
};
