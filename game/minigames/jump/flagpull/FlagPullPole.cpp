#include "FlagPullPole.h"
#include "engine/data/Resources.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"

REGISTER(FlagObject)
REGISTER(FlagPullPole)
REGISTER(FlagPullPoleDetacher)
REGISTER(FlagPullBouncingPlant)

// Flags

static constexpr float triumphDuration = .9f; // seconds

void FlagObject::Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole, Ref<Transform> rope)
{
    m_Owner = player;
    m_Pole = pole;
    m_Rope = rope;
    Pulled->startColor = Pulled->endColor = player->avatarInfo->AvatarColor();
    for (const auto& part : object->AllInChildren<PlayerColoredRenderer>(true))
        part->SetPlayer(player->playerData);
    const bool isRight = transform().Position().x > pole->transform().Position().x;
    FlagParent->SetLocalScale(FlagParent->LocalScale() * Vector3(isRight ? 1 : -1, 1, 1)); // it waves away from the pole
}

void FlagObject::Rise(float metres)
{
    m_IsMoving = true;
    RiseSign->SetActive(true);
    Pulled->SetEnabled(true);
    m_DropDelayCounter = 0;
    m_TargetHeight = transform().Position().y + metres;
}

void FlagObject::Rest()
{
    m_IsMoving = false;
    RiseSign->SetActive(false);
    Pulled->SetEnabled(false);
    m_DropDelayCounter = 0;
}

void FlagObject::OnPhysicsStep()
{
    if (m_HasWon)
        return;
    const FlagPullRules& rules = *m_Pole->flagPullSceneContext->FlagPullRules();
    const float top = m_Pole->PoleTop->Position().y, bottom = m_Pole->PoleBottom->Position().y;
    Vector3 place = transform().Position();
    if (m_IsMoving) {
        place.y = std::min({place.y + rules.PoleMoveSpeed * Time::step, m_TargetHeight, top});
        if (place.y >= std::min(m_TargetHeight, top))
            Rest();
    } else if ((m_DropDelayCounter += Time::step) > rules.PoleDropDelay)
        place.y = std::max(place.y - rules.PoleDropSpeed * Time::step, bottom);
    transform().SetPosition(place);
    if (place.y >= top)
        AtTop(*this);
}

void FlagObject::OnAfterFrame()
{
    if (!m_IsMoving)
        return;
    const Vector3 ape = m_Owner->Puppet->Pelvis()->transform().Position(), mast = m_Pole->transform().Position();
    const Vector3 pulley = m_Rope->Position();
    constexpr float beside = .5f; // metres: the mast is thinner
    Pulled->positions = {ape, {mast.x + (ape.x < mast.x ? -beside : beside), pulley.y, ape.z}, pulley, transform().Position()};
}

void FlagObject::Triumph()
{
    m_HasWon = true;
    StartRoutine(TriumphCR());
}

void FlagObject::AppearAfterTriumph()
{
    FlagParent->object->SetActive(false);
    StartDelayedAction(
        *this, [this] { FlagParent->object->SetActive(true); }, triumphDuration);
}

Routine FlagObject::TriumphCR()
{
    constexpr float returns = .7f; // of the time: the points above it are gone, for they are its owner's
    const Vector3 size = FlagParent->LocalScale();
    for (float time = 0; time < triumphDuration; time += Time::delta) {
        const float done = time / triumphDuration;
        FlagParent->SetLocalScale(size * (1 + .4f * std::sin(done * Pi)));
        m_Rope->SetLocalScale(Vector3(std::max(.01f, (done - returns) / (1 - returns))));
        co_await NextFrame();
    }
    m_Rope->SetLocalScale(Vector3(1));
    Destroy(object);
}

// The pole

void FlagPullPole::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &FlagPullPole::OnPlayersInitialized);
    BREvents::AddListener(this, &FlagPullPole::OnPlayerAttachingStarted);
    BREvents::AddListener(this, &FlagPullPole::OnPlayerAttachedToPole);
    BREvents::AddListener(this, &FlagPullPole::OnPlayerDetachedFromPole);
}

// Everybody's flag hangs there from the start: so one sees what the game is about, and later who is ahead.
void FlagPullPole::OnPlayersInitialized(const ServerPlayerManager::PlayersInitializedEvent& event)
{
    for (const Ref<ServerPlayer>& player : event.Players)
        HangFlag(*player.As<FlagPullPlayer>());
}

void FlagPullPole::OnDestroy()
{
    StopSlidingSfx();
    BRGameObject::OnDestroy();
}

// Who arrives knocks off whoever clings there.
void FlagPullPole::OnPlayerAttachingStarted(const PlayerAttachingStartedEvent& event)
{
    const FlagPullRules& rules = *flagPullSceneContext->FlagPullRules();
    const Vector3 reach = rules.PolePlayerProximityCheck * .5f;
    flagPullSceneContext->PlayerManager()->ForEach<FlagPullPlayer>([&](FlagPullPlayer& other) {
        const Vector3 way = glm::abs(other.Wobbler()->PinPoint() - event.Position);
        const bool isNear = way.x < reach.x && way.y < reach.y;
        if (&other != event.Player.Get() && other.IsAttachedToPole() && isNear)
            ForcePlayerOffPole(other);
    });
    if (m_PoleAnimator && m_PoleAnimator->Current().tag == "PoleStill")
        m_PoleAnimator->SetTrigger(event.Position.x > transform().Position().x ? "HitFromRight" : "HitFromLeft");
}

