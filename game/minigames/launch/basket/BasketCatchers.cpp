#include "BasketCatchers.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"

REGISTER(BasketHangTrigger)
REGISTER(BasketHangShootTrigger)
REGISTER(BasketStickyWeb)

// The hook

void BasketHangTrigger::OnTriggerEnter(Collider& other)
{
    if (const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>())
        m_PlayersInRange.Add(other, player->object);
}

void BasketHangTrigger::OnTriggerExit(Collider& other) { m_PlayersInRange.Remove(other); }

void BasketHangTrigger::OnFrame()
{
    if (m_HangedPlayer && !m_HangedPlayer->Puppet->IsInState(EBasePuppetState::Hanging))
        ReleasePlayer(); // something else has taken the player off the hook
    m_PlayersInRange.RemoveMissing();
    for (const Ref<SceneObject>& near : m_PlayersInRange.Owners()) {
        const auto player = near->Get<ServerPlayer>();
        if (glm::distance(player->AvatarView->HangTransform()->Position(), m_PinToHang->transform().Position()) < m_Reach)
            HangPlayer(*player);
    }
}

void BasketHangTrigger::HangPlayer(ServerPlayer& player)
{
    if (m_HangedPlayer || !player.CanHang())
        return;
    m_HangedPlayer = &player;
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_UMBRELLA_GRAB);
    m_Collider->SetEnabled(false);
    m_PlayersInRange.Clear();
    player.Puppet->AttachHang();
    const Ref<Transform> arm = player.AvatarView->HangTransform();
    arm->SetPosition(m_PinToHang->transform().Position());
    m_PinToHang->automaticAnchor = false;
    m_PinToHang->connectedAnchor = player.Puppet->PuppetSetup()->HangAnchor;
    m_PinToHang->Connect(arm->object->Get<RigidBody>());
}

void BasketHangTrigger::ReleasePlayer()
{
    constexpr float closed = 1.8f; // seconds until the hook can catch an ape again
    if (!std::exchange(m_HangedPlayer, nullptr))
        return;
    m_PinToHang->connectedBody = nullptr;
    const auto open = [this] { m_Collider->SetEnabled(true); };
    if (IsActiveAndEnabled())
        StartDelayedAction(*this, open, closed);
    else
        open();
}

// Drops the ape on the hook. Apes in shooting minigames need a push: if they were only released, their limp bodies would sink like
// feathers.
void BasketHangTrigger::OnDisable()
{
    const Ref<ServerPlayer> player = m_HangedPlayer;
    m_PlayersInRange.Clear();
    ReleasePlayer();
    if (!player || !player->IsActiveAndEnabled()) // the level is over
        return;
    if (const auto shot = player.As<GolfShootingPlayer>(); shot && !shot->IsInState(ServerPlayer::EState::RESULT))
        shot->Fall();
    else
        player->Puppet->ChangeState(EBasePuppetState::Unpinned);
}

// Aiming from the hook

void BasketHangShootTrigger::HangPlayer(ServerPlayer& player)
{
    const bool wasFree = !m_HangedPlayer;
    BasketHangTrigger::HangPlayer(player);
    if (wasFree && m_HangedPlayer)
        StartDelayedAction(*this, [this] { AimFromHere(); }, m_DelaySwitchToShoot);
}

void BasketHangShootTrigger::AimFromHere()
{
    constexpr float weaker = .75f; // share of the usual force, because only one arm pulls
    const auto player = m_HangedPlayer.As<GolfShootingPlayer>();
    if (!player)
        return;
    player->SetupAim(*m_ShootDirection, m_ShootingAngleRange, weaker);
    player->ChangeState(GolfShootingPlayer::SHOOTING_DIRECTION);
    player->OnPlayerShoot.Add(this, &BasketHangShootTrigger::OnPlayerShot);
    player->StartRoutine(player->FallUnlessShotCR(this, m_HoldsFor, {this, &BasketHangShootTrigger::OnPlayerShot}));
}

void BasketHangShootTrigger::ReleasePlayer()
{
    if (const auto player = m_HangedPlayer.As<GolfShootingPlayer>())
        player->OnPlayerShoot.Remove(this, &BasketHangShootTrigger::OnPlayerShot);
    BasketHangTrigger::ReleasePlayer();
}

// The web

void BasketStickyWeb::OnTriggerEnter(Collider& other)
{
    const auto player = other.object->InParents<BasketPlayer>();
    const bool isHead = other.object->name == AvatarSkeletonInfo::GetBoneName(AvatarSkeletonInfo::SkeletonBones::HEAD);
    if (!player || !isHead || !player->IsInState(GolfShootingPlayer::IN_AIR) || Time::game < m_SticksFrom[player])
        return;
    constexpr float headToFeet = 1.5f, wide = .8f; // metres; metres from the web's centre
    AudioHelper::PlayAudio(AudioList::Sounds::BASKET_STICKY_WEB);
    Vector3 feet = transform().Position() + Up * headToFeet;
    feet.x = std::clamp(player->MovableRoot()->Position().x, feet.x - wide, feet.x + wide);
    player->StickHeadFirst(feet);
    player->SetupAim(*m_ShootDirection, m_ShootingAngleRange, 1);
    player->ChangeState(GolfShootingPlayer::SHOOTING_DIRECTION);
    player->SetAnimationTrigger("Stuck"); // instead of the idle animation
    player->OnPlayerShoot.Add(this, &BasketStickyWeb::ReleasePlayer);
    player->StartRoutine(player->FallUnlessShotCR(this, m_HoldsFor, {this, &BasketStickyWeb::ReleasePlayer}));
}

void BasketStickyWeb::ReleasePlayer(ServerPlayer& player)
{
    constexpr float wait = 2; // seconds until the player can stick again
    const Ref<ServerPlayer> released = &player;
    released.As<GolfShootingPlayer>()->OnPlayerShoot.Remove(this, &BasketStickyWeb::ReleasePlayer);
    m_SticksFrom[released] = Time::game + wait;
}
