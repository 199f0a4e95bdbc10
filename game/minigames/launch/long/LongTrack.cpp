#include "LongTrack.h"
#include "engine/animation/Tween.h"
#include "game/fx/ParticleHelper.h"

REGISTER(LongBongoExtraForce)
REGISTER(LongHoopBooster)
REGISTER(LongCollectibleItem)
REGISTER(LongResettableItem)
REGISTER(LongPushableObject)
REGISTER(LongCannon)

static void Push(ServerPlayer& player, Vector3 force) { player.Puppet.As<GolfShootingPuppetBehaviour>()->ShootCharacter(force, true); }

// Drums

void LongBongoExtraForce::OnInit()
{
    InLevel::OnInit();
    m_ExtraForceSpan = longSceneContext->SpecificRules()->BongoExtraForce;
}

float LongBongoExtraForce::GetPositionForceFactor() const
{
    return transform().Up().y > 0 ? 1 : longSceneContext->SpecificRules()->BongoDownFactor;
}

// It throws off its skin, wherever it is hit: apes that come too short would fly back.
void LongBongoExtraForce::OnContactStart(const Contact& contact)
{
    const Ref<ServerPlayer> player = contact.object->InParents<ServerPlayer>();
    if (!player || !player->IsInState(GolfShootingPlayer::IN_AIR))
        return;
    const ContactPoint onSkin{contact.points[0].position, transform().Up()};
    Contact thrown = contact;
    thrown.points = {&onSkin, 1};
    InLevel::OnContactStart(thrown);
}

void LongBongoExtraForce::GiveForce(Vector3 forceVector, ServerPlayer& player, Vector3 hitPoint)
{
    Push(player, forceVector);
    ParticleHelper::PlayParticleSystemColored(ParticleList::ParticleSystems::PRT_DIR_SINGLE_PLAYERLAUNCH, hitPoint, transform().Up(),
                                              player.avatarInfo->AvatarColor());
}

// Hoops

void LongHoopBooster::OnPassedHoop(SceneObject& passedObject)
{
    constexpr float pushOfThings = 15; // newton seconds
    Log::Write(LogKind::Log, "OnPassedHoop :: " + passedObject.name);
    const Ref<RigidBody> body = passedObject.Get<RigidBody>();
    const Vector3 along = Normalize(body->Velocity());
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_BALLSCORE, transform().Position(), Up);
    m_Ring->SetLocalScale(Vector3(1));
    PunchScale(*m_Ring, Vector3(.35f), .6f, 6).SetClock(Clock::Game);
    if (const Ref<ServerPlayer> player = passedObject.InParents<ServerPlayer>()) {
        Push(*player, along * longSceneContext->SpecificRules()->HoopExtraForce);
        ParticleHelper::PlayParticleSystemColored(ParticleList::ParticleSystems::PRT_DIR_SINGLE_PLAYERLAUNCH, transform().Position(),
                                                  -along, player->avatarInfo->AvatarColor());
    } else
        body->AddForce(along * pushOfThings, ForceMode::Impulse);
}

// Bananas

void LongCollectibleItem::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &LongCollectibleItem::RespawnCollectibles);
}

void LongCollectibleItem::OnPickup(ServerPlayer& player)
{
    InLevel::OnPickup(player);
    player.Score(m_ScoreType, object, -1); // the player knows what it is worth
}

// Cannons

void LongCannon::OnCreate()
{
    m_Player = object->InParents<LongPlayer>(true);
    m_Player->OnPlayerShoot.Add(this, &LongCannon::OnShoot);
}

void LongCannon::OnAfterFrame()
{
    const bool isLoading = m_Player->IsInState(GolfShootingPlayer::SHOOTING_POWER);
    if (!isLoading && !m_Player->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION))
        return;
    transform().SetRotation(m_Player->DirectionTrail()->Rotation());
    const RandomSpan force = m_Player->Rules()->ShootingForce;
    const float squeezed = isLoading ? .25f * InverseLerp(force.Min, force.Max, m_Player->ShootingForce()) : 0;
    m_Barrel->SetLocalScale({1 + squeezed / 2, 1 - squeezed, 1 + squeezed / 2});
}

void LongCannon::OnShoot(ServerPlayer&)
{
    constexpr float leaps = .5f; // seconds
    m_Barrel->SetLocalScale(Vector3(1));
    PunchScale(*m_Barrel, {-.2f, .35f, -.2f}, leaps, 8).SetClock(Clock::Game);
    m_Smoke->SetActive(false);
    m_Smoke->SetActive(true);
}