void FlagPullPole::OnPlayerAttachedToPole(const PlayerAttachedToPoleEvent& event)
{
    if (m_PreventFlagInteraction)
        return;
    FlagPullPlayer& player = *event.Player;
    const float height = event.Position.y - PolePlayerTarget->Position().y;
    if (height < m_BottomRadius)
        return ForcePlayerOffPole(player);

    const FlagPullRules& rules = *flagPullSceneContext->FlagPullRules();
    m_FlagObjects.at(player.Guid())->Rise(height);
    player.Wobbler()->Glide(event.Position - Up * height, height / rules.PoleMoveSpeed,
                            [this, player = event.Player] { PlayerBottomPoleInteraction(*player); });
    if (!m_SlidingOnPoleClipHandle)
        m_SlidingOnPoleClipHandle = AudioHelper::PlayAudio(rules.PlayerSlidingOnPoleSfx);
}

Ref<FlagObject> FlagPullPole::HangFlag(FlagPullPlayer& player)
{
    const Ref<Transform> rope = RopeOf(player);
    const Vector3 place{rope->Position().x, PoleBottom->Position().y, rope->Position().z};
    const Ref<FlagObject> flag = Instantiate(m_FlagPrefab, place, Quaternion(1, 0, 0, 0), transform())->Get<FlagObject>();
    flag->Configure(&player, this, rope);
    flag->AtTop.Add(this, &FlagPullPole::OnFlagAtTop);
    m_FlagObjects[player.Guid()] = flag;
    return flag;
}

void FlagPullPole::PlayerBottomPoleInteraction(FlagPullPlayer& player)
{
    const FlagPullRules& rules = *flagPullSceneContext->FlagPullRules();
    const Vector3 place = player.Wobbler()->PinPoint() - Forward;
    player.JumpWithForce(rules.PoleDetachForce);
    ParticleHelper::PlayParticleSystem(rules.PlayerOffPoleBottomParticle, place, ParticleHelper::ToCamera(place));
    AudioHelper::PlayAudio(rules.PlayerOffBottomPoleSfx);
}

void FlagPullPole::ForcePlayerOffPole(FlagPullPlayer& player)
{
    const FlagPullRules& rules = *flagPullSceneContext->FlagPullRules();
    const Vector3 place = player.Wobbler()->PinPoint() - Forward;
    player.JumpWithForce(rules.PoleDetachForce);
    ParticleHelper::PlayParticleSystem(rules.PlayerOffPoleParticle, place, ParticleHelper::ToCamera(place));
    AudioHelper::PlayAudio(rules.PlayerOffPoleSfx);
}

void FlagPullPole::OnPlayerDetachedFromPole(const PlayerDetachedFromPoleEvent& event)
{
    m_FlagObjects.at(event.Player->Guid())->Rest();
    StopSlidingSfx();
}

void FlagPullPole::StopSlidingSfx()
{
    if (std::ranges::none_of(m_FlagObjects, [](const auto& flag) { return flag.second && flag.second->IsMoving(); }))
        m_SlidingOnPoleClipHandle = AudioHelper::StopAudio(m_SlidingOnPoleClipHandle);
}

void FlagPullPole::OnFlagAtTop(FlagObject& flag)
{
    const Ref<FlagPullPlayer> winner = flag.Owner();
    const FlagPullRules& rules = *flagPullSceneContext->FlagPullRules();
    winner->ScoredOnTop();
    flag.Triumph();
    HangFlag(*winner)->AppearAfterTriumph();
    ParticleHelper::PlayParticleSystemColored(rules.FlagOnTopParticle, flag.Rope()->Position(), Up, winner->avatarInfo->AvatarColor());
    AudioHelper::PlayAudio(rules.FlagOnTopSfx);
    if (const auto camera = flagPullSceneContext->CameraController())
        camera->ShakeMedium();
    flagPullSceneContext->PlayerManager()->ForEach<FlagPullPlayer>([&](FlagPullPlayer& player) {
        if (player.IsAttachedToPole())
            player.JumpWithForce(rules.PoleDetachForce);
    });
    StopSlidingSfx();
}

void FlagPullPole::StopFlagInteraction()
{
    m_PreventFlagInteraction = true;
    for (const auto& [guid, flag] : m_FlagObjects)
        flag->Rest();
    StopSlidingSfx();
}

// What throws players about

void FlagPullPoleDetacher::OnTriggerEnter(Collider& other)
{
    if (const auto player = other.object->InParents<FlagPullPlayer>(); player && player->IsAttachedToPole())
        flagPullSceneContext->SpecificGameState()->FlagPole()->ForcePlayerOffPole(*player);
}

void FlagPullBouncingPlant::GiveForce(Vector3 force, ServerPlayer& player, Vector3)
{
    player.MovableRoot()->AddForce(force, ForceMode::Impulse);
}

float FlagPullBouncingPlant::GetPositionForceFactor() const
{
    return transform().Up().y > 0 ? 1 : flagPullSceneContext->FlagPullRules()->BongoDownFactor;
}
