#include "LongPlayerManager.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/Extensions.h"
#include "game/level/spawns/SpawnManager.h"
#include "LongCameraController.h"
#include "LongPlayer.h"
#include "LongServerUI.h"

REGISTER(LongPlayerManager)

void LongPlayerManager::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &LongPlayerManager::OnPlayerIsWaitingForShoot);
}

void LongPlayerManager::OnPlayersInitialized()
{
    GolfShootingPlayerManager::OnPlayersInitialized();
    SetAllPlayersToWaiting();
}

// If all players shoot at once, they change cannons each round, because the lowest one wins most often. If they take turns, all use the
// same cannon.
void LongPlayerManager::SpawnPlayerToPosition(const std::string& guid)
{
    const Ref<ServerPlayer> player = GetPlayerFromGuid(guid);
    const int cannon = AllAtOnce() ? (player->PlayerID + m_RoundsPlayed) % PlayerCount() : PlayerCount() - 1;
    if (const Ref<Transform> place = PlayerSpawnManager->GetNextSpawnPoint(cannon))
        Place(*player, place->Position(), place->Rotation());
}

// A round

void LongPlayerManager::StartRound()
{
    longSceneContext->SpecificCameraController()->CanTrackingPlayersDynamic = AllAtOnce();
    if (AllAtOnce()) {
        BeginAiming();
        return longSceneContext->SpecificServerUI()->ShowMarkerForAllPlayers(true);
    }
    SetAllPlayersToWaiting();
    NextPlayerOnTurn();
}

void LongPlayerManager::RoundReset()
{
    ++m_RoundsPlayed;
    ResetPlayers();
    if (AllAtOnce())
        return ForEach([](ServerPlayer& player) { player.Respawn(); });
    SetAllPlayersToWaiting();
    ForEach([](ServerPlayer& player) { player.PlayDespawnEffect(); });
}

// Starts a countdown for players who are still aiming, so that quick players don't wait long and a phone left on the table delays nobody.

int LongPlayerManager::LastSeconds() const
{
    constexpr int usual = 3, whoLearns = 5;
    return longSceneContext->GameState()->CurrentRound() > 1 ? usual : whoLearns;
}

void LongPlayerManager::BeginAiming()
{
    const float longest = longSceneContext->SpecificRules()->LongestAim;
    m_AimsSince = Time::game;
    m_HurryUp = StartDelayedAction(*this, {this, &LongPlayerManager::HurryUp}, longest - LastSeconds());
}

void LongPlayerManager::HurryUp()
{
    constexpr double soonest = 5; // seconds of aiming: at first, the camera moves and players look for their apes
    const int left = std::max(LastSeconds(), static_cast<int>(std::ceil(soonest - (Time::game - m_AimsSince))));
    const auto letGo = [this] { ForEach<LongPlayer>([](LongPlayer& player) { player.LetGo(); }); };
    longSceneContext->ServerUI()->StartActionTimeout("", left, letGo);
}

void LongPlayerManager::EndAiming()
{
    m_HurryUp.Stop();
    longSceneContext->ServerUI()->CancelActionTimeout();
}

// All players at once

void LongPlayerManager::OnPlayerIsWaitingForShoot(const GolfShootingPlayer::PlayerIsWaitingForShoot& event)
{
    const auto waits = [](const Ref<ServerPlayer>& player) { return player->IsInState(GolfShootingPlayer::WAITING_FOR_SHOOT); };
    if (!AllAtOnce())
        return;
    if (!std::ranges::all_of(Players(), waits)) {
        event.player.As<LongPlayer>()->WaitForOthers();
        if (m_HurryUp.IsActive() && event.player->playerData->IsCurrentlyHuman()) { // no countdown yet, and a human has let go
            m_HurryUp.Stop();
            HurryUp();
        }
        return;
    }
    EndAiming();
    ForEach<LongPlayer>([](LongPlayer& player) { player.ShootPlayer(); });
    longSceneContext->SpecificCameraController()->ShakeSmall();
    longSceneContext->SpecificCameraController()->SwitchToGameplayCamera();
}

