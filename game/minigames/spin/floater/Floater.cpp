#include "Floater.h"
#include "FloaterGorilla.h"
#include "FloaterPlayer.h"

REGISTER(FloaterRules)
REGISTER(FloaterServerSceneContext)
REGISTER(FloaterPlayerManager)
REGISTER(FloaterCameraController)
REGISTER(FloaterGameState)

std::vector<Ref<ServerPlayer>> FloaterPlayerManager::GetPlayersPressingTheButton() const
{
    std::vector<Ref<ServerPlayer>> pressing = Players();
    std::erase_if(pressing, [](const Ref<ServerPlayer>& player) { return !player->IsButtonPressed(); });
    return pressing;
}

void FloaterGameState::OnCreate()
{
    InLevel::OnCreate();
    floaterSceneContext->FloaterRules()->OnChanged.Add(this, &FloaterGameState::FloaterRulesChanged);
}

void FloaterGameState::FloaterRulesChanged()
{
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ChangeToDefaultState(); });
}

Routine FloaterGameState::OnEnterGameplayStateCR(FSMState* fromState)
{
    co_await GameStateBase::OnEnterGameplayStateCR(fromState);
    floaterSceneContext->SpecificCameraController()->SwitchToGameplayCamera(0);
    floaterSceneContext->Gorilla()->ChangeState(floaterSceneContext->FloaterRules()->StartInDetect ? FloaterGorilla::DETECT
                                                                                                   : FloaterGorilla::FALLING_ASLEEP);
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.cachedRigidbody()->kinematic = false; });
}

void FloaterGameState::OnGameTimerFinished()
{
    GameStateBase::OnGameTimerFinished();
    floaterSceneContext->Gorilla()->SetEnabled(false);
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ChangeState(RotateMovePlayer::ERotatePlayerState::IDLE); });
}
