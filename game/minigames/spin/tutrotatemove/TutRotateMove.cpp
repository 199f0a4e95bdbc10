#include "TutRotateMove.h"

REGISTER(TutRotateMoveRules)
REGISTER(TutRotateMoveServerSceneContext)
REGISTER(TutRotateMoveGameState)
REGISTER(TutRotateMovePlayerManager)
REGISTER(TutRotateMovePlayer)
REGISTER(TutRotateMoveSwitchGravity)
REGISTER(TutRotateMoveBanana)

using Particles = ParticleList::ParticleSystems;

Routine TutRotateMoveGameState::OnEnterIntroToGameCR(FSMState* fromState)
{
    BREvents::Raise(GameplayEndIntroToRoundEvent{.ToState = CurrentState()});
    co_await TutorialGameStateBase::OnEnterIntroToGameCR(fromState);
}

void TutRotateMoveGameState::StartTutorial()
{
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ChangeToDefaultState(); });
    TutorialGameStateBase::StartTutorial();
}

// Players

void TutRotateMovePlayer::OnDisconnectedInTutorialEnter(FSMState* from)
{
    RotateMovePlayer::OnDisconnectedInTutorialEnter(from);
    m_Movement->StopAllMovement();
    ShowArrowIndicator(false, false);
}

void TutRotateMovePlayer::OnAITutorialEnter(FSMState* from)
{
    RotateMovePlayer::OnAITutorialEnter(from);
    ShowArrowIndicator(false, false);
}

void TutRotateMovePlayer::OnDespawnEnter(FSMState* from)
{
    ParticleHelper::PlayParticleSystem(Particles::PRT_DIR_LIQUIDSPLASH, transform().Position() + Up, Up);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_WATER_SPLASH);
    RotateMovePlayer::OnDespawnEnter(from);
}

// The course

void TutRotateMoveSwitchGravity::OnTriggerEnter(Collider& other)
{
    const auto player = other.object->InParents<TutRotateMovePlayer>();
    if (!player || player->IsInState(ServerPlayer::EState::DESPAWN))
        return;
    const Ref<RigidBody> body = player->cachedRigidbody();
    body->usesGravity = true;
    body->drag = 0;
    body->mass = 50;
    player->ChangeState(RotateMovePlayer::ERotatePlayerState::IDLE);
    player->SetAnimationTrigger("Panic");
}

void TutRotateMoveBanana::OnPickup(ServerPlayer& player)
{
    PickupObjectBase::OnPickup(player);
    if (const auto place = FindPlace())
        transform().SetPosition(*place);
}

std::optional<Vector3> TutRotateMoveBanana::FindPlace() const
{
    constexpr float fromPlayers = 2.5f, fromOthers = 2; // metres
    const std::vector<Ref<ServerPlayer>> players = sceneContext->PlayerManager()->Players();
    const std::vector<Ref<TutRotateMoveBanana>> bananas = FindAll<TutRotateMoveBanana>();
    for (int tries = 0; tries < 40; ++tries) {
        const Vector3 place(Random::game.Range(-m_HalfField.x, m_HalfField.x), transform().Position().y,
                            Random::game.Range(-m_HalfField.y, m_HalfField.y));
        const auto isNear = [&](float distance) {
            return [=](const auto& thing) { return glm::distance(thing->transform().Position(), place) < distance; };
        };
        if (std::ranges::none_of(players, isNear(fromPlayers)) && std::ranges::none_of(bananas, isNear(fromOthers)))
            return place;
    }
    return {};
}
