#include "ServerPlayer.h"
#include "engine/animation/Controller.h"
#include "engine/data/Resources.h"
#include "engine/render/Camera.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/GubboRagdolControl.h"
#include "game/characters/ItemsAttachers.h"
#include "game/characters/PlayerAvatarFactory.h"
#include "game/foundation/Extensions.h"
#include "game/framework/computer/BaseAI.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/level/GameRules.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/ServerSharedResources.h"
#include "game/fx/ParticleHelper.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "game/ui/host/UIServerGeneric.h"
#include "game/ui/shared/Followers.h"
#include "ServerPlayerManager.h"

REGISTER(ServerPlayer)

void ServerPlayer::OnCreate()
{
    Inject(sceneContext, *object);
    CreateCoroutineState(EState::RESPAWN, {}, {this, &ServerPlayer::OnRespawnEnterCR}, [this](FSMState*) {
        if (CurrentState()->EnterCoroutine.IsActive()) // the respawn was interrupted
            SetVisible(true);
    });
    CreateState(EState::RESULT, {this, &ServerPlayer::OnResultUpdate}, {this, &ServerPlayer::OnResultEnter});
    CreateCoroutineState(EState::WIN, {}, {this, &ServerPlayer::OnWinEnterCR});
    CreateCoroutineState(EState::LOSE, {}, {this, &ServerPlayer::OnLoseEnterCR});
    CreateState(EState::DESPAWN, {}, {this, &ServerPlayer::OnDespawnEnter});
    CreateState(EState::AI_TUTORIAL, {}, {this, &ServerPlayer::OnAITutorialEnter});
    CreateState(EState::DISCONNECTED_IN_TUTORIAL, {}, {this, &ServerPlayer::OnDisconnectedInTutorialEnter});
    AvatarAttacher = object->Get<AvatarItemsAttacher>();
    m_OriginalAILevel = m_AILevel;
    BREvents::AddListener(this, &ServerPlayer::OnStartBonusMode);
    BREvents::AddListener(this, &ServerPlayer::OnPlayerAIToggled);
}

void ServerPlayer::OnDestroy()
{
    if (AvatarWidget)
        Destroy(AvatarWidget->object);
    BRFiniteStateMachine::OnDestroy();
}

const std::string& ServerPlayer::Guid() const
{
    static const std::string nobody;
    return playerData ? playerData->Guid : nobody;
}

// Entering the level

void ServerPlayer::Initialize(int32_t playerID, const std::string& playerGuid, Ref<Canvas> uiPanel, Shared<GubboClientState> clientState)
{
    PlayerID = playerID;
    object->name += std::to_string(playerID);
    playerData = MyNetworkManager::Instance()->GetPlayerData(playerGuid, true);
    if (uiPanel && sceneContext->ServerUI()->PlayerAvatarWidgetPrefab())
        MakeAvatarWidget(uiPanel);
    ClientState = clientState;
    if (!AvatarView)
        MakeAvatar();
    AttachAllProps();

    const bool idlesWithoutPhone = IsInTutorial() && sceneContext->Config()->Minigame().coreMechanic != ECoreMechanic::TugNTug;
    if ((playerData->IsAI || playerData->IsDisconnected()) && !idlesWithoutPhone)
        sceneContext->PlayerManager()->AddAIToPlayer(*this);
    OnPlayerInitialized();
    if (AvatarWidget) // MovableRoot is only known now
        AvatarWidget->object->Get<UIFollower>()->GameObjectToFollow = MovableRoot()->object;
}

// The widget stays hidden until a game shows it.
void ServerPlayer::MakeAvatarWidget(Ref<Canvas> uiPanel)
{
    const Ref<SceneObject> made = Instantiate(sceneContext->ServerUI()->PlayerAvatarWidgetPrefab()->object, &uiPanel->transform());
    AvatarWidget = made->Get<PlayerAvatarWidget>();
    AvatarWidget->SetWidgetScale(1);
    AvatarWidget->transform().SetLocalPosition(Vector3(0));
    AvatarWidget->SetPlayer(playerData);
    AvatarWidget->ShowName = false;
    AvatarWidget->SetShowPhoto(false);
    const Ref<UIFollower> follower = made->Add<UIFollower>();
    follower->RunOnUpdate = true;
    follower->Offset = {-120, 0};
    made->SetActive(false);
}

