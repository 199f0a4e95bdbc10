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
    transform().SetPosition(FindPlace());
}

// Finds a random position away from players and other bananas. On a full deck, it is the roomiest of those tried.
Vector3 TutRotateMoveBanana::FindPlace() const
{
    constexpr float fromPlayers = 2.5f, fromOthers = 2; // metres
    std::vector<std::pair<Vector3, float>> taken;
    for (const Ref<ServerPlayer>& player : sceneContext->PlayerManager()->Players())
        taken.emplace_back(player->transform().Position(), fromPlayers);
    for (const Ref<TutRotateMoveBanana>& banana : FindAll<TutRotateMoveBanana>())
        taken.emplace_back(banana->transform().Position(), fromOthers);
    const auto room = [&](Vector3 place) {
        float least = Infinity;
        for (const auto& [thing, distance] : taken)
            least = std::min(least, glm::distance(thing, place) - distance);
        return least;
    };
    Vector3 best = transform().Position();
    for (int tries = 0; tries < 40 && room(best) < 0; ++tries) {
        const Vector3 place(Random::game.Range(-m_HalfField.x, m_HalfField.x), best.y, Random::game.Range(-m_HalfField.y, m_HalfField.y));
        if (room(place) > room(best))
            best = place;
    }
    return best;
}
