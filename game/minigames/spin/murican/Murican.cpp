#include "Murican.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "MuricanGameState.h"

REGISTER(MuricanRules)
REGISTER(MuricanServerSceneContext)
REGISTER(MuricanPlayerManager)

void MuricanPlayerManager::OnPlayersCreated()
{
    InLevel::OnPlayersCreated();
    ForEach([](ServerPlayer& player) {
        for (const auto& collider : player.Puppet->object->AllInChildren<Collider>())
            collider->SetEnabled(false);
    });
}
