#include "PainterPlayer.h"
#include "engine/physics/Physics.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PuppetSetup.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/ui/host/UIServerGeneric.h"
#include "PainterBucket.h"
#include "PainterPickupHoldSteal.h"

REGISTER(PainterPlayer)

using Sounds = AudioList::Sounds;

void PainterPlayer::OnCreate()
{
    InLevel::OnCreate();
    CreateCoroutineState(EPainterPlayerState::DIZZY, {}, {this, &PainterPlayer::DizzyOnEnter},
                         [this](FSMState*) { m_DizzyStars->SetActive(false); });
    m_Painter = object->InChildren<PaintingSystem::Painter>(true);
    m_PickupHoldSteal = object->Get<PainterPickupHoldSteal>();
    m_PickupHoldSteal->ObjectPickedUpEvent.Add(this, &PainterPlayer::OnBucketPickedUp);
    m_PickupHoldSteal->ObjectStolenEvent.Add(this, &PainterPlayer::OnBucketStolen);
    m_PickupHoldSteal->ObjectGettingProgress.Add(this, &PainterPlayer::OnObjectGettingProgress);
}

void PainterPlayer::OnPlayerInitialized()
{
    InLevel::OnPlayerInitialized();
    Puppet->GroundRayMode = EGroundRayMode::WorldDown;
    Puppet->PuppetSetup()->GroundLandingDistance = 1;
    m_Painter->m_Color = avatarInfo->PaintColor();
    RididiParticleSystem::SetColorsOf(*object, m_Painter->m_Color);
    MakeTrailWide(true);
    StartPainting(false); // the game state starts it later
    ShowArrowIndicator(false, false);
    BREvents::AddListener(this, &PainterPlayer::OnPlayerPointsChangedHandler);
    m_Crown->transform().SetParent(&Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform(), false);
}

void PainterPlayer::OnResultEnter(FSMState* from)
{
    RotateMovePlayer::OnResultEnter(from);
    sceneContext->PlayerManager()->SetClientSpecificGameParam(Guid(), GubboClientState::NONE);
}

void PainterPlayer::MakeTrailWide(bool wide)
{
    const PainterRules& rules = *PainterSceneContext->PainterRules();
    const PainterRules::PaintingSettings& settings = wide ? rules.PlayerPaintingSettingsWithBucket : rules.PlayerPaintingSettingsDefault;
    m_Painter->m_BrushSizeMin = settings.PlayerBrushSizeMin;
    m_Painter->m_BrushSizeMax = settings.PlayerBrushSizeMax;
    m_Painter->m_SecondaryRayCount = settings.PlayerRayCount;
    m_Painter->m_SecondaryRayAngle = glm::radians(settings.ConeAngle);
}

void PainterPlayer::MoveOnEnter(FSMState* from)
{
    RotateMovePlayer::MoveOnEnter(from);
    AudioHelper::PlayAudio(Sounds::PAINTER_SPLASH);
}

// Players who carry a bucket do not show surprise.
void PainterPlayer::HitByBaloon()
{
    if (!HasBucket())
        SetAnimatorTriggerWithReset("Hit Balloon");
}

// Hides the leader's hat, which would stick out of the crown. This is repeated on each call, because a hat may be put on later.
void PainterPlayer::ShowLeads(bool leads)
{
    if (!leads && !Leads())
        return;
    m_Crown->SetActive(leads);
    SetPropVisibleByType(EAvatarPropType::HEAD, !leads);
}

// The bucket

void PainterPlayer::SetBucket(Ref<PainterBucket> bucket)
{
    if (m_Bucket)
        m_Bucket->Pour(false);
    m_Bucket = bucket;
    if (m_Bucket)
        m_Bucket->Pour(true);
    sceneContext->PlayerManager()->SetClientSpecificGameParam(Guid(), HasBucket() ? GubboClientState::GOTBUCKET : GubboClientState::NONE);
}

void PainterPlayer::OnBucketPickedUp(Ref<SceneObject> bucket)
{
    MakeTrailWide(true);
    SetBucket(bucket->Get<PainterBucket>());
    m_Bucket->SetSplashPaint(playerData, Brush());
    ResetAnimationTrigger("Drop Bucket");
    SetAnimationTrigger("Run Bucket");
    // The announcer has several lines for this, which take turns. If PlayAudio cannot play a line now, it skips that line.
    if (AudioHelper::CanPlay(Sounds::GEN_HYPE_BOB_GOTIT))
        AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_GOTIT);
    PlayRididIpecificAudio(Sounds::CHS_DUMMY_WINNING);
    AudioHelper::PlayAudio(Sounds::PAINTER_TAKEBUCKET);
    sceneContext->CameraController()->ShakeSmall();
    BucketPickedUp(*this);
}

