#include "TreadmillPlayer.h"
#include "engine/data/Bones.h"
#include "engine/render/HeadLookAt.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/fx/ParticleHelper.h"

REGISTER(TreadmillPlayer)

void TreadmillPlayer::OnCreate()
{
    InLevel::OnCreate();
    CreateState(HIT_BY_OBSTACLE, {}, {this, &TreadmillPlayer::OnHitEnter});
    CreateCoroutineState(PRE_RUN, {}, {this, &TreadmillPlayer::OnPreRunEnter}, {this, &TreadmillPlayer::OnPreRunExit});
}

void TreadmillPlayer::OnPlayerInitialized()
{
    using enum RigidBody::FrozenAxis;
    constexpr int onlyInItsLane = AlongX | AboutX | AboutY | AboutZ;
    constexpr float overItsShoulder = 70; // degrees
    InLevel::OnPlayerInitialized();
    MovableRoot()->constraints = onlyInItsLane;
    if (const auto face = AvatarView->object->InChildren<HeadLookAt>())
        face->sideways = overItsShoulder;
    ApplyPlayerColors<PlayerColoredRenderer>(playerData, *object); // its ring, lane and jump arrow
}

void TreadmillPlayer::OnPlayerSpawned() { m_StartLine = MovableRoot()->Position(); }

// Before the run

void TreadmillPlayer::FaceCamera() { FaceDirection(LookRotation(-Forward)); }

Routine TreadmillPlayer::OnIdleEnter(FSMState*)
{
    co_await NextFrame(); // wait until the player has been placed
    FaceCamera();
}

Routine TreadmillPlayer::OnPreRunEnter(FSMState*)
{
    constexpr float turns = 3; // share of the remaining rotation per second
    ShowActionButton(false);
    PlayerInputEnabled = false;
    SetAnimatorTrigger("Pre_run");
    co_await Seconds(m_introTime);
    for (float left = m_rotatingTime; left > 0; left -= Time::delta) {
        FaceDirection(glm::slerp(MovableRoot()->Rotation(), LookRotation(Forward), turns * Time::delta));
        co_await NextFrame();
    }
    ChangeState(RUN);
}

void TreadmillPlayer::OnPreRunExit(FSMState*)
{
    ShowActionButton(true);
    PlayerInputEnabled = true;
}

void TreadmillPlayer::OnRunEnter(FSMState* from)
{
    InLevel::OnRunEnter(from);
    FaceDirection(LookRotation(Forward));
    const Vector3 now = MovableRoot()->Position();
    MovableRoot()->SetPosition({now.x, now.y, m_StartLine.z});
    PlayerInputEnabled = true;
}

bool TreadmillPlayer::HasToJump() const
{
    constexpr float shin = .4f, ahead = 11; // metres: .9 seconds before the obstacle arrives, because a child presses after .6 seconds
    const std::vector<RayHit> inItsWay = Physics::CastRayAll(MovableRoot()->Position() + Up * shin, Forward, ahead);
    return IsInState(RUN) &&
           std::ranges::any_of(inItsWay, [](const RayHit& hit) { return hit.collider->object->tag == "TreadmillObstacle"; });
}

void TreadmillPlayer::OnPhysicsStep()
{
    InLevel::OnPhysicsStep();
    if (m_JumpMark && Puppet)
        m_JumpMark->SetActive(HasToJump());
    if (m_Dizzy && Puppet)
        ShowDizzy();
}

void TreadmillPlayer::ShowDizzy()
{
    constexpr float aboveHead = 1.2f; // metres
    m_Dizzy->SetActive(IsInState(HIT_BY_OBSTACLE));
    m_Dizzy->transform().SetPosition(Puppet->Root()->object->Get<Bones>()->Find("head")->Position() + Up * aboveHead);
}

// Collisions

void TreadmillPlayer::OnCapsuleHitEventHandler(const Contact& contact, Ref<SceneObject>)
{
    const std::string& tag = contact.object->tag;
    if (tag == "TreadmillObstacle") {
        RemoveFromTrack(*contact.object); // otherwise, the obstacle would push the runner on, through the camera
        PlayTowardsCamera(ParticleList::ParticleSystems::PRT_IMP_SINGLE_HITGENERIC);
        HitByObstacle();
    } else if (tag == "Modifier" && (IsInState(JUMP) || IsInState(DOUBLE_JUMP))) {
        m_PinPoint = contact.object;
        ChangeState(IN_MODIFIER);
    }
}