// Taking turns

// The order is random in the first round. Later, the leader starts.
void LongPlayerManager::SetAllPlayersToWaiting()
{
    if (AllAtOnce())
        return;
    m_PlayerTurnOrder.clear();
    ForEach<LongPlayer>([this](LongPlayer& player) {
        m_PlayerTurnOrder.push_back(&player);
        player.ChangeState(GolfShootingPlayer::WAITING_FOR_SHOOT);
    });
    if (longSceneContext->SpecificGameState()->CurrentRound() <= 1)
        Shuffle(m_PlayerTurnOrder);
    else
        std::ranges::stable_sort(m_PlayerTurnOrder, std::greater(),
                                 [](const Ref<LongPlayer>& player) { return player->playerData->PointsCount(); });
}

void LongPlayerManager::NextPlayerOnTurn()
{
    if (m_PlayerTurnOrder.empty())
        return;
    const Ref<LongPlayer> player = PopFirst(m_PlayerTurnOrder);
    player->object->SetActive(true);
    player->Respawn();
    const Ref<LongCameraController> camera = longSceneContext->SpecificCameraController();
    camera->UntrackAllObjects();
    camera->TrackObject(player->MovableRoot()->object, 1);
    camera->SwitchToGameplayCamera();
    BREvents::Raise(ResetItemsEvent());
    longSceneContext->SpecificServerUI()->ShowMarkerForPlayer(*player, true);
    BeginAiming();
}

// Distances

std::vector<Ref<LongPlayer>> LongPlayerManager::GetPlayersByDistance() const
{
    std::vector<Ref<LongPlayer>> players;
    ForEach<LongPlayer>([&](LongPlayer& player) { players.push_back(&player); });
    std::ranges::stable_sort(players, std::greater(), [](const Ref<LongPlayer>& player) { return player->GetDistanceInLevel(); });
    return players;
}

std::vector<Ref<LongPlayer>> LongPlayerManager::GetPlayerByDistanceStaticLast() const
{
    std::vector<Ref<LongPlayer>> players = GetPlayersByDistance();
    std::ranges::stable_partition(players, [](const Ref<LongPlayer>& player) { return !player->Landed(); });
    return players;
}

void LongPlayerManager::OnPlayerLanded(LongPlayer& player)
{
    longSceneContext->SpecificServerUI()->PlayerLanded(player);
    if (std::ranges::all_of(GetPlayersByDistance(), &LongPlayer::Landed))
        StartRoutine(FinishCurrentRoundDelay());
    else if (!AllAtOnce())
        NextPlayerOnTurn();
}

Routine LongPlayerManager::FinishCurrentRoundDelay()
{
    constexpr int firstMedal = 4; // value that makes a phone show the first place's medal; the next values show the next places
    constexpr float getUp = .2f;  // seconds
    constexpr float near = 9.4f;  // metres: height of the close view
    co_await Seconds(getUp);
    const std::vector<Ref<LongPlayer>> ranking = GetPlayersByDistance();
    for (size_t i = 0; i < ranking.size(); ++i)
        SetClientSpecificGameParam(ranking[i]->Guid(), i < 4 ? static_cast<uint8_t>(firstMedal + i) : 0);
    LongCameraController& camera = *longSceneContext->SpecificCameraController();
    camera.CanTrackingPlayersDynamic = false;
    const size_t places = std::min(ranking.size(), longSceneContext->SpecificRules()->PointsPerPositionInDistance.size());
    std::vector<Ref<SceneObject>> awards;
    LineUp(ranking);
    co_await Seconds(MedalDuration());
    for (float waits = MedalDuration(); waits > 0 && camera.VisibleHeight() > near; waits -= Time::delta)
        co_await NextFrame(); // wait for the close view, because the medals would overlap in a wider one
    for (size_t i = 0; i < ranking.size(); ++i) {
        awards.push_back(longSceneContext->SpecificServerUI()->ShowMetres(*ranking[i]));
        if (i < places)
            awards.push_back(ShowMedal(*ranking[i], static_cast<int>(i)));
    }
    AudioClipHandle call;
    for (size_t i = 0; i < places; ++i) {
        co_await WaitUntilAudioClipFinished{call};
        AwardPlace(*ranking[i], static_cast<int>(i));
        call = AnnouncePlace(static_cast<int>(i));
        co_await Seconds(MedalDuration() / 2);
    }
    co_await Seconds(longSceneContext->SpecificRules()->AllMedalsDuration);
    co_await WaitUntilAudioClipFinished{call};
    for (const Ref<SceneObject>& award : awards)
        Destroy(award);
    SetClientSpecificGameParamAll(0);
    longSceneContext->GameState()->FinishCurrentRound();
}

