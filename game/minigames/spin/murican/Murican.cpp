#include "Murican.h"
#include "engine/physics/Physics.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "MuricanGameState.h"
#include "MuricanPlayer.h"

REGISTER(MuricanRules)
REGISTER(MuricanServerSceneContext)
REGISTER(MuricanPlayerManager)

void MuricanPlayerManager::OnPlayersCreated()
{
    InLevel::OnPlayersCreated();
    ForEach<MuricanPlayer>([this](MuricanPlayer& player) {
        for (const auto& collider : player.Puppet->object->AllInChildren<Collider>())
            collider->SetEnabled(false);
        for (const auto& part : player.ToolColliders())
            for (const Ref<SceneObject>& wall : m_WallsToIgnore)
                for (const auto& side : wall->AllInChildren<Collider>())
                    Physics::IgnorePair(*part, *side);
    });
}
