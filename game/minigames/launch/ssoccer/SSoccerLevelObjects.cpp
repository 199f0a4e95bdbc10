#include "SSoccerLevelObjects.h"
#include "game/fx/ParticleHelper.h"
#include "game/fx/SceneEffects.h"

REGISTER(SSoccerGoal)
REGISTER(SSoccerGround)
REGISTER(SSoccerBall)

// Goals

void SSoccerGoal::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &SSoccerGoal::OnDistributedTeam);
}

void SSoccerGoal::OnDistributedTeam(const DistributedTeamEvent& event)
{
    SetTeamColors(m_Cushions, event.Players, Opponent(m_TeamToScore));
}

void SSoccerGoal::OnTriggerEnter(Collider& other)
{
    if (other.object->tag == "Objective")
        sSoccerSceneContext->SpecificGameState()->GoalNotify(m_TeamToScore, other.object);
}

void SSoccerGoal::OnFrame()
{
    constexpr float near = 3.2f; // metres
    const Ref<SceneObject> ball = sSoccerSceneContext->SpecificGameState()->ballManager()->CurrentBall();
    if (m_Danger)
        m_Danger->SetActive(ball && glm::distance(ball->transform().Position(), transform().Position()) < near);
}

// The ground

void SSoccerGround::OnContactStart(const Contact& contact)
{
    constexpr float loud = 2; // metres per second
    if (!Bounce(contact) || glm::length(contact.relativeVelocity) < loud)
        return;
    AudioHelper::PlayAudio(HelperPlayConfig{.sound = m_SoundToPlay});
    constexpr float half = 1.1f; // metres from the middle of a pad to its edge
    for (const Ref<Animator>& pad : m_Animators)
        if (pad && std::abs(pad->transform().Position().x - contact.points[0].position.x) < half)
            pad->SetTrigger(m_OnHitAnimationTrigger);
}

bool SSoccerGround::Bounce(const Contact& contact)
{
    using enum SwingPlayer::EPlayerState;
    const Ref<SwingPlayer> player = contact.object->InParents<SwingPlayer>();
    if (!contact.body || (player && !player->IsInState(IN_AIR) && !player->IsInState(IDLE)))
        return false;
    constexpr float fast = 25; // metres per second
    const Vector3 outwards = -contact.points[0].normal;
    const float least = sSoccerSceneContext->SSoccerRules()->MinFloorBounceSpeed;
    Vector3 way = ReflectedVelocity(contact, player ? *player->Puppet->PuppetSetup()->PlayerCapsule : *contact.body);
    way += outwards * std::max(0.f, least - glm::dot(way, outwards));
    const Vector3 force = Normalize(way) * (LerpValue(m_ExtraForceSpan, glm::length(way) / fast) * m_ExtraForceMultiplier);
    if (player)
        GiveForce(force, *player, contact.points[0].position);
    else
        contact.body->AddForce(force);
    return true;
}

void SSoccerGround::GiveForce(Vector3 force, ServerPlayer& player, Vector3)
{
    StartRoutine(player.Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, force, true, "Flying"));
}

// The ball

void SSoccerBall::OnFirstFrame()
{
    CacheRecoverPosition();
    if (!object->Get<RigidBody>()->kinematic)
        KickOff();
}

void SSoccerBall::KickOff() { object->Get<RigidBody>()->AddForce(Right * m_RandomHorizontalForce.RandomValue()); }

void SSoccerBall::OnContactStart(const Contact& contact)
{
    if (const auto player = contact.object->InParents<SSoccerPlayer>())
        object->Get<RigidBody>()->AddForce(player->Kick(), ForceMode::VelocityChange);
}
