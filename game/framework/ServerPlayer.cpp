#include "ServerPlayer.h"
#include "BaseAI.h"
#include "engine/animation/Controller.h"
#include "game/foundation/Extensions.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "ServerPlayerManager.h"

REGISTER(ServerPlayer)

void ServerPlayer::OnCreate()
{
    Inject(sceneContext, *object);
    CreateCoroutineState(EState::RESPAWN, {}, {this, &ServerPlayer::OnRespawnEnterCR});
    CreateState(EState::RESULT, {this, &ServerPlayer::OnResultUpdate}, {this, &ServerPlayer::OnResultEnter});
    CreateCoroutineState(EState::WIN, {}, {this, &ServerPlayer::OnWinEnterCR});
    CreateCoroutineState(EState::LOSE, {}, {this, &ServerPlayer::OnLoseEnterCR});
    CreateState(EState::DESPAWN, {}, {this, &ServerPlayer::OnDespawnEnter});
    CreateState(EState::AI_TUTORIAL, {}, {this, &ServerPlayer::OnAITutorialEnter});
    CreateState(EState::DISCONNECTED_IN_TUTORIAL, {}, {this, &ServerPlayer::OnDisconnectedInTutorialEnter});
    // missing: AvatarItemsAttacher: AvatarAttacher of the own object
    m_OriginalAILevel = m_AILevel;
    // missing: OnActivateBonusMode
    BREvents::AddListener(this, &ServerPlayer::OnPlayerAIToggled);
}

void ServerPlayer::OnDestroy()
{
    // missing: PlayerAvatarWidget: its object goes too
    BRFiniteStateMachine::OnDestroy();
}

void ServerPlayer::Initialize(int32_t playerID, const std::string& playerGuid, Ref<Canvas> uiPanel, Shared<GubboClientState> clientState)
{
    PlayerID = playerID;
    object->name += std::to_string(playerID);
    playerData = MyNetworkManager::Instance()->GetPlayerData(playerGuid, true);
    // missing: PlayerAvatarWidget: AvatarWidget
    if (clientState)
        ClientState = clientState;
    avatarInfo = playerData->Avatar();
    // missing: PlayerAvatarFactory.InstantiatePlayerAvatar, GubboPuppetBehaviourFactory.AddToGameObject, GubboRagdolControl.Init
    // missing: AvatarPropContainer: AttachAllProps
    if (playerData->IsControlledByAI() && sceneContext)
        sceneContext->PlayerManager()->AddAIToPlayer(*this);
    OnPlayerInitialized();
}

void ServerPlayer::OnPlayerInitialized()
{
    ShowActionButton(false);
    // missing: AvatarItemsAttacher.Initialize
}

const std::string& ServerPlayer::Guid() const
{
    static const std::string nobody;
    return playerData ? playerData->Guid : nobody;
}

Ref<RigidBody> ServerPlayer::MovableRoot() const
{
    return cachedRigidbody(); // missing: BasePuppetBehaviour.Pelvis
}

bool ServerPlayer::IsUsingRagdoll() const { return MovableRoot() != cachedRigidbody(); }

bool ServerPlayer::CanHang() const
{
    return true; // missing: BasePuppetBehaviour: not while it hangs or lands
}

void ServerPlayer::SetIsAlive(bool isAlive)
{
    m_IsAlive = isAlive;
    sceneContext->PlayerManager()->UpdateAlivePlayers();
}

void ServerPlayer::Reset() { Active = m_IsAlive = true; }

bool ServerPlayer::IsInTutorial() const
{
    const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : nullptr;
    return config && config->IsTutorial() && !FlowManager::Instance()->IsInQuickMode();
}

void ServerPlayer::SetAILevelValue(int32_t level)
{
    m_AILevel = level;
    if (AI)
        AI->SetAILevelValue(level);
}

// States

Routine ServerPlayer::OnRespawnEnterCR(FSMState*)
{
    // missing: PlayerAvatarView.EnableAllRenderers(false), then true at the end; BasePuppetBehaviour.Respawn
    sceneContext->PlayerManager()->ResetPlayer(Guid());
    ShowAssignedIntro();
    co_await NextFrame();
    // missing: ServerSharedResources, ParticleHelper: PlayRespawnEffect, PlayDespawnEffect
    co_await Seconds(.15f);
    OnPlayerRespawnedAndVisible();
}

void ServerPlayer::OnResultEnter(FSMState*) { StopRoutines(); }

Routine ServerPlayer::OnWinEnterCR(FSMState*) { co_await NextFrame(); }
Routine ServerPlayer::OnLoseEnterCR(FSMState*) { co_await NextFrame(); }

void ServerPlayer::OnDespawnEnter(FSMState*)
{
    StartDelayedAction(*this, [this] { object->SetActive(false); }, .05f);
}

void ServerPlayer::OnAITutorialEnter(FSMState*)
{
    ShowActionButton(false);
    SetAnimationTrigger("AI Idle");
}

void ServerPlayer::OnDisconnectedInTutorialEnter(FSMState*) { SetAnimationTrigger("Disconnected Idle"); }
