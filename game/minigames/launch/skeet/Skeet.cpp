#include "Skeet.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/AvatarCustomizeProps.h"
#include "game/characters/PlayerRenderers.h"

REGISTER(SkeetRules)
REGISTER(SkeetServerSceneContext)
REGISTER(SkeetPlayer)
REGISTER(SkeetScoreTrigger)

// Players

static constexpr int32_t golden = 5; // the most that a vase is worth

void SkeetPlayer::OnPlayerInitialized()
{
    GolfShootingPlayer::OnPlayerInitialized();
    m_GolfPuppet->BumpedEvent.Add(this, &SkeetPlayer::OnBumped);
}

// Lands apes that come down head first. Otherwise, they would stand on their heads, leaning against the next step.
void SkeetPlayer::OnBumped(const Contact& contact)
{
    constexpr float flat = .7f; // upward part of the normal, which excludes the sides of steps
    const ContactPoint& touch = contact.points[0];
    const bool isHead = contact.own->object->name == AvatarSkeletonInfo::GetBoneName(AvatarSkeletonInfo::SkeletonBones::HEAD);
    if (IsInState(IN_AIR) && isHead && contact.collider->object->layer == Layer("GameplayGround") && touch.normal.y > flat)
        m_GolfPuppet->LandAt(touch.position);
}

void SkeetPlayer::OnFrame()
{
    GolfShootingPlayer::OnFrame();
    FaceScreenCenter();
}

void SkeetPlayer::FaceScreenCenter()
{
    constexpr float middle = .55f; // share of the image width
    const Ref<Camera> camera = Camera::Main();
    if (camera && Puppet)
        SetAnimationParameter("DirectionOffset", camera->WorldToViewport(MovableRoot()->Position()).x > middle ? -1.f : 1.f);
}

void SkeetPlayer::OnShootingPowerExit(FSMState* to)
{
    GolfShootingPlayer::OnShootingPowerExit(to);
    ResetAim();
}

void SkeetPlayer::OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects)
{
    using enum AudioList::Sounds;
    GolfShootingPlayer::OnPlayerScored(scoreType, sender, points, playEffects);
    if (points < 0)
        AudioHelper::PlayAudio(GEN_HYPE_BOB_BEEHIVEHIT);
    else if (points == golden && !IsInBonusPeriod())
        AudioHelper::PlayAudio(GEN_HYPE_BOB_GOLDENVASE);
    else if (points > golden && IsInBonusPeriod())
        AudioHelper::PlayAudio(GEN_HYPE_BOB_BONGO_SMASH);
    RemoveAllItems();
}

// Targets

void SkeetScoreTrigger::OnEnable()
{
    BRGameObject::OnEnable();
    m_AlreadyScored = false;
}

void SkeetScoreTrigger::OnTriggerEnter(Collider& other)
{
    using Bone = AvatarSkeletonInfo::SkeletonBones;
    const std::string& part = other.object->name;
    if (part != AvatarSkeletonInfo::GetBoneName(Bone::PELVIS) && part != AvatarSkeletonInfo::GetBoneName(Bone::HEAD))
        return;
    D::GameWarningFormat("DEBUG : Scoring trigger entered. Collider = [{0}]", part);
    const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>();
    if (!player || m_AlreadyScored || !player->CanScore())
        return;
    m_AlreadyScored = true;
    player->Score(SkeetPlayer::EScoreType::TARGET, object, m_Points);
    Break(*player);
}

void SkeetScoreTrigger::Break(const ServerPlayer& player)
{
    constexpr float moment = 1.2f; // seconds
    AudioHelper::PlayAudio(m_Sound);
    if (m_Pieces) {
        const Ref<SceneObject> pieces = Instantiate(m_Pieces, transform().Position(), transform().Rotation(), transform().Parent());
        ApplyPlayerColors<PlayerColoredRenderer>(player.playerData, *pieces, true);
        Destroy(pieces, moment);
    }
    Destroy(m_ObjectToDestroy ? m_ObjectToDestroy : object);
}