void ServerPlayer::MakeAvatar()
{
    AvatarView = PlayerAvatarFactory::Instance()->InstantiatePlayerAvatar(Guid(), *m_VisualParent, m_AnimationController);
    SceneObject& ape = *AvatarView->object;
    AvatarView->AvatarInfo = avatarInfo = playerData->Avatar();
    VisualsCenter = FindRecursive(*m_VisualParent, "Gubbo_spine_Joint_3");

    const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : nullptr;
    Puppet = GubboPuppetBehaviourFactory::AddToGameObject(ape, config ? config->Minigame().coreMechanic : ECoreMechanic::UNIVERSAL);
    FollowAnimation();

    if (const Ref<Transform> trigger = FindRecursive(ape.transform(), "TriggerCollider"))
        PlayerTrigger = trigger->object->Get<CapsuleCollider>();
    else
        D::CoreError("TriggerCollider object not found as a child of " + object->name + " !");
    if (m_CopyRigidbodySettingsToAvatar)
        CopyBodyToAvatar();
    if (m_IgnorePlayerCollisions)
        for (const auto& body : ape.AllInChildren<RigidBody>())
            body->object->layer = Layer("NoPlayerCollision");
}

void ServerPlayer::FollowAnimation()
{
    for (const auto& control : Puppet->TargetAnimator()->Behaviours<GubboRagdolControl>())
        control->Init(Puppet->TargetAnimator(), this);
}

void ServerPlayer::SetAnimationController(Ref<AnimatorController> controller)
{
    AvatarView->SetAnimationController(controller);
    FollowAnimation();
}

void ServerPlayer::CopyBodyToAvatar() const
{
    const SceneObject& ape = *Puppet->TargetAnimator()->object;
    const auto own = object->Get<RigidBody>(), apes = ape.Get<RigidBody>();
    if (own && apes) {
        apes->mass = own->mass;
        apes->drag = own->drag;
        apes->angularDrag = own->angularDrag;
        apes->usesGravity = own->usesGravity;
        apes->kinematic = own->kinematic;
        apes->interpolation = own->interpolation;
        apes->detectionMode = own->detectionMode;
        apes->constraints = own->constraints;
    }
    const auto capsule = object->Get<CapsuleCollider>(), apesCapsule = ape.Get<CapsuleCollider>();
    if (capsule && apesCapsule) {
        apesCapsule->trigger = capsule->trigger;
        apesCapsule->material = capsule->material;
        apesCapsule->center = capsule->center;
        apesCapsule->radius = capsule->radius;
        apesCapsule->height = capsule->height;
        apesCapsule->direction = capsule->direction;
        apesCapsule->SetEnabled(capsule->IsEnabled());
    }
}

void ServerPlayer::OnPlayerInitialized()
{
    ShowActionButton(false);
    if (AvatarAttacher)
        AvatarAttacher->Initialize(this);
}

bool ServerPlayer::IsInTutorial() const
{
    const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : nullptr;
    return config && config->IsTutorial() && !FlowManager::Instance()->IsInQuickMode();
}

void ServerPlayer::Reset()
{
    Active = m_IsAlive = true;
    m_IsPlayerTeleporting = false;
}

void ServerPlayer::SetIsAlive(bool isAlive)
{
    m_IsAlive = isAlive;
    sceneContext->PlayerManager()->UpdateAlivePlayers();
}

void ServerPlayer::SetAILevelValue(int32_t level)
{
    m_AILevel = level;
    if (AI)
        AI->SetAILevelValue(level);
}

// Its body

Ref<RigidBody> ServerPlayer::MovableRoot() const { return Puppet->Pelvis(); }

bool ServerPlayer::CanHang() const
{
    return !Puppet->IsInState(EBasePuppetState::Hanging) && !Puppet->IsInState(EBasePuppetState::Landing);
}

void ServerPlayer::TeleportTo(Vector3 position, const TeleportParams& params)
{
    if (!CanTeleport())
        return;
    m_IsPlayerTeleporting = true;
    ShowBonusModeParticle(false);
    Puppet->TeleportTo(position, params, {this, &ServerPlayer::OnTeleported});
}

void ServerPlayer::OnTeleported()
{
    ShowBonusModeParticle(true);
    for (const auto& trail : object->AllInChildren<TrailRenderer>(true))
        trail->Clear();
    m_IsPlayerTeleporting = false;
    PlayerTeleportedEvent(*this);
}

