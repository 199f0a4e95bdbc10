#include "ScrollerDanger.h"
#include "engine/animation/Tween.h"
#include "game/camera/AreaBelowScores.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "ScrollerPlayer.h"

REGISTER(ScrollerRespawnPoint)
REGISTER(ScrollerRespawner)
REGISTER(ScrollerDangerManager)
REGISTER(ScrollerFinish)

static Ref<ScrollerPlayer> PlayerOf(const Collider& other) { return RunnerOf<ScrollerPlayer>(*other.object); }

// Respawn points

void ScrollerRespawnPoint::ShowFlag(const ScrollerPlayer* player) const
{
    for (const Ref<PlayerColoredRenderer>& flag : object->AllInChildren<PlayerColoredRenderer>(true)) {
        flag->SetColor(player ? player->avatarInfo->AvatarColor() : Color());
        flag->object->SetActive(player);
    }
}

void ScrollerRespawnPoint::OnTriggerStay(Collider& other)
{
    if (const Ref<ScrollerPlayer> player = PlayerOf(other))
        ShowFlag(player.Get());
}

void ScrollerRespawnPoint::OnTriggerExit(Collider& other)
{
    if (!PlayerOf(other))
        return;
    ScrollerSceneContext->DangerManager()->UpdateRespawningPoint(this);
    ShowFlag(nullptr);
}

void ScrollerRespawnPoint::RespawnPlayer(ScrollerPlayer& player)
{
    if (player.IsInState(HoldJumpPlayer::RESPAWN))
        return;
    const bool facesLeft = m_SpawningPoint->Forward().x < 0;
    if (facesLeft != player.MovingLeft)
        player.ChangeDirection(false);
    ShowFlag(&player);
    const double soonest = Time::game + ScrollerSceneContext->ScrollerRules()->RespawnDuration;
    m_Last = NextArrival(soonest);
    player.FlyTo(m_SpawningPoint->Position() + m_SpawningPoint->Forward() * m_Last.ahead, static_cast<float>(m_Last.time - soonest));
}

// Several players may fly to this point, but the shortest platform has room for two. The second one arrives behind the first, who runs on,
// and the next ones arrive when these two have left.
ScrollerRespawnPoint::Arrival ScrollerRespawnPoint::NextArrival(double soonest) const
{
    constexpr float first = .7f, second = -.2f; // metres
    constexpr double leave = .45;               // seconds
    if (m_Last.ahead == first && soonest < m_Last.time + leave)
        return {second, std::max(soonest, m_Last.time)};
    return {first, std::max(soonest, m_Last.time + leave)};
}

void ScrollerRespawner::OnTriggerEnter(Collider& other)
{
    constexpr float aboveFinish = 6; // metres
    if (transform().Position().y > ScrollerSceneContext->SpecificCameraController()->finishPos + aboveFinish)
        m_Active = false;
    if (!m_Active || !PlayerOf(other))
        return;
    m_Active = false;
    for (const Ref<ScrollerRespawnPoint>& point : object->AllInChildren<ScrollerRespawnPoint>())
        ScrollerSceneContext->DangerManager()->UpdateRespawningPoint(point);
}

// The flood

// The last part of the tower stays dry, so the flood stops below it.
float ScrollerDangerManager::HighestSurface() const
{
    constexpr float belowFinish = .9f; // metres
    return ScrollerSceneContext->SpecificCameraController()->finishPos - belowFinish;
}

void ScrollerDangerManager::OnPhysicsStep()
{
    constexpr float rises = .6f;      // metres per second
    constexpr float outOfView = 5.3f; // metres below the image's centre: while the flood waits, players who leave the view are caught
    constexpr float inView = 3.4f;    // metres below the image's centre after a win at the top: players who swim in the flood stay visible
    constexpr float catchesUp = 6;    // share of the missing height that it makes up per second
    // Metres of the leader's jump that the flood ignores. Otherwise, one jump would flood the floor below.
    constexpr float highestLeap = 1.6f;
    WatchLowest();
    m_Waits -= Time::delta;
    const bool isWon = ScrollerSceneContext->SpecificGameState()->IsWonAtTop(), waits = m_Waits > 0 || isWon;
    const float view = ScrollerSceneContext->View().y;
    const auto camera = ScrollerSceneContext->SpecificCameraController();
    if (isWon && view < camera->finishPos)
        return;
    const float lowest = view - (isWon ? inView : waits ? outOfView : m_BelowView + std::min(camera->Leap(), highestLeap));
    const float speed = std::max(waits ? 0 : rises, (lowest - Surface()) * catchesUp);
    transform().SetPosition(Up * std::min(Surface() + speed * Time::delta, HighestSurface()));
}

// The monster looks out between two floors, where planks don't hide its face, and climbs as the flood rises. It watches the lowest player
// from the opposite side, because that player would otherwise hide its face.
void ScrollerDangerManager::WatchLowest()
{
    constexpr float speed = 4;      // share of the remaining way per second
    constexpr float reach = 2.4f;   // metres to both sides
    constexpr float turned = -2.5f; // degrees for each metre that the player is aside
    const auto height = [](const Ref<ServerPlayer>& player) { return player->MovableRoot()->Position().y; };
    const auto& players = ScrollerSceneContext->PlayerManager()->Players();
    const auto lowest = std::ranges::min_element(players, {}, height);
    if (!m_Monster || lowest == players.end())
        return;
    const float aside = (*lowest)->MovableRoot()->Position().x;
    const Vector3 now = m_Monster->Position();
    const Vector3 wanted{std::clamp(-aside, -reach, reach), HeightOfEyes(now.z), now.z};
    const Vector3 next = now + (wanted - now) * std::min(speed * Time::delta, 1.f);
    m_Monster->SetPosition(next);
    m_Monster->SetRotation(Euler(0, (aside - next.x) * turned, 0));
}