// Lines up the apes beside the one that came farthest, so that one view shows all of them and the camera never passes an empty stretch.
void LongPlayerManager::LineUp(const std::vector<Ref<LongPlayer>>& ranking) const
{
    constexpr float apart = 1.95f, lowest = 1.65f, step = .3f; // metres: distances and medals fit on the podiums
    constexpr Vector2 room{-8, 23.5f}; // metres along the track, from in front of the cannons to in front of the cushion
    float height = lowest + step * static_cast<float>(ranking.size() - 1);
    float x = std::clamp(ranking.front()->Puppet->Root()->Position().x, room.x, room.y);
    const float middle = x - apart * static_cast<float>(ranking.size() - 1) / 2;
    for (const Ref<LongPlayer>& player : ranking) {
        player->StepForward(x, height);
        x -= apart;
        height -= step;
    }
    if (m_TrackMetres)
        m_TrackMetres->SetActive(false);
    longSceneContext->SpecificCameraController()->ShowRow(ranking, middle);
}

// Short between flights, so that nobody waits long for the next shot. After the last flight, there is time to look.
float LongPlayerManager::MedalDuration() const
{
    const LongRules& rules = *longSceneContext->SpecificRules();
    return longSceneContext->GameState()->IsLastRound() ? rules.LastMedalDuration : rules.MedalDuration;
}

Ref<SceneObject> LongPlayerManager::ShowMedal(const LongPlayer& player, int place) const
{
    constexpr Vector2 belowMetres{0, -166}; // pixels from its feet, so that the medal doesn't cover the ape
    const Ref<UIMedalWidget> medal = longSceneContext->ServerUI()->CreateMedalWidget(*player.Puppet->Root(), belowMetres);
    medal->SetPlace(place + 1);
    return medal->object;
}

void LongPlayerManager::AwardPlace(LongPlayer& player, int place) const
{
    constexpr std::array moods{"Score", "Intro 3", "Intro 1", "Lose"}; // cheers, twirls, waves, hangs its head
    player.SetAnimationTrigger(moods[std::min<size_t>(place, moods.size() - 1)]);
    player.SetCanScore(true);
    player.Score(EScoreType::SCORE_FOR_PLACE, player.Puppet->Root()->object,
                 longSceneContext->SpecificRules()->PointsPerPositionInDistance[place]);
    player.SetCanScore(false);
}

// Between flights, only the first place is announced, and the game doesn't wait for the line. After the last flight, each place is
// announced.
AudioClipHandle LongPlayerManager::AnnouncePlace(int place) const
{
    using enum AudioList::Sounds;
    constexpr std::array calls{LONG_HYPE_BOB_FIRST, LONG_HYPE_BOB_SECOND, LONG_HYPE_BOB_THIRD, LONG_HYPE_BOB_FORTH};
    const bool isLastRound = longSceneContext->GameState()->IsLastRound();
    if (place >= (isLastRound ? static_cast<int>(calls.size()) : 1))
        return {};
    const AudioClipHandle call = AudioHelper::PlayAudio(calls[place]);
    return isLastRound ? call : AudioClipHandle();
}
