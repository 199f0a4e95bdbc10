#include "TutSwing.h"
#include "game/level/triggers/TutorialLauncherTrigger.h"

REGISTER(TutSwingRules)
REGISTER(TutSwingServerSceneContext)
REGISTER(TutSwingGameState)
REGISTER(TutSwingPlayerManager)
REGISTER(TutSwingPlayer)
REGISTER(TutSwingTrampoline)

Routine TutSwingGameState::OnEnterGameplayStateCR(FSMState* from)
{
    co_await TutorialGameStateBase::OnEnterGameplayStateCR(from);
    m_PlayerManager->ForEach<TutSwingPlayer>([](TutSwingPlayer& player) { player.StartGameplay(); });
}

void TutSwingPlayer::ChangeToDefaultState()
{
    if (IsInTutorial() && playerData->IsAI)
        ChangeState(EState::AI_TUTORIAL);
    else
        SwingPlayer::ChangeToDefaultState();
}

void TutSwingPlayer::StartGameplay()
{
    if (!IsInState(EState::AI_TUTORIAL))
        SwingPlayer::StartGameplay();
}

std::vector<Vector3> TutSwingPlayer::Goals() const
{
    const Ref<TutorialLauncherTrigger> pool = sceneContext->object->InChildren<TutorialLauncherTrigger>();
    return pool && sceneContext->GameState().As<TutSwingGameState>()->IsPoolOpen() ? std::vector{pool->transform().Position()}
                                                                                   : std::vector<Vector3>();
}

void TutSwingTrampoline::OnContactStart(const Contact& contact)
{
    const Ref<SwingPlayer> player = contact.object->InParents<SwingPlayer>();
    constexpr float again = .2f; // seconds: several limbs of an ape touch the trampoline, and each would throw it
    if (!player || !player->IsInState(SwingPlayer::EPlayerState::IN_AIR) || Time::game - m_LastThrow[player] < again)
        return;
    m_LastThrow[player] = Time::game;
    const float aside = PlaceFor(*player) - player->MovableRoot()->Position().x;
    const Vector3 impulse(std::clamp(aside * m_Back, -m_Most, m_Most), m_Up, 0);
    player->StartRoutine(player->Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, impulse, true, "Flying"));
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_FLOOR_BOUNCE);
    if (m_Animator)
        m_Animator->SetTrigger("Throws");
}

// Position below the sling, but beside other apes that bounce there, so that they don't hide each other.
float TutSwingTrampoline::PlaceFor(const SwingPlayer& player) const
{
    constexpr float wide = 4; // metres to each side
    const float middle = transform().Position().x, from = player.MovableRoot()->Position().x;
    float place = middle;
    for (const Ref<ServerPlayer>& other : player.sceneContext->PlayerManager()->Players()) {
        const float x = other->MovableRoot()->Position().x;
        if (other != &player && other->IsInState(SwingPlayer::EPlayerState::IN_AIR) && std::abs(x - middle) < wide)
            place += from < x ? -m_Beside : m_Beside;
    }
    return place;
}
