#include "Murican.h"
#include "engine/physics/Physics.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "MuricanGameState.h"
#include "MuricanStick.h"

REGISTER(MuricanRules)
REGISTER(MuricanServerSceneContext)
REGISTER(MuricanPlayerManager)

void MuricanPlayerManager::OnPlayersCreated()
{
    ForEach([this](ServerPlayer& player) {
        for (const auto& stick : player.object->AllInChildren<MuricanStick>()) // later it is no longer below its player
            for (const Ref<SceneObject>& wall : m_WallsToIgnore)
                for (const auto& part : wall->AllInChildren<Collider>())
                    Physics::IgnorePair(*stick->object->Get<Collider>(), *part);
    });
    InLevel::OnPlayersCreated();
    ForEach([](ServerPlayer& player) {
        for (const auto& collider : player.Puppet->object->AllInChildren<Collider>())
            collider->SetEnabled(false);
    });
}