// Plays the effect in front of the ape, so that the ape comes out of the puff.
static void PlaySpawnEffect(const ServerPlayer& player, ParticleList::ParticleSystems effect, AudioList::Sounds sound)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !player.VisualsCenter)
        return;
    const Vector3 center = player.VisualsCenter->Position(), toCamera = camera->transform().Position() - center;
    const float inFront = std::min(3.f, glm::length(toCamera) / 5); // metres; less near the camera, where the effect would hide everything
    const Vector3 towards = Normalize(toCamera);
    if (const auto playing = ParticleHelper::PlayParticleSystem(effect, center + towards * inFront, towards))
        playing->SetPlayerColor(player);
    AudioHelper::PlayAudio(sound);
}

void ServerPlayer::PlayRespawnEffect()
{
    if (const auto shared = ServerSharedResources::Instance())
        PlaySpawnEffect(*this, shared->PlayerRespawnVFX, shared->PlayerRespawnSFX);
}
void ServerPlayer::PlayDespawnEffect()
{
    if (const auto shared = ServerSharedResources::Instance())
        PlaySpawnEffect(*this, shared->PlayerDespawnVFX, shared->PlayerDespawnSFX);
}

// States

void ServerPlayer::SetVisible(bool visible)
{
    AvatarView->EnableAllRenderers(visible);
    ShowBonusModeParticle(visible);
}

Routine ServerPlayer::OnRespawnEnterCR(FSMState*)
{
    SetVisible(false);
    sceneContext->PlayerManager()->ResetPlayer(Guid());
    Puppet->Respawn();
    ShowAssignedIntro();
    co_await NextFrame();
    PlayRespawnEffect();
    co_await Seconds(.15f);
    SetVisible(true);
    OnPlayerRespawnedAndVisible();
}

// Ends all temporary effects now, so that no player begins the next round frozen or with a bonus.
void ServerPlayer::OnResultEnter(FSMState*)
{
    StopRoutines();
    AvatarView->EnableAllRenderers(true);
    if (m_Frozen) {
        EndFreeze();
        OnFreezeDisabled();
    }
    if (m_InBonusPeriod)
        DisableBonusPeriod();
}

Routine ServerPlayer::OnWinEnterCR(FSMState*) { co_await NextFrame(); }
Routine ServerPlayer::OnLoseEnterCR(FSMState*) { co_await NextFrame(); }

void ServerPlayer::OnDespawnEnter(FSMState*)
{
    PlayDespawnEffect();
    StartDelayedAction(*this, [this] { object->SetActive(false); }, .05f);
}

void ServerPlayer::OnAITutorialEnter(FSMState*)
{
    ShowActionButton(false);
    SetAnimationTrigger("AI Idle");
}

void ServerPlayer::OnDisconnectedInTutorialEnter(FSMState*) { SetAnimationTrigger("Disconnected Idle"); }

// Frozen

void ServerPlayer::HitByFreezeRay()
{
    // A player frozen during results might stay in the ice, or continue to play after thawing.
    if (m_Frozen || IsInState(EState::RESULT))
        return;
    InitiateFreeze();
    D::GameLog("DEBUG : [" + object->name + "] is hit by freezeray!");
}

void ServerPlayer::InitiateFreeze()
{
    EndFreeze();
    const GameRules& rules = *sceneContext->GameRules();
    m_Frozen = true;
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_FREEZERAY);
    ShowActionButton(false);
    AudioHelper::PlayAudio(rules.PlayerFrozenSfx);
    const auto thaw = [this] {
        EndFreeze();
        // True if the phone shows something else by now, for example that the time is up. Don't replace that with the button.
        const bool showsOtherScreen = ClientState && ClientState->UIState.Value() != EnumValue(UIClientStates::EMPTY);
        if (!showsOtherScreen && !IsInState(EState::RESULT))
            ShowActionButton(true);
        OnFreezeDisabled();
    };
    m_FreezeRayCoroutine = StartDelayedAction(*this, thaw, rules.FreezeDisableDuration);
    if (rules.FrozenPlayerObject)
        m_PlayerFrostInstance = Instantiate(rules.FrozenPlayerObject, Puppet->PuppetSetup()->PlayerCapsule->transform());
}

void ServerPlayer::EndFreeze()
{
    m_Frozen = false;
    m_FreezeRayCoroutine.Stop();
    if (m_PlayerFrostInstance)
        Destroy(m_PlayerFrostInstance);
}
