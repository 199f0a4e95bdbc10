#include "SignInGate.h"
#include "game/net/MyNetworkManager.h"

REGISTER(SignInGate)

static void Open(bool isOpen)
{
    if (const auto manager = MyNetworkManager::Instance())
        manager->SetSignInPlayersEnabled(isOpen);
}
void SignInGate::OnEnable() { Open(true); }
void SignInGate::OnDisable() { Open(false); }
