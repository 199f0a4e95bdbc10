#include "TreadmillItems.h"
#include "engine/animation/Tween.h"
#include "engine/data/Bones.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/fx/AnimationOverrides.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/spawns/SpawnManager.h"
#include "TreadmillObstacles.h"
#include "TreadmillTrack.h"

REGISTER(TreadmillCollectibleItem)
REGISTER(TreadmillUmbrella)
REGISTER(TreadmillButton)
REGISTER(TreadmillTimedForceApplier)

void TreadmillCollectibleItem::OnEnable()
{
    PickupObjectBase::OnEnable();
    BREvents::AddListener(this, &TreadmillCollectibleItem::OnObjectSpawned);
}

void TreadmillCollectibleItem::OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event)
{
    if (event.GameObject == object)
        HoldJumpPlayer::Play(m_SpawnParticle, transform().Position(), Up);
}

void TreadmillCollectibleItem::OnPickup(ServerPlayer& player)
{
    PickupObjectBase::OnPickup(player);
    player.Score(m_ScoreType, object, m_PointsToAdd);
}

// Umbrellas

void TreadmillUmbrella::OnEnable() { StartRoutine(SelfDestructSequence()); }

Routine TreadmillUmbrella::SelfDestructSequence()
{
    if (m_SpawnPFX != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(m_SpawnPFX, transform().Position(), Up);
    Animate("Appear");
    co_await Seconds(m_SelfDestructTimer);
    RemoveFromTrack(*object);
}

void TreadmillUmbrella::OnContactStart(const Contact& contact)
{
    if (contact.object->tag != "Player")
        return;
    Animate("Hit_Treadmill");
    HoldJumpPlayer::Play(m_GrabUmbrella);
}

void TreadmillUmbrella::Animate(const char* trigger) const
{
    if (m_Animator)
        m_Animator->SetTrigger(trigger);
    else
        D::CoreLog("Animator has not been refferenced for this umbrella!");
}

// Buttons

static std::vector<Ref<SpawnManager>> Lanes()
{
    const Ref<SceneObject> all = FindByTag("ButtonSpawner");
    return all ? all->AllInChildren<SpawnManager>() : std::vector<Ref<SpawnManager>>();
}

void TreadmillButton::OnEnable()
{
    if (m_ButtonAction == ButtonAction::Spawner)
        PlaceObstacles();
}

void TreadmillButton::PlaceObstacles()
{
    const std::vector<Ref<SpawnManager>> lanes = Lanes();
    for (const TreadmillObstacle& wanted : m_Spawns) {
        const size_t lane = wanted.m_Lane - 1;
        const Ref<Transform> place = lane < lanes.size() ? lanes[lane]->GetNextSpawnPoint() : nullptr;
        if (!place || IsTaken(wanted, place->Position()))
            continue;
        const Ref<SceneObject> obstacle = Instantiate(wanted.m_Obstacle, place->Position(), place->Rotation(), lanes[lane]->transform());
        const Ref<RigidBody> body = obstacle->Get<RigidBody>();
        m_Waiting.push_back({obstacle, body && body->usesGravity});
        EnableMovement(*obstacle, false, false);
        for (const Ref<Transform>& look : GetChildren(obstacle->transform()))
            look->object->SetActive(false); // the waiting obstacle would hide others that come
    }
}

bool TreadmillButton::IsTaken(const TreadmillObstacle& wanted, Vector3 place)
{
    return wanted.m_CheckForObstaclesAtSpawn &&
           std::ranges::any_of(Physics::CollidersInSphere(place, wanted.m_CheckRadius, LayerMask::Of({"Default"}), Triggers::Ignore),
                               [](const Ref<Collider>& there) { return there->object->tag == "TreadmillObstacle"; });
}

void TreadmillButton::EnableMovement(SceneObject& obstacle, bool enable, bool gravity)
{
    if (const Ref<TreadmillObjectMover> mover = obstacle.Get<TreadmillObjectMover>())
        mover->SetEnabled(enable);
    if (const Ref<RigidBody> body = obstacle.Get<RigidBody>()) {
        body->usesGravity = gravity;
        body->kinematic = !gravity;
    }
    obstacle.transform().SetRotation(Quaternion(1, 0, 0, 0));
}

// Shows how an obstacle flies from the button to where it falls, far away, so that everybody knows who sent it.
static void ShowFlight(SceneObject& obstacle, Vector3 from)
{
    constexpr float flies = .8f, high = 3; // seconds, metres
    for (const Ref<Transform>& look : GetChildren(obstacle.transform())) {
        const Vector3 place = look->LocalPosition();
        look->object->SetActive(true);
        const auto show = [look, place, from](float way) {
            Vector3 lacks = (from - look->Parent()->Position()) * (1 - way) + Up * (high * std::sin(way * Pi));
            lacks.x *= 1 - way; // flies to its lane first, because far away, all lanes are close together
            look->SetLocalPosition(place + lacks);
        };
        show(0);
        TweenValue<float>(look, [] { return 0.f; }, show, 1, flies).SetEase(Ease::Linear).SetClock(Clock::Game);
    }
}

void TreadmillButton::Release(const TreadmillPlayer& sender)
{
    for (const Waiting& waiting : std::exchange(m_Waiting, {})) {
        if (!waiting.object)
            continue;
        EnableMovement(*waiting.object, true, waiting.hadGravity);
        ApplyPlayerColors<PlayerColoredRenderer>(sender.playerData, *waiting.object, true);
        ShowFlight(*waiting.object, transform().Position() + Up);
    }
}

void TreadmillButton::OnTriggerEnter(Collider& other)
{
    const Ref<TreadmillPlayer> player = RunnerOf<TreadmillPlayer>(*other.object);
    if (!player || player->IsDown() || Time::game < m_PressedUntil[player->PlayerID])
        return;
    m_PressedUntil[player->PlayerID] = Time::game + m_TriggerCooldown;
    if (m_ButtonAnimator)
        m_ButtonAnimator->SetTrigger("Activate");
    else
        D::GameError("This button doesn't have an Animator referenced in the Treadmill Button script!");
    HoldJumpPlayer::Play(m_BtnPressAudio);
    if (m_ButtonAction == ButtonAction::Spawner && !m_Waiting.empty()) {
        Release(*player);
        player->SetAnimationTrigger("Gloats"); // the player has sent something to the others
    }
    if (m_ButtonAction == ButtonAction::Activator) {
        BREvents::Raise(TreadmillButtonSender());
        player->SetAnimationTrigger("Gloats");
    }
    if (m_ButtonAction == ButtonAction::Modifier)
        player->sceneContext->PlayerManager()->ForEach<HoldJumpPlayer>([this](HoldJumpPlayer& one) { JumpToggleChange(one); });
}

void TreadmillButton::JumpToggleChange(HoldJumpPlayer& player) const
{
    const HoldJumpRules& usual = *player.Rules();
    const bool changes = player.HasChangedJump = !player.HasChangedJump;
    player.m_FirstJumpHeight = changes ? m_ModifiedFirstJumpHeight : usual.FirstJumpHeight;
    player.m_SecondJumpHeight = changes ? m_ModifiedSecondJumpHeight : usual.SecondJumpHeight;
    player.m_XAngleFirst = changes ? m_ModifiedXAngleFirst : usual.XAngleFirst;
    player.m_XAngleSecond = changes ? m_ModifiedXAngleSecond : usual.XAngleSecond;
    constexpr float giant = 1.7f;
    const Ref<Transform> head = player.Puppet->Root()->object->Get<Bones>()->Find("head");
    head->object->GetOrAdd<AnimScaleOverride>()->Scale = player.AvatarView->HeadSize = changes ? giant : 1;
    player.RemoveAllProps(); // attaches the props again, so that hats and televisions fit the head
    player.AttachAllProps();
}

void TreadmillButton::OnDisable()
{
    m_PressedUntil.clear();
    if (m_ButtonAnimator)
        m_ButtonAnimator->SetTrigger("Off");
    for (const Waiting& waiting : std::exchange(m_Waiting, {}))
        if (waiting.object)
            RemoveFromTrack(*waiting.object);
}

// Jump pads

void TreadmillTimedForceApplier::OnTriggerStay(Collider& other)
{
    const Ref<TreadmillPlayer> player = RunnerOf<TreadmillPlayer>(*other.object);
    if (player && !player->IsDown())
        RunJumpTimedForceApplier::OnTriggerStay(other);
}

void TreadmillTimedForceApplier::ChangeState(HoldJumpPlayer& player)
{
    player.ChangeState(HoldJumpPlayer::DOUBLE_JUMP);
    player.JumpCounter = 2; // no more jumps until it lands
    m_Players[player] = Infinity;
}

void TreadmillTimedForceApplier::ResetFlag(HoldJumpPlayer& player) { m_Players.erase(player); }