void PainterPlayer::OnObjectGettingProgress(Ref<SceneObject> bucket, float progress)
{
    const float burst = PainterSceneContext->PainterRules()->PaintBurstWhenBucketSteal;
    bucket->Get<PainterBucket>()->SetPaintSplashAmountRateOverTime((1 - progress) * burst);
}

void PainterPlayer::OnBucketStolen(Ref<SceneObject>)
{
    MakeTrailWide(false);
    SetAnimationTrigger("Drop Bucket");
    SetAnimationTrigger("Hit"); // the player is surprised
    SetBucket({});
}

void PainterPlayer::TeleportTo(Vector3 position, const TeleportParams& params)
{
    RotateMovePlayer::TeleportTo(position, params);
    if (HasBucket())
        StartRoutine(TurnOffBucketEmissionForAFrame());
    m_PickupHoldSteal->FinishGettingObject();
    if (HasBucket())
        m_Bucket->SetPaintSplashAmountRateOverTime(0); // the bucket may still splash, because its flight was cut short
}

// Otherwise, the bucket would leave drops along the whole way of the teleport.
Routine PainterPlayer::TurnOffBucketEmissionForAFrame()
{
    const Ref<PainterBucket> bucket = m_Bucket;
    bucket->TurnOffParticleEmission(true);
    co_await NextFrame();
    bucket->TurnOffParticleEmission(false);
}

// Points

void PainterPlayer::OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool)
{
    RotateMovePlayer::OnPlayerScored(scoreType, sender, points, false);
}

void PainterPlayer::OnPlayerPointsChangedHandler(const OnPlayerPointsChangedEvent& event)
{
    if (event.PlayerGuid == Guid())
        m_UpdatedPoints = event.Points;
}

Routine PainterPlayer::PointUpdateCoroutine()
{
    for (;;) {
        co_await Seconds(PainterSceneContext->PainterRules()->PointsUpdateInterval);
        CheckForPointGain();
    }
}

// Score() raises the event that sets `m_UpdatedPoints` to the player's new total, including points that a bonus has doubled. The additional
// points are therefore lost as soon as the player's paint on the floor changes again.
void PainterPlayer::CheckForPointGain()
{
    if (m_UpdatedPoints != m_CurrentPoints && Score({}, object, m_UpdatedPoints - m_CurrentPoints))
        m_CurrentPoints = m_UpdatedPoints;
}

void PainterPlayer::FinalizePoints()
{
    m_PointUpdateCoroutine.Stop();
    CheckForPointGain();
}

// Dizzy

Routine PainterPlayer::DizzyOnEnter(FSMState*)
{
    SetAnimatorTriggerWithReset("Dizzy");
    m_DizzyStars->SetActive(true);
    ShowActionButton(false);
    ThrowBucket();
    co_await Seconds(PainterSceneContext->PainterRules()->DizzyDuration);
    ShowActionButton(true);
    ChangeState(ERotatePlayerState::ROTATE);
}

// Throws the bucket against the direction of movement. A player who has just bounced off a wall still faces it and moves backwards, so the
// bucket then flies in the direction of movement. Thrown at the wall, it would bounce back, and the dizzy player would catch it again.
void PainterPlayer::ThrowBucket()
{
    const Ref<SceneObject> bucket = m_PickupHoldSteal->DropObject(true);
    if (!bucket)
        return;
    constexpr float nearWall = 2.5f; // metres
    RayHit wall;
    Vector3 direction = -Normalize(LastVelocity());
    const bool facesWall = Physics::CastRay(transform().Position(), transform().Forward(), wall, nearWall, LayerMask::Of({"Wall"}));
    if (facesWall && glm::dot(direction, wall.normal) < 0)
        direction = -direction;
    const Vector3 overHeads{0, 1, -.2f}; // otherwise, a player next to this one would catch the bucket immediately
    bucket->transform().SetPosition(transform().ToWorldPoint(overHeads));
    bucket->Get<RigidBody>()->AddForce((direction + Up) * PainterSceneContext->PainterRules()->BucketLostThrowStrength, ForceMode::Impulse);
    SetAnimationTrigger("Drop Bucket");
    SetBucket({});
}
