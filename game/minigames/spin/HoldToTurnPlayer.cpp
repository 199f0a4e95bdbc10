#include "HoldToTurnPlayer.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/players/ServerPlayerManager.h"

REGISTER(HoldToTurnRules)
REGISTER(HoldToTurnPlayer)

void HoldToTurnPlayer::OnCreate()
{
    ServerPlayer::OnCreate();
    using P = HoldToTurnPlayer;
    CreateCoroutineState(START_INIT, {}, {this, &P::StartInitOnEnter});
    CreateState(IDLE, {}, {this, &P::IdleOnEnter}, {this, &P::IdleOnExit});
    CreateState(MOVE_AUTO, {}, [this](FSMState*) { ShowActionButton(true); }, {}, {this, &P::MoveAutoOnStep});
    CreateState(ROTATE, {}, {}, {this, &P::RotateOnExit}, {this, &P::RotateOnStep});
    CreateCoroutineState(BOUNCE, {}, {this, &P::BounceOnEnter});
}

void HoldToTurnPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    const Ref<CollisionEventSender> capsule = MovableRoot()->object->Get<CollisionEventSender>();
    capsule->CollisionEnterEvent.Add(this, &HoldToTurnPlayer::ProcessCollisionEnter);
    capsule->CollisionStayEvent.Add(this, &HoldToTurnPlayer::ProcessCollisionEnter);
    StandOnCapsule();
    Puppet->SetRagdollRigMode(RagdollRigMode::Active);
    LoosenLimbs();
}

// The capsule moves the player. The ragdoll only follows it.
void HoldToTurnPlayer::StandOnCapsule()
{
    RigidBody& capsule = *MovableRoot();
    Puppet->SetRagdollLayer(Layer("GamePlayer"));
    capsule.object->layer = Layer("NoPlayerCollision");
    Puppet->ChangeState(EBasePuppetState::Animated);
    Puppet->EnablePlayerCapsule(true);
    capsule.kinematic = false;
    capsule.Stop();
}

void HoldToTurnPlayer::MoveToOwnLayer()
{
    using enum RagdollMuscleGroup;
    const int layer = Layer(m_NonRagdollLayer);
    MovableRoot()->object->layer = layer;
    Puppet->SetLayerForMuscles({{Arm, layer}, {Hand, layer}, {Leg, layer}, {Foot, layer}});
}

void HoldToTurnPlayer::LoosenLimbs()
{
    using enum RagdollMuscleGroup;
    const float hands = 1 - Rules()->HandsRagdoll, head = 1 - Rules()->HeadRagdoll;
    Puppet->SetBulkMuscleGroupWeights({{Arm, Vector2(hands)},
                                       {Hand, {1, 0}},
                                       {Head, Vector2(head)},
                                       {Spine, Vector2(1)},
                                       {Hips, Vector2(1)},
                                       {Leg, Vector2(1)},
                                       {Foot, Vector2(1)}});
}

// Spawning

Routine HoldToTurnPlayer::StartInitOnEnter(FSMState*)
{
    StandOnCapsule();
    if (!m_NonRagdollLayer.empty())
        MoveToOwnLayer();
    co_await NextFrame();
    Respawn();
}

Routine HoldToTurnPlayer::OnRespawnEnterCR(FSMState*)
{
    constexpr float hidden = .15f; // seconds, so that nobody sees the player being moved
    AvatarView->EnableAllRenderers(false);
    sceneContext->PlayerManager()->ResetPlayer(Guid());
    Puppet->Respawn();
    MovableRoot()->transform().SetLocalRotation(Quaternion(1, 0, 0, 0));
    PlayRespawnEffect();
    StartDelayedAction(*this, {this, &HoldToTurnPlayer::ShowItself}, hidden);
    ChangeState(MOVE_AUTO);
    co_return;
}

void HoldToTurnPlayer::ShowItself() { AvatarView->EnableAllRenderers(true); }

void HoldToTurnPlayer::IdleOnEnter(FSMState*)
{
    ShowActionButton(false);
    MovableRoot()->Stop(); // the capsule has no friction, so nothing else would stop it
}

void HoldToTurnPlayer::IdleOnExit(FSMState*)
{
    ShowActionButton(true);
    Log::Write(LogKind::Log, "Idle Exit show action button");
    LoosenLimbs();
    StandOnCapsule();
}

// Running

void HoldToTurnPlayer::OnPlayerButtonUpEvent(float, uint8_t) { ChangeState(MOVE_AUTO); }

void HoldToTurnPlayer::MoveAutoOnStep()
{
    RigidBody& capsule = *MovableRoot();
    const Vector3 ahead = capsule.transform().Forward() * Rules()->RunningForce;
    capsule.SetVelocity({ahead.x, capsule.Velocity().y, ahead.z});
    capsule.SetAngularVelocity({});
    if (IsButtonPressed())
        ChangeState(ROTATE);
}

void HoldToTurnPlayer::RotateOnStep()
{
    RigidBody& capsule = *MovableRoot();
    capsule.transform().Rotate({0, m_DirectionOfRotation * Rules()->RotateSpeed * Time::step, 0});
    capsule.SetVelocity(capsule.transform().Forward() * Rules()->RotateRunningForce);
}

void HoldToTurnPlayer::RotateOnExit(FSMState*)
{
    if (Rules()->ChangingDirectionOfRotation)
        m_DirectionOfRotation *= -1;
}

Routine HoldToTurnPlayer::BounceOnEnter(FSMState*)
{
    co_await Seconds(Rules()->BounceRecoverTime);
    ChangeState(MOVE_AUTO);
}