void TreadmillPlayer::HitByObstacle()
{
    if (IsInState(HIT_BY_OBSTACLE))
        return DriftBack();
    if (IsInPlay() || IsInState(STUNNED))
        ChangeState(HIT_BY_OBSTACLE);
}

void TreadmillPlayer::DriftBack() { MovableRoot()->SetVelocity({0, std::min(Velocity().y, 0.f), m_ObstaclePushbackForce.y}); }

void TreadmillPlayer::OnHitEnter(FSMState*)
{
    JumpCounter = 0;
    PlayerInputEnabled = false;
    if (m_PlayerFrostInstance)
        Destroy(m_PlayerFrostInstance);
    PlayObstacleFX();
    TreadmillSceneContext->CameraController()->ShakeSmall();
    SetAnimatorTrigger("Treadmill hit");
    FaceDirection(LookRotation(Forward));
    DriftBack();
}

void TreadmillPlayer::PlayObstacleFX()
{
    PlayTowardsCamera(Rules()->RididiWallTurnParticle);
    Play(Rules()->WallHitSound);
    Play(AudioList::Sounds::GEN_HYPE_BOB_NEGATIVE_A);
    PlayEffect(EPlayerEffect::BUSTED);
}

void TreadmillPlayer::Respawn()
{
    if (IsInState(HIT_BY_OBSTACLE))
        ChangeState(RESPAWN);
}

Routine TreadmillPlayer::OnRespawnEnterCR(FSMState*)
{
    SetAnimatorTrigger("Treadmill struggle end");
    const Vector3 from = MovableRoot()->Position();
    for (float passed = 0; passed < m_RespawnTimer; passed += Time::delta) {
        DestroyObstaclesWithinSphere();
        MovableRoot()->SetPosition(Lerp(from, {from.x, m_StartLine.y, m_StartLine.z}, passed / m_RespawnTimer));
        co_await NextFrame();
    }
    DestroyObstaclesWithinSphere();
    ChangeState(RUN);
}

void TreadmillPlayer::DestroyObstaclesWithinSphere()
{
    const TreadmillRules& rules = *TreadmillSceneContext->TreadmillRules();
    for (const Ref<Collider>& near : Physics::CollidersInSphere(MovableRoot()->Position(), rules.DestroyOnRespawnRadius)) {
        if (!near || near->object->tag != "TreadmillObstacle")
            continue;
        const Vector3 place = near->transform().Position();
        Play(rules.ObstacleDestroyParticles, place, ParticleHelper::ToCamera(place));
        RemoveFromTrack(*near->object);
    }
}

// Hanging on an umbrella

void TreadmillPlayer::OnInModifierEnter(FSMState*)
{
    JumpCounter = 2; // no more jumps: a press lets go of the umbrella
    MovableRoot()->SetVelocity(Vector3(0));
    MovableRoot()->usesGravity = false;
    m_MayLetGoAt = Time::game + TreadmillSceneContext->TreadmillRules()->UmbrellaReleaseCooldown;
    SetAnimatorTrigger("Holding umbrella");
}

void TreadmillPlayer::OnInModifierUpdate()
{
    constexpr float swings = 8;            // share of the remaining way per second
    constexpr Vector3 toFeet{0, -2.6f, 0}; // metres from its umbrella
    if (!m_PinPoint || !m_PinPoint->IsActive())
        return ChangeState(FALLING);
    const Vector3 wanted = m_PinPoint->transform().Position() + toFeet;
    MovableRoot()->SetPosition(Lerp(MovableRoot()->Position(), {m_StartLine.x, wanted.y, m_StartLine.z}, swings * Time::delta));
    MovableRoot()->SetVelocity(Vector3(0));
}

void TreadmillPlayer::OnInModifierExit(FSMState*) { MovableRoot()->usesGravity = true; }

void TreadmillPlayer::OnPlayerButtonDownEvent(uint8_t buttonId)
{
    InLevel::OnPlayerButtonDownEvent(buttonId);
    if (IsInState(IN_MODIFIER) && Time::game >= m_MayLetGoAt)
        ChangeState(FALLING);
}

int32_t TreadmillPlayer::GetPointsForScoring(EnumValue scoreType, int32_t points)
{
    return scoreType == EScoreType::BANANA && !IsInState(HIT_BY_OBSTACLE) ? points : 0;
}
