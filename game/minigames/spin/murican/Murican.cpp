#include "Murican.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "MuricanGameState.h"

REGISTER(MuricanRules)
REGISTER(MuricanServerSceneContext)
REGISTER(MuricanPlayerManager)
REGISTER(MuricanCameraController)

void MuricanPlayerManager::OnPlayersCreated()
{
    InLevel::OnPlayersCreated();
    ForEach([](ServerPlayer& player) {
        for (const auto& collider : player.Puppet->object->AllInChildren<Collider>())
            collider->SetEnabled(false);
    });
}

// From where the camera is, but nearer: everybody keeps their bearings.
void MuricanCameraController::ShowScorers(Vector3 place)
{
    constexpr float takes = .35f, towardsMiddle = .3f, aboveHeads = 2; // seconds; of the way, where the others are; metres
    if (!m_Near)
        m_Near = CreateModule<FixedCameraModule>();
    const Vector3 from = m_Camera->NonAdditivePosition();
    m_Near->SetPosAndRot(from, LookRotation(Normalize(place * (1 - towardsMiddle) + Up * aboveHeads - from)));
    m_Near->SetFOV(m_NearFieldOfView);
    LoadModule(m_Near, takes);
}

void MuricanCameraController::ShowField() { LoadStartModules(.6f); }
