#include "FlagPullPole.h"
#include "engine/data/Resources.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"

REGISTER(FlagPullPole)
REGISTER(FlagPullPoleDetacher)
REGISTER(FlagPullBouncingPlant)

// The pole

void FlagPullPole::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &FlagPullPole::OnPlayersInitialized);
    BREvents::AddListener(this, &FlagPullPole::OnPlayerAttachingStarted);
    BREvents::AddListener(this, &FlagPullPole::OnPlayerAttachedToPole);
    BREvents::AddListener(this, &FlagPullPole::OnPlayerDetachedFromPole);
    if (BottomTrigger)
        for (auto* touched : {&BottomTrigger->TriggerEnterEvent, &BottomTrigger->TriggerStayEvent}) // players may land inside the trigger
            touched->Add(this, &FlagPullPole::OnBottomEntered);
}

// Hangs everybody's flag at the start, so that players see what the game is about, and later who is ahead.
void FlagPullPole::OnPlayersInitialized(const ServerPlayerManager::PlayersInitializedEvent& event)
{
    for (const Ref<ServerPlayer>& player : event.Players)
        HangFlag(*player.As<FlagPullPlayer>());
}

void FlagPullPole::OnDestroy()
{
    m_SlidingOnPoleClipHandle.StopAndRelease();
    BRGameObject::OnDestroy();
}

// A player who arrives knocks off others who cling there.
void FlagPullPole::OnPlayerAttachingStarted(const PlayerAttachingStartedEvent& event)
{
    const Vector3 reach = flagPullSceneContext->FlagPullRules()->PolePlayerProximityCheck * .5f;
    const LayerMask players = LayerMask::Of({"GamePlayer", "NoPlayerCollision"});
    for (const Ref<Collider>& near : Physics::CollidersInBox(event.Position, reach, Quaternion(1, 0, 0, 0), players))
        if (const auto other = near->object->InParents<FlagPullPlayer>(); other && other != event.Player && other->IsOnPole())
            ForcePlayerOffPole(*other);
    if (m_PoleAnimator && m_PoleAnimator->Current().tag == "PoleStill")
        m_PoleAnimator->SetTrigger(event.Position.x > transform().Position().x ? "HitFromRight" : "HitFromLeft");
}

void FlagPullPole::OnPlayerAttachedToPole(const PlayerAttachedToPoleEvent& event)
{
    if (m_PreventFlagInteraction)
        return;
    FlagPullPlayer& player = *event.Player;
    const float height = event.Position.y - PolePlayerTarget->Position().y;
    if (height < m_BottomRadius) {
        D::GameLogFormat("DEBUG : {0} Force push player [{1}] immediately!", Time::real, player.object->name);
        return ForcePlayerOffPole(player);
    }

    const FlagPullRules& rules = *flagPullSceneContext->FlagPullRules();
    m_FlagObjects.at(player.Guid())->Rise(height);
    player.Wobbler()->Glide(event.Position - Up * height, height / rules.PoleMoveSpeed,
                            [this, player = event.Player] { PlayerBottomPoleInteraction(*player); });
    if (!m_SlidingOnPoleClipHandle)
        m_SlidingOnPoleClipHandle = AudioHelper::PlayAudio(rules.PlayerSlidingOnPoleSfx);
}

Ref<Transform> FlagPullPole::FlagPathTop(const FlagPullPlayer& player) const
{
    const Ref<Transform> own = m_FlagPathTops.empty() ? nullptr : m_FlagPathTops[player.PlayerID % m_FlagPathTops.size()];
    return own ? own : PoleTop;
}

Ref<FlagObject> FlagPullPole::HangFlag(FlagPullPlayer& player)
{
    const Vector3 way = FlagPathTop(player)->Position(), place{way.x, PoleBottom->Position().y, way.z};
    const Ref<FlagObject> flag = Instantiate(m_FlagPrefab, place, Quaternion(1, 0, 0, 0), transform())->Get<FlagObject>();
    flag->Configure(&player, this);
    flag->AtTop.Add(this, &FlagPullPole::OnFlagAtTop);
    m_FlagObjects[player.Guid()] = flag;
    return flag;
}

void FlagPullPole::OnBottomEntered(Collider& other, Ref<SceneObject>)
{
    const auto player = other.object->InParents<FlagPullPlayer>();
    if (player && player->IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND))
        PlayerBottomPoleInteraction(*player);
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
    m_FlagObjects.at(player.Guid())->Wail();
    player.JumpWithForce(rules.PoleDetachForce);
    player.SetAnimationTrigger("Hit");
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
    if (m_SlidingOnPoleClipHandle &&
        std::ranges::none_of(m_FlagObjects, [](const auto& flag) { return flag.second && flag.second->IsMoving(); }))
        m_SlidingOnPoleClipHandle = AudioHelper::StopAudio(m_SlidingOnPoleClipHandle);
}

void FlagPullPole::OnFlagAtTop(FlagObject& flag)
{
    const Ref<FlagPullPlayer> winner = flag.Owner();
    const FlagPullRules& rules = *flagPullSceneContext->FlagPullRules();
    winner->ScoredOnTop();
    flag.Triumph();
    HangFlag(*winner)->AppearAfterTriumph();
    ParticleHelper::PlayParticleSystemColored(rules.FlagOnTopParticle, FlagPathTop(*winner)->Position(), Up,
                                              winner->avatarInfo->AvatarColor());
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

// Objects that throw players

void FlagPullPoleDetacher::OnTriggerEnter(Collider& other)
{
    const auto player = other.object->InParents<FlagPullPlayer>();
    if (player && other.Body() == player->MovableRoot()) // once, not for each limb
        Throw(*player);
}

void FlagPullPoleDetacher::OnTriggerStay(Collider& other)
{
    if (const auto player = other.object->InParents<FlagPullPlayer>(); player && player->IsAttachedToPole())
        Throw(*player);
}

void FlagPullPoleDetacher::Throw(FlagPullPlayer& player)
{
    using enum WobbleJumpPlayer::EPlayerState;
    if (!player.IsInState(ON_GROUND) && !player.IsInState(IN_AIR)) // the player celebrates
        return;
    flagPullSceneContext->SpecificGameState()->FlagPole()->ForcePlayerOffPole(player);
    if (!m_AnimationTrigger.empty())
        player.SetAnimationTrigger(m_AnimationTrigger);
}

void FlagPullBouncingPlant::GiveForce(Vector3 force, ServerPlayer& player, Vector3)
{
    if (player.IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR)) // an ape that stands beside the plant only leans on it
        player.MovableRoot()->AddForce(force, ForceMode::Impulse);
}