// Height of the monster's eyes, in metres, at that distance behind the plane of play.
float ScrollerDangerManager::HeightOfEyes(float behind) const
{
    // Metres: between floors; from floor to eyes, with the whole face free; tolerance.
    constexpr float floors = 3, aboveFloor = 1.25f, range = .1f;
    constexpr float aboveFlood = 3.9f; // metres, as seen from the front
    const float wanted = Surface() + aboveFlood;
    // Higher up, the winner would stand in front of the monster's face.
    const float highest = ScrollerSceneContext->SpecificCameraController()->finishPos;
    const float floor = std::min(std::round((wanted - aboveFloor - range / 2) / floors) * floors, highest);
    const float seenAt = std::clamp(wanted, floor + aboveFloor, floor + aboveFloor + range);
    const Vector3 view = ScrollerSceneContext->View();
    return view.y + (seenAt - view.y) * (view.z - behind) / view.z;
}

// The monster snaps at a player whom the flood has caught.
void ScrollerDangerManager::Snap(const ScrollerPlayer& player)
{
    const Vector3 place = player.MovableRoot()->Position();
    ParticleHelper::PlayParticleSystem({.Name = "Flood splash", .Position = {place.x, Surface(), place.z}});
    if (m_Monster)
        PunchScale(*m_Monster, {.15f, .35f, .15f}, .5f, 5);
}

void ScrollerDangerManager::TakeBanana(const ScrollerPlayer& player)
{
    constexpr float sinks = 1;                // second
    constexpr Vector3 aside{3.5f, 10, -1.2f}; // metres per second
    const bool hasOne = player.playerData->PointsCount() > 0;
    BREvents::Raise(OnPlayerGainedPointsEvent{.PlayerGuid = player.Guid(), .Addition = -1});
    if (!hasOne || !m_LostBanana)
        return;
    const Vector3 from = player.VisualsCenter->Position();
    const Ref<SceneObject> banana = Instantiate(m_LostBanana, from, Quaternion(1, 0, 0, 0));
    banana->Get<RigidBody>()->SetVelocity(aside * Vector3(from.x > 0 ? -1 : 1, 1, 1));
    Destroy(*banana, sinks);
}

void ScrollerDangerManager::OnTriggerStay(Collider& other)
{
    const Ref<ScrollerPlayer> player = IsEnabled() ? PlayerOf(other) : nullptr;
    if (!player || !(player->IsInPlay() || player->IsInState(HoldJumpPlayer::STUNNED)))
        return;
    const Ref<ScrollerRespawnPoint> point = TakePoint();
    if (ScrollerSceneContext->ScrollerRules()->LosePointOnDead && player->CanScore())
        TakeBanana(*player);
    player->PlayEffect(EPlayerEffect::BUSTED);
    Snap(*player);
    if (point)
        point->RespawnPlayer(*player);
    else
        player->Respawn();
}

void ScrollerDangerManager::UpdateRespawningPoint(Ref<ScrollerRespawnPoint> point)
{
    ForgetFlooded();
    const auto place = std::ranges::upper_bound(m_RespawnPointsMagazine, point->Height(), {}, &ScrollerRespawnPoint::Height);
    m_RespawnPointsMagazine.insert(place, point);
}

bool ScrollerDangerManager::IsDry(const Ref<ScrollerRespawnPoint>& point) const
{
    constexpr float meanwhile = 3; // metres that the flood may rise while a player flies there
    return point && point->Height() > std::min(Surface() + meanwhile, HighestSurface());
}

void ScrollerDangerManager::ForgetFlooded()
{
    std::erase_if(m_RespawnPointsMagazine, [this](const auto& point) { return !IsDry(point); });
}

// The highest respawn point in view that a player has reached. If there is none, the lowest dry one, so that players who never press get
// up, too.
Ref<ScrollerRespawnPoint> ScrollerDangerManager::TakePoint()
{
    constexpr float ape = 2; // metres
    ForgetFlooded();
    const auto aboveView = std::ranges::partition_point(
        m_RespawnPointsMagazine, [](const auto& point) { return AreaBelowScores::Contains(Up * (point->Height() + ape)); });
    if (aboveView != m_RespawnPointsMagazine.begin()) {
        const Ref<ScrollerRespawnPoint> highest = *(aboveView - 1);
        m_RespawnPointsMagazine.erase(aboveView - 1);
        return highest;
    }
    std::vector<Ref<ScrollerRespawnPoint>> points = FindAll<ScrollerRespawnPoint>();
    std::erase_if(points, [this](const auto& point) { return !IsDry(point); });
    const auto lowest = std::ranges::min_element(points, {}, &ScrollerRespawnPoint::Height);
    return lowest == points.end() ? nullptr : *lowest;
}

void ScrollerFinish::OnTriggerEnter(Collider& other)
{
    if (const Ref<ScrollerPlayer> player = PlayerOf(other))
        ScrollerSceneContext->SpecificGameState()->ReachedGoal(*player);
}
