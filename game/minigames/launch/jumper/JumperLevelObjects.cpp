#include "JumperLevelObjects.h"
#include "game/fx/ParticleHelper.h"

REGISTER(JumperScoreCube)
REGISTER(JumperForceForSling)
REGISTER(JumperCollectibleItem)
REGISTER(JumperBongoExtraForce)

// Cubes

// Logs who hit the cube, and the usual reasons why a hit does not count.
static void LogHit(const Ref<JumperPlayer>& player, const Collider& part)
{
    const auto is = [&](bool so) { return player ? FormatValue(so) : FormatValue("N/A"); };
    D::GameWarningFormat("DEBUG : Target hit : player name = [{0}], can score = [{1}] notsplatted = [{2}], rigidbody = [{3}]",
                         player ? player->object->name : "N/A", is(player && player->CanScore()), is(player && !player->IsSplatted()),
                         is(player && part.Body() == player->MovableRoot()));
}

void JumperScoreCube::OnTriggerEnter(Collider& other)
{
    const Ref<JumperPlayer> player = other.object->InParents<JumperPlayer>();
    LogHit(player, other);
    if (!player || !player->CanScore() || player->IsSplatted() || player->IsInState(JumperPlayer::EState::RESPAWN))
        return;
    player->Score(SwingPlayer::EScoreType::SCORE_BOX, object, m_Points);
    player->SplatOnTarget(transform(), m_Points);
    for (const Ref<JumperPlayer>& squashed : m_PlayersWaitingForRespawn)
        squashed->Puppet->Squash(.4f);
    const bool isLeft = player->MovableRoot()->Position().x < transform().Position().x;
    m_PlayersWaitingForRespawn.insert(isLeft ? m_PlayersWaitingForRespawn.begin() : m_PlayersWaitingForRespawn.end(), player);
    SpreadPlayers();
    StartRoutine(ReleaseFromScoreCube(player));

    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CH_SPLAT);
    AudioHelper::PlayAudio(m_SFX);
    if (m_VFX != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(m_VFX, other.transform().Position(), m_VFXUpVector);
    if (m_Animator)
        m_Animator->SetTrigger("Hit");
}

// Two apes lie side by side. More apes lie closer together, every other one higher than its neighbours.
void JumperScoreCube::SpreadPlayers() const
{
    const size_t count = m_PlayersWaitingForRespawn.size();
    const bool isCrowded = count > 2;
    const float apart = isCrowded ? 1.1f : 1.7f; // metres
    Vector2 place(-apart * static_cast<float>(count - 1) / 2, isCrowded ? -.35f : 0);
    for (const Ref<JumperPlayer>& player : m_PlayersWaitingForRespawn) {
        player->SetSplatPlace(place);
        place = {place.x + apart, -place.y};
    }
}

Routine JumperScoreCube::ReleaseFromScoreCube(Ref<JumperPlayer> player)
{
    co_await Seconds(1.5f);
    if (!player)
        co_return;
    const auto puff = jumperSceneContext->JumperRules()->RemoveFromTargetParticle;
    if (puff != ParticleList::ParticleSystems::NONE)
        if (const auto playing = ParticleHelper::PlayParticleSystem(puff, player->MovableRoot()->Position(), m_VFXUpVector))
            playing->SetPlayerColor(*player);
    RespawnPlayer(player);
    SpreadPlayers(); // otherwise, the last ape would stick to the air beside the cube
}

void JumperScoreCube::RespawnPlayer(Ref<JumperPlayer> player)
{
    if (std::erase(m_PlayersWaitingForRespawn, player) > 0 && player && player->IsActiveAndEnabled()) // inactive: the level is over
        player->Respawn();
}

void JumperScoreCube::OnDisable()
{
    while (!m_PlayersWaitingForRespawn.empty())
        RespawnPlayer(m_PlayersWaitingForRespawn.back());
    BRGameObject::OnDisable();
}

// Other objects

void JumperForceForSling::OnPhysicsStep()
{
    RigidBody& body = *cachedRigidbody();
    body.AddForce(transform().ToWorldDirection(m_RelativeForce));
    body.SetVelocity(Normalize(body.Velocity()) * m_MaxSpeed);
}

void JumperCollectibleItem::OnPickup(ServerPlayer& player)
{
    PickupObjectBase::OnPickup(player);
    player.Score(m_ScoreType, object, -1);
}

void JumperBongoExtraForce::OnInit()
{
    InLevel::OnInit();
    const RandomSpan& force = jumperSceneContext->JumperRules()->BongoExtraForce;
    m_ExtraForceSpan = {force.Min, force.Max};
}

void JumperBongoExtraForce::OnContactStay(const Contact& contact)
{
    if (!contact.body || contact.body->kinematic)
        return;
    Contact fall = contact;
    fall.relativeVelocity = -transform().Up();
    OnContactStart(fall);
}

void JumperBongoExtraForce::GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint)
{
    GlowingBouncingBongo::GiveForce(force, player, hitPoint);
    StartRoutine(player.Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, Directed(force), true, "Flying"));
}
