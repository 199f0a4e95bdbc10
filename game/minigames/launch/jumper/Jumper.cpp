#include "Jumper.h"
#include "game/audio/AudioHelper.h"
#include "game/camera/TrackingModules.h"
#include "game/fx/ParticleHelper.h"
#include "JumperLevelObjects.h"

REGISTER(JumperRules)
REGISTER(JumperCameraController)
REGISTER(JumperServerSceneContext)
REGISTER(JumperGameState)
REGISTER(JumperPlayer)

Routine JumperGameState::OnEnterGameplayStateCR(FSMState* from)
{
    co_await GameStateBase::OnEnterGameplayStateCR(from);
    m_PlayerManager->ForEach<JumperPlayer>([](JumperPlayer& player) { player.StartGameplay(); });
}

void JumperGameState::OnGameTimerFinished()
{
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.PlayerInputEnabled = false; });
    m_PlayerManager->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV);
    GameStateBase::OnGameTimerFinished();
}

bool JumperGameState::CanFinishTheGame()
{
    return std::ranges::none_of(m_PlayerManager->Players(),
                                [](const Ref<ServerPlayer>& player) { return player->IsInState(JumperPlayer::EPlayerState::IN_AIR); });
}

void JumperCameraController::TrackObject(Ref<SceneObject> target, float weight)
{
    if (const auto view = m_StartModule.As<FollowTrackingCameraModule>())
        view->AddTrackedObject(target, weight);
}

// Players

void JumperPlayer::OnPlayerInitialized()
{
    SwingPlayer::OnPlayerInitialized();
    if (const auto camera = sceneContext->CameraController().As<JumperCameraController>())
        camera->TrackObject(Puppet->Root()->object, 1);
}

void JumperPlayer::OnCreate()
{
    SwingPlayer::OnCreate();
    CreateCoroutineState(EJumperPlayerState::IN_FINISH_LINE, {}, {this, &JumperPlayer::OnFinishLineEnterCR});
    const auto cubes = sceneContext->object->AllInChildren<JumperScoreCube>();
    for (const Ref<JumperScoreCube>& cube : cubes)
        if (std::ranges::none_of(cubes, [&](const Ref<JumperScoreCube>& other) { return other->Points() > cube->Points(); }))
            m_BestCubes.emplace_back(cube->transform());
}

std::vector<Vector3> JumperPlayer::Goals() const
{
    std::vector<Vector3> goals;
    for (const Ref<Transform>& cube : m_BestCubes)
        if (cube)
            goals.push_back(cube->Position());
    return goals;
}

bool JumperPlayer::CanAttachItem(const AttachableItem& item) const
{
    return SwingPlayer::CanAttachItem(item) && CanScore() && !IsInState(EState::RESPAWN);
}

void JumperPlayer::PlayerHitByGhost(int32_t ghostMode, Vector3 force)
{
    if (!m_IsSplatted) // otherwise, the ape would fall off its cube
        SwingPlayer::PlayerHitByGhost(ghostMode, force);
}

void JumperPlayer::ShowIntro(int introId)
{
    Puppet->ResetAllTriggers();
    SetAnimationTrigger(Format("IntroGroup {0}", introId));
}

void JumperPlayer::SplatOnTarget(Transform& target, int32_t points)
{
    constexpr int32_t best = 3;
    if (points == best && IsInBonusPeriod() && HasAnyItem())
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_COCO_BONGO);
    m_SplatTarget = target;
    m_IsSplatted = true;
    Puppet->Squash(.45f);
    ChangeState(EJumperPlayerState::IN_FINISH_LINE);
}

void JumperPlayer::SetSplatPlace(Vector2 fromMiddle) { m_SplatPlace = Vector3(fromMiddle, 0) + Vector3(0, -1, -.5f); }

Routine JumperPlayer::OnFinishLineEnterCR(FSMState*)
{
    ReleaseFromAll();
    Puppet->AlignPlayerCapsuleWithRagdoll();
    StartRoutine(Puppet->SetRagdollRigModeInstantly(RagdollRigMode::Kinematic));
    Puppet->SetPlayersCollision(false, true, false);
    Puppet->ChangeState(EBasePuppetState::Animated);
    SetAnimationTrigger("Splat");
    SetCanScore(false);
    PlayerTrigger->SetEnabled(false); // objects that fly by must not affect the ape
    co_await StickToTarget();
}

// Moves the ape to its place on the target, then along with the target.
Routine JumperPlayer::StickToTarget()
{
    constexpr float speed = 14; // metres per second
    Vector3 place = Puppet->Root()->Position() - m_SplatTarget->Position();
    for (; m_SplatTarget; co_await NextFrame()) {
        place = MoveTowards(place, m_SplatPlace, speed * Time::delta);
        Puppet->Root()->SetPosition(m_SplatTarget->Position() + place);
    }
}

// The game may end before the ape has reached its place on the target.
void JumperPlayer::OnResultEnter(FSMState* from)
{
    SwingPlayer::OnResultEnter(from);
    if (m_SplatTarget)
        StartRoutine(StickToTarget());
}

Routine JumperPlayer::OnRespawnEnterCR(FSMState* from)
{
    if (from && *from == EPlayerState::IN_AIR) { // the ape has hit the ground
        ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_IMP_WHITEPUFF_LARGE, MovableRoot()->Position(), Up);
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_CH_LAND);
        PlayEffect(EPlayerEffect::BUSTED);
    }
    m_SplatTarget = nullptr;
    co_await SwingPlayer::OnRespawnEnterCR(from);
}

void JumperPlayer::OnPlayerRespawnedAndVisible()
{
    m_IsSplatted = false;
    PlayerTrigger->SetEnabled(true);
    Puppet->StopRigidbodies();
}
